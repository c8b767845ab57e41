namespace Vantrel.Core;

/// <summary>Drags a trail behind a projectile. The trail is a separate object, which fades by itself when the projectile is gone.</summary>
public sealed class VFXTailer : SceneComponent
{
    /// <summary>Where the trail begins; null for this object's own position.</summary>
    public Transform? target;
    /// <summary>The template of the trail.</summary>
    public SceneObject? vfxTailer;
    /// <summary>Seconds for which the trail stays after the projectile is gone.</summary>
    public int lifeTime;
    /// <summary>Seconds until the trail begins, so that it does not block the gunner's view.</summary>
    public float delay = 0.2f;

    private SceneObject? _trail;
    private float _passTime;
    private bool _isVFXCreated;

    protected override void OnLateFrame(float dt)
    {
        if (!_isVFXCreated && (_passTime += dt) > delay)
        {
            _isVFXCreated = true;
            _trail = vfxTailer is null ? null : BulletManager.Instance.GetVFXTailer(vfxTailer);
        }

        if (_trail.Exists())
            _trail.Transform.SetPose((target ?? Transform).Position, Transform.Rotation);
    }

    protected override void OnDisabled()
    {
        if (_trail.Exists() && BulletManager.IsValid)
            BulletManager.Instance.ReturnVFXTailer(vfxTailer!, _trail, lifeTime);
        (_trail, _passTime, _isVFXCreated) = (null, 0, false);
    }
}
