namespace Vantrel.Core.FPS;

/// <summary>Keeps a flash at the muzzle that it came from, however the weapon swings.</summary>
public sealed class ArmyMuzzleFollow : SceneComponent
{
    private Transform? _target;
    private Vector3 _localPos;
    private Quaternion _localRot;

    public void SetTarget(Transform target, Vector3 localPos, Quaternion localRot) => (_target, _localPos, _localRot) = (target, localPos, localRot);

    protected override void OnLateFrame(float dt)
    {
        if (_target is { Object.IsGone: false })
            Transform.SetPose(_target.ToWorld(_localPos), _target.Rotation * _localRot);
    }

    /// <summary>Forgets the muzzle: effects are pooled, and this one may serve a tank's machine gun next.</summary>
    protected override void OnDisabled() => _target = null;
}
