namespace Vantrel.Engine;

/// <summary>Projects a decal along its Z axis onto those of its receivers that are in its box. The box scales with the object.</summary>
public sealed class DecalProjector : SceneComponent
{
    public Material? Material;

    /// <summary>Width and height of the decal, and how deep it reaches.</summary>
    public Vector3 Size = Vector3.One;

    /// <summary>Centre of the box.</summary>
    public Vector3 Pivot;

    /// <summary>Distance at which the decal disappears, and the fraction of it at which fading begins.</summary>
    public float DrawDistance = 1000, FadeScale = 0.9f;

    /// <summary>
    /// Opening angles of two cones towards the projector, in degrees. Surfaces with their normal in the first get the full decal, those
    /// outside the second none. 180 includes every surface that faces the projector.
    /// </summary>
    public float StartAngleFade = 180, EndAngleFade = 180;

    public float FadeFactor = 1;

    /// <summary>Renderers that the decal is projected onto. All others stay without it, even inside the box.</summary>
    public List<MeshRenderer> Receivers = [];

    /// <summary>Matrix from the unit cube around the origin to the decal's box in the world.</summary>
    public Matrix4x4 Box => Matrix4x4.CreateScale(Size) * Matrix4x4.CreateTranslation(Pivot) * Transform.Matrix;

    protected override void OnEnabled() => Object.Host.Service<DecalService>().Projectors.Add(this);
    protected override void OnDisabled() => Object.Host.Service<DecalService>().Projectors.Remove(this);
}

internal sealed class DecalService : SceneService
{
    public List<DecalProjector> Projectors { get; } = [];
}
