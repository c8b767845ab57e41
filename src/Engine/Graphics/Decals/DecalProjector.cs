namespace Vantrel.Engine;

/// <summary>Throws a picture along its Z axis onto those of its receivers that lie in its box. The box grows with the object.</summary>
public sealed class DecalProjector : SceneComponent
{
    public Material? Material;

    /// <summary>Width and height of the picture, and how deep it reaches.</summary>
    public Vector3 Size = Vector3.One;

    /// <summary>The middle of the box.</summary>
    public Vector3 Pivot;

    /// <summary>It begins to fade at this share of the distance at which it is gone.</summary>
    public float DrawDistance = 1000, FadeScale = 0.9f;

    /// <summary>
    /// Surfaces whose normals lie in a cone of the first angle, towards the projector, get all of it; outside the second one
    /// they get none. 180 opens as wide as a plane.
    /// </summary>
    public float StartAngleFade = 180, EndAngleFade = 180;

    public float FadeFactor = 1;

    /// <summary>Nothing else is painted, however near it comes: not the ground, not the part next to it.</summary>
    public List<MeshRenderer> Receivers = [];

    /// <summary>From the cube of side 1 around the origin into the world.</summary>
    public Matrix4x4 Box => Matrix4x4.CreateScale(Size) * Matrix4x4.CreateTranslation(Pivot) * Transform.Matrix;

    protected override void OnEnabled() => Object.Host.Service<DecalService>().Projectors.Add(this);
    protected override void OnDisabled() => Object.Host.Service<DecalService>().Projectors.Remove(this);
}

internal sealed class DecalService : SceneService
{
    public List<DecalProjector> Projectors { get; } = [];
}
