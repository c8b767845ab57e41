namespace Vantrel.Engine;

public enum LightKind { Directional, Point, Spot }

/// <summary>The sun, a lamp or a headlight. Shines along its Z axis, unless it is a point light.</summary>
public sealed class Light : SceneComponent
{
    // Sines of angles: how far below the horizon the light is gone, and the range above that in which it fades.
    private const float SettingDepth = 0.015f, SettingSpan = 0.07f;

    private RenderPipeline? _pipeline;

    [Stored] public LightKind Kind { get; set; }
    [Stored] public Color Color { get; set; } = Color.White;
    [Stored] public float Intensity { get; set; } = 1;

    /// <summary>Greatest distance that a lamp lights, in metres.</summary>
    [Stored] public float Range { get; set; } = 10;

    /// <summary>Full opening angle of a spot light, in degrees.</summary>
    [Stored] public float Angle { get; set; } = 50;

    /// <summary>Fraction of the cone with full brightness.</summary>
    [Stored] public float Sharpness { get; set; } = 0.7f;
    [Stored] public bool Shadows { get; set; } = true;

    /// <summary>Fraction of the light that a shadow takes, from 0 to 1.</summary>
    [Stored] public float ShadowStrength { get; set; } = 1;

    /// <summary>Factor on <see cref="Intensity"/>, for callers with a unit of their own.</summary>
    [Stored] public float Gain { get; set; } = 1;

    /// <summary>Whether the light fades at the horizon and is off below it, as sun and moon do.</summary>
    [Stored] public bool Sets { get; set; }

    /// <summary>Shadows in the distance, for the sun over a map. Null for no such shadows.</summary>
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
