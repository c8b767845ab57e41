namespace Vantrel.Engine;

public enum LightKind { Directional, Point, Spot }

/// <summary>The sun, a lamp or a headlight. It shines along its Z axis.</summary>
public sealed class Light : SceneComponent
{
    // As sines of its height: it is gone so far below the horizon, and fades over this much.
    private const float SettingDepth = 0.015f, SettingSpan = 0.07f;

    private RenderPipeline? _pipeline;

    [Stored] public LightKind Kind { get; set; }
    [Stored] public Color Color { get; set; } = Color.White;
    [Stored] public float Intensity { get; set; } = 1;

    /// <summary>How far a lamp reaches.</summary>
    [Stored] public float Range { get; set; } = 10;

    /// <summary>The whole cone of a spot light, in degrees.</summary>
    [Stored] public float Angle { get; set; } = 50;

    /// <summary>The share of the cone in which it shines fully.</summary>
    [Stored] public float Sharpness { get; set; } = 0.7f;
    [Stored] public bool Shadows { get; set; } = true;

    /// <summary>How much of its light a shadow takes, from 0 to 1.</summary>
    [Stored] public float ShadowStrength { get; set; } = 1;

    /// <summary>Multiplies <see cref="Intensity"/>, for whoever gives that in a measure of their own.</summary>
    [Stored] public float Gain { get; set; } = 1;

    /// <summary>It is a body in the sky: it fades as it reaches the horizon, and never shines up through the ground.</summary>
    [Stored] public bool Sets { get; set; }

    /// <summary>For the sun over a map: what its shadows are like in the distance. Null for none there.</summary>
    public FarShadows? FarShadows { get; set; }

    internal Vector3 LinearColor => ((Vector4)Color.Linear).AsVector3() * (Intensity * Gain * AboveHorizon);

    private float AboveHorizon => Sets ? Math.Clamp((SettingDepth - Transform.Forward.Y) / SettingSpan, 0, 1) : 1;

    protected override void OnEnabled()
    {
        _pipeline = Object.Host.Service<RenderPipeline>();
        _pipeline.Lights.Add(this);
    }

    protected override void OnDisabled() => _pipeline?.Lights.Remove(this);
}
