namespace Vantrel.Core;

/// <summary>Keeps its object high above a target, looking down. The top of its picture is the target's forward direction.</summary>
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
