namespace Vantrel.Core;

/// <summary>The root of the sea's objects. When this object is removed, the sea ends.</summary>
public sealed class WaterRigBootstrap : SceneComponent
{
    protected override void OnEnabled() => WaterSystem.Instance.AttachRig(this);

    protected override void OnDisabled()
    {
        if (WaterSystem.IsValid)
            WaterSystem.Instance.DetachRig(this);
    }
}
