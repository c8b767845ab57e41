namespace Vantrel.Engine;

public enum FogMode
{
    /// <summary>Fog that grows evenly with distance, that thins out with height, and that has the colour of the sky behind it.</summary>
    Haze,
    /// <summary>Fog that leaves near things clear and becomes dense quickly, at every height, in one colour.</summary>
    ExponentialSquared,
    /// <summary>Like <see cref="ExponentialSquared"/>, but begins at the viewer's feet.</summary>
    Exponential
}

/// <summary>Sky, fog and ambient light. The component enabled last applies to the whole scene.</summary>
public sealed class Atmosphere : SceneComponent
{
    private RenderPipeline? _pipeline;

    /// <summary>Material of the sky; null for the default one.</summary>
    [Stored] public Material? Sky { get; set; }

    [Stored] public Color SkyTop { get; set; } = new(0.27f, 0.46f, 0.72f);
    [Stored] public Color SkyHorizon { get; set; } = new(0.74f, 0.81f, 0.87f);

    /// <summary>A more detailed sky, which is drawn instead of <see cref="SkyTop"/> and <see cref="SkyHorizon"/>.</summary>
    public SkyGradient? Gradient { get; set; }

    /// <summary>Ambient light from sky and ground. Null derives it from their colours.</summary>
    public LightProbe? Ambient { get; set; }

    /// <summary>Colour of the ground, which reflects light into shadows.</summary>
    [Stored] public Color Ground { get; set; } = new(0.40f, 0.36f, 0.30f);

    /// <summary>Factor on the light of SkyTop, SkyHorizon and Ground.</summary>
    [Stored] public float Brightness { get; set; } = 1;

    /// <summary>Fraction of the sun's light that is lost in the shadow of a cloud.</summary>
    [Stored] public float CloudShadows { get; set; }

    /// <summary>Cube map of the sky with blurred mip levels, for reflections. Null uses the clear sky.</summary>
    public Texture? Reflection { get; set; }

    [Stored] public bool HasFog { get; set; } = true;

    /// <summary>Whether the fog is off for the player, whatever the scene says.</summary>
    public bool IsFogMuted { get; set; }

    [Stored] public FogMode FogMode { get; set; }

    /// <summary>Colour of the fog as linear light, for the modes with fog in one colour.</summary>
    [Stored] public Vector3 FogColor { get; set; } = new(0.5f);

    /// <summary>Density of the fog per metre.</summary>
    [Stored] public float FogDensity { get; set; } = 0.0006f;

    /// <summary>How quickly haze thins out with height; 0 for an even density.</summary>
    [Stored] public float FogFalloff { get; set; } = 0.01f;
    [Stored] public float FogStart { get; set; } = 60;

    /// <summary>Greatest opacity of haze, from 0 to 1.</summary>
    [Stored] public float FogLimit { get; set; } = 0.97f;

    protected override void OnEnabled()
    {
        _pipeline = Object.Host.Service<RenderPipeline>();
        _pipeline.Atmospheres.Add(this);
    }

    protected override void OnDisabled() => _pipeline?.Atmospheres.Remove(this);
}
