namespace Vantrel.Engine;

public enum LightKind { Directional, Point, Spot }

/// <summary>The sun, a lamp or a headlight. It shines along its Z axis.</summary>
public sealed class Light : SceneComponent
{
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

    /// <summary>For the sun over a map: what its shadows are like in the distance. Null for none there.</summary>
    public FarShadows? FarShadows { get; set; }

    internal Vector3 LinearColor => ((Vector4)Color.Linear).AsVector3() * Intensity;

    protected override void OnEnabled()
    {
        _pipeline = Object.Host.Service<RenderPipeline>();
        _pipeline.Lights.Add(this);
    }

    protected override void OnDisabled() => _pipeline?.Lights.Remove(this);
}
