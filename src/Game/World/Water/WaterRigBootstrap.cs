namespace Vantrel.Core;

/// <summary>The root below which the sea is built. The sea goes when it does.</summary>
public sealed class WaterRigBootstrap : SceneComponent
{
    protected override void OnEnabled() => WaterSystem.Instance.AttachRig(this);

    protected override void OnDisabled()
    {
        if (WaterSystem.IsValid)
            WaterSystem.Instance.DetachRig(this);
    }
}
