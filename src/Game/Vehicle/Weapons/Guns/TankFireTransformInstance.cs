namespace Vantrel.Core;

/// <summary>A barrel of a gun.</summary>
public sealed class TankFireTransformInstance(Transform? ffPoint, Transform? fireEffectPoint, Transform? gunDym)
{
    /// <summary>Recoil travel in metres, for a scale of 1.</summary>
    private const float JumpBack = 0.6f;

    private Vector3 _restPosition;
    private float _elapsed;
    private float _cycleTime;
    private float _scale;

    /// <summary>The muzzle.</summary>
    public Transform? ffPoint { get; } = ffPoint;
    public Transform? fireEffectPoint { get; } = fireEffectPoint;

    /// <summary>The part that recoils.</summary>
    public Transform? gunDym { get; } = gunDym;

    private bool IsAnimating => _cycleTime > 0;

    /// <param name="fireCycleTime">Seconds until the barrel is back.</param>
    /// <param name="fireDymScale">Scale of the recoil travel.</param>
    public void PlayGunAnimation(float fireCycleTime, float fireDymScale)
    {
        if (IsAnimating || gunDym is null)
            return;

        _restPosition = gunDym.LocalPosition;
        _elapsed = 0;
        _cycleTime = fireCycleTime > 0 ? fireCycleTime : 1;
        _scale = fireDymScale;
    }

    public void TickGunAnimation(float dt)
    {
        if (!IsAnimating)
            return;

        _elapsed += dt;
        if (_elapsed >= _cycleTime)
        {
            gunDym!.LocalPosition = _restPosition;
            _cycleTime = 0;
            return;
        }

        float back = JumpBack * _scale * (StaticResourcesReferences.Instance?.FireCurve?.Evaluate(_elapsed * MathF.PI / _cycleTime) ?? 0);
        gunDym!.LocalPosition = _restPosition - Vector3.Transform(Vector3.UnitZ, gunDym.LocalRotation) * back;
    }
}
