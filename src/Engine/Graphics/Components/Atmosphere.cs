namespace Vantrel.Engine;

public enum FogMode
{
    /// <summary>Grows evenly with distance, thins out with height, and has the colour of the sky behind it.</summary>
    Haze,
    /// <summary>Leaves what is near clear and closes quickly, at every height, in one colour.</summary>
    ExponentialSquared,
    /// <summary>The same, but it begins at the viewer's feet.</summary>
    Exponential
}

/// <summary>Sky, haze and the light that comes from all sides. The one enabled last holds for the whole scene.</summary>
public sealed class Atmosphere : SceneComponent
{
    private RenderPipeline? _pipeline;

    /// <summary>Draws the sky; null for the ordinary one.</summary>
    [Stored] public Material? Sky { get; set; }

    [Stored] public Color SkyTop { get; set; } = new(0.27f, 0.46f, 0.72f);
    [Stored] public Color SkyHorizon { get; set; } = new(0.74f, 0.81f, 0.87f);

    /// <summary>The sky in more detail than the two colours above, which then do not count.</summary>
    public SkyGradient? Gradient { get; set; }

    /// <summary>The light from sky and ground, if somebody knows it better than it can be guessed from their colours.</summary>
    public LightProbe? Ambient { get; set; }

    /// <summary>What the ground throws back into shadows.</summary>
    [Stored] public Color Ground { get; set; } = new(0.40f, 0.36f, 0.30f);

    /// <summary>Strength of the light from sky and ground.</summary>
    [Stored] public float Brightness { get; set; } = 1;

    /// <summary>The share of the sun's light that is lost where the shadow of a cloud drifts over the land.</summary>
    [Stored] public float CloudShadows { get; set; }

    /// <summary>The sky as shiny things mirror it: a cube with blurred levels. Null takes the clear sky.</summary>
    public Texture? Reflection { get; set; }

    [Stored] public bool HasFog { get; set; } = true;

    /// <summary>The player does without fog here, whatever the scene says.</summary>
    public bool IsFogMuted { get; set; }

    [Stored] public FogMode FogMode { get; set; }

    /// <summary>Of fog in one colour, as linear light.</summary>
    [Stored] public Vector3 FogColor { get; set; } = new(0.5f);

    /// <summary>How much haze lies on a metre of sight.</summary>
    [Stored] public float FogDensity { get; set; } = 0.0006f;

    /// <summary>How quickly it thins out with height; 0 for the same everywhere.</summary>
    [Stored] public float FogFalloff { get; set; } = 0.01f;
    [Stored] public float FogStart { get; set; } = 60;

    /// <summary>The most that it hides, from 0 to 1.</summary>
    [Stored] public float FogLimit { get; set; } = 0.97f;

    protected override void OnEnabled()
    {
        _pipeline = Object.Host.Service<RenderPipeline>();
        _pipeline.Atmospheres.Add(this);
    }

    protected override void OnDisabled() => _pipeline?.Atmospheres.Remove(this);
}
