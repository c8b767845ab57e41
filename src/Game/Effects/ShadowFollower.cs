namespace Vantrel.Core;

/// <summary>Keeps its object high above another one, looking down. Its up direction is the forward direction of the other one.</summary>
public sealed class ShadowFollower : SceneComponent
{
    private const float Height = 50;

    public Transform? TargetTrans;

    protected override void OnFrame(float dt)
    {
        if (TargetTrans is { } target)
            Transform.SetPose(target.Position + Vector3.UnitY * Height, Turn.Look(-Vector3.UnitY, target.Forward));
    }
}
