namespace Vantrel.Engine;

/// <summary>Quality settings of the renderer.</summary>
public sealed record RenderQuality
{
    /// <summary>For software renderers: half the resolution, no shadow cascades, coarser LODs and few particles.</summary>
    public static readonly RenderQuality SoftwareRendering = new()
    {
        RenderScale = 0.5f,
        ShadowCascades = 0,
        LodBias = 0.4f,
        EnableFxaa = false,
        ParticleLimit = 100,
        Anisotropy = 1
    };

    /// <summary>Pixels of the scene for each pixel of the screen, along one side; 0.25 to 2.</summary>
    public float RenderScale { get; init; } = 1;

    /// <summary>Sharpening of frames without a temporal upscaler, from 0 to 1; null for none.</summary>
    public float? Sharpness { get; init; }

    /// <summary>Kept for callers, without an effect: the scene's colour is copied whenever a pass or shader reads it.</summary>
    public bool EnableSceneColorCopy { get; init; }

    /// <summary>Whether <see cref="ReflectionProbe"/>s are drawn when they ask for it.</summary>
    public bool EnableReflectionProbes { get; init; }

    /// <summary>False turns the shadow maps off, whatever <see cref="ShadowCascades"/> and <see cref="ShadowDistance"/> say.</summary>
    public bool HasShadows { get; init; } = true;

    /// <summary>
    /// Whether frames can have bloom, and have 16 bits a channel against banding. Otherwise they have 10 or 11 bits, unless their background
    /// is transparent.
    /// </summary>
    public bool Hdr { get; init; } = true;

    /// <summary>How far the shadow cascades reach, in metres.</summary>
    public float ShadowDistance { get; init; } = 150;

    /// <summary>Number of shadow cascades, 0 to 4. 0 means no shadow maps at all.</summary>
    public int ShadowCascades { get; init; } = 3;

    /// <summary>Pixels along one side of a cascade's shadow map.</summary>
    public int ShadowMapSize { get; init; } = 1024;

    /// <summary>Above 1, detailed LODs are used up to greater distances.</summary>
    public float LodBias { get; init; } = 1;

    /// <summary>
    /// Samples in each pixel for MSAA: 1, 2 or 4. Each triangle still shades a pixel only once. A device without MSAA smooths edges as
    /// <see cref="EnableFxaa"/> does.
    /// </summary>
    public int MsaaSamples { get; init; } = 1;

    /// <summary>FXAA: a blur along the edges of the finished frame. Cheaper than <see cref="MsaaSamples"/>, and softer.</summary>
    public bool EnableFxaa { get; init; } = true;

    /// <summary>Longest time step of particles in a frame, in seconds. Longer frames are simulated in several steps.</summary>
    public float ParticleStep { get; init; } = 0.08f;

    /// <summary>No particle system gets more particles than this at once.</summary>
    public int ParticleLimit { get; init; } = 10_000;

    /// <summary>Anisotropic filtering, 1 to 16: keeps textures sharp that are seen at a flat angle.</summary>
    public int Anisotropy { get; init; } = 4;

    /// <summary>Number of the largest mip levels that are left out, for GPUs with little memory. Applies to new textures.</summary>
    public int SkippedTextureLevels { get; init; }
}
