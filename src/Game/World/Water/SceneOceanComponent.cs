namespace Vantrel.Core;

/// <summary>On the water that a map brings along: its object's height is the level at which shells splash and tanks drown.</summary>
public sealed class SceneOceanComponent : SceneComponent
{
    protected override void OnFirstFrame() => OceanManager.Instance.Initialize(Transform.Position, Transform.Rotation);
}
