namespace Vantrel.Engine;

/// <summary>How much effort a picture is worth; the game fills it from the player's settings.</summary>
public sealed record RenderQuality
{
    /// <summary>For machines whose processor draws: small, plain and quick, yet everything is there.</summary>
    public static readonly RenderQuality SoftwareRendering = new()
    {
        RenderScale = 0.5f,
        ShadowCascades = 0,
        LodBias = 0.4f,
        EnableFxaa = false,
        ParticleLimit = 100,
        Anisotropy = 1
    };

    /// <summary>Pixels of the scene for each pixel of the screen, along one side; 0.5 to 2.</summary>
    public float RenderScale { get; init; } = 1;

    /// <summary>How much edges are drawn sharper again after a small picture was enlarged, from 0 to 1. Null enlarges it plainly.</summary>
    public float? Sharpness { get; init; }

    /// <summary>The picture behind transparent things may be copied for effects that bend it, such as the heat over an engine.</summary>
    public bool EnableSceneColorCopy { get; init; }

    /// <summary>Whether <see cref="ReflectionProbe"/>s are drawn when they ask for it.</summary>
    public bool EnableReflectionProbes { get; init; }

    /// <summary>Off, there are none, whatever their number and reach would be.</summary>
    public bool HasShadows { get; init; } = true;

    /// <summary>Keeps light brighter than white, for bloom and for grading without steps.</summary>
    public bool Hdr { get; init; } = true;

    /// <summary>How far shadows reach, in metres.</summary>
    public float ShadowDistance { get; init; } = 150;

    /// <summary>Shadow maps one behind the other, 0 to 4. None means no shadows.</summary>
    public int ShadowCascades { get; init; } = 3;

    /// <summary>Pixels along one side of a shadow map.</summary>
    public int ShadowMapSize { get; init; } = 1024;

    /// <summary>Above 1, detailed forms are kept further away.</summary>
    public float LodBias { get; init; } = 1;

    /// <summary>
    /// At so many places in each pixel the edges of things are looked for: 1, 2 or 4. Each pixel is still lit only once.
    /// A device that cannot do that smooths them as <see cref="EnableFxaa"/> does.
    /// </summary>
    public int MsaaSamples { get; init; } = 1;

    /// <summary>Blurs the finished picture along its edges. Cheaper than <see cref="MsaaSamples"/>, and softer.</summary>
    public bool EnableFxaa { get; init; } = true;

    /// <summary>Effects take long frames in steps of at most so many seconds.</summary>
    public float ParticleStep { get; init; } = 0.08f;

    /// <summary>No effect has more particles than this at once.</summary>
    public int ParticleLimit { get; init; } = 10_000;

    /// <summary>How sharp textures are that are seen at a flat angle, 1 to 16.</summary>
    public int Anisotropy { get; init; } = 4;

    /// <summary>So many of the largest levels of textures are left out, for cards with little memory. New textures follow.</summary>
    public int SkippedTextureLevels { get; init; }
}
