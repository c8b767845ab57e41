using Vantrel.Core.Data;
using Vantrel.Core.Utils;

namespace Vantrel.Core;

/// <summary>Forces of a vehicle on a character: acceleration, braking and turning, and the recoil of its guns.</summary>
public sealed class VrmVehicleForceProvider : Listener, IDisposable
{
    private const float InertiaMultiplier = 0.05f;

    /// <summary>Smoothing rates of force, tilt and recoil (1/s).</summary>
    private const float Damping = 5, TiltDamping = 1.5f, RecoilDamping = 10;

    private const float RecoilPerForce = 50;

    private readonly VehicleComponents _parts;
    private Vector3 _lastVehicleVelocity, _acceleration, _accelerationForce, _fireRecoil;
    private Vector2 _tiltVector;

    public VrmVehicleForceProvider(VehicleInitSystem vehicle)
    {
        _parts = vehicle.vehicleComponents;
        foreach (TankFire gun in _parts.tankfireList)
            Listen(gun.OnBulletFired, HandleBulletFired);
    }

    /// <summary>Call once a frame, before the other methods.</summary>
    public void CalculateAcceleration(float dt)
    {
        Vector3 velocity = _parts.rigidbody?.Velocity ?? default;
        (_acceleration, _lastVehicleVelocity) = ((velocity - _lastVehicleVelocity) / dt, velocity);
    }

    /// <summary>In world space, opposite to the acceleration.</summary>
    public Vector3 GetAccelerationForce(float dt) =>
        _accelerationForce = Vector3.Lerp(_accelerationForce, -InertiaMultiplier * _acceleration, 1 - MathF.Exp(-Damping * dt));

    /// <summary>How far the character tilts to the right and forwards, each from -1 to 1.</summary>
    public Vector2 GetTiltVector(Transform avatar, float dt)
    {
        Vector3 felt = -InertiaMultiplier * avatar.DirectionToLocal(_acceleration);
        return _tiltVector = Vector2.Lerp(_tiltVector, Vector2.Clamp(new Vector2(felt.X, felt.Z), -Vector2.One, Vector2.One), 1 - MathF.Exp(-TiltDamping * dt));
    }

    public Vector3 GetFireForce(float dt)
    {
        Vector3 force = _fireRecoil;
        _fireRecoil *= 1 - Math.Clamp(RecoilDamping * dt, 0, 1);
        return force;
    }

    public void Dispose() => StopAllListening();

    private void HandleBulletFired(BulletFiredInfo shot)
    {
        BulletUIDUtil.DecodeUID(shot.bulletUID, out _, out long gunIndex, out _, out long shellIndex);
        if (_parts.indexTankFireMap.GetValueOrDefault(gunIndex) is { Config.fireRecoilPoint: { } point } gun && gun.GetBulletAtIndex((int)shellIndex) is { } shell)
            _fireRecoil -= point.Forward * (shell.fireRecoil / RecoilPerForce);
    }
}
