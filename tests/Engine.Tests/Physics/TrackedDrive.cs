using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>
/// A plain drive for a tracked vehicle: gives torque to the wheels of each side, brakes and turns the hull. Put it on the object
/// of the vehicle's body once the wheels hang below it.
/// </summary>
public sealed class TrackedDrive : SceneComponent
{
    /// <summary>Nominal torque in newton metres for each wheel. It is higher below 10 km/h, and falls to 0 at <see cref="CurveEnd"/>.</summary>
    public float EngineTorque = 3500;
    public float BrakeTorque = 5000;

    /// <summary>Maximum speed in kilometres per hour.</summary>
    public float MaxSpeed = 60;
    public float MaxReverseSpeed = 15;
    public float CurveEnd = 60;

    /// <summary>Maximum turn rate in degrees per second.</summary>
    public float MaxTurnRate = 35;

    /// <summary>Angular acceleration that helps the tracks to turn the hull, in radians per second squared.</summary>
    public float SteerAcceleration = 5;

    private readonly List<WheelCollider> _left = [];
    private readonly List<WheelCollider> _right = [];
    private RigidBody _hull = null!;
    private float _steering;

    /// <summary>1 is full ahead, -1 astern.</summary>
    public float Throttle { get; set; }

    /// <summary>1 is hard to the right.</summary>
    public float Steer { get; set; }

    public bool Brake { get; set; }

    /// <summary>Kilometres per hour, negative astern.</summary>
    public float Speed => Vector3.Dot(_hull.Velocity, Vector3.Transform(Vector3.UnitZ, _hull.Rotation)) * 3.6f;

    protected override void OnFirstFrame()
    {
        _hull = Object.Get<RigidBody>()!;
        foreach (WheelCollider wheel in Object.Collect<WheelCollider>())
        {
            bool isLeft = Transform.ToLocal(wheel.Transform.Position).X < 0;
            (isLeft ? _left : _right).Add(wheel);
        }
    }

    protected override void OnPhysicsStep(float step)
    {
        float throttle = Math.Clamp(Throttle, -1, 1);
        float steer = Math.Clamp(Steer, -1, 1);
        bool isIdle = MathF.Abs(throttle) < 0.1f && MathF.Abs(steer) < 0.1f;
        if (Brake || isIdle)
            Hold();
        else if (throttle < 0 && Speed > 3.6f)
            Hold();
        else
            Drive(throttle, steer);

        TurnHull(throttle, Brake ? 0 : steer, step);
    }

    private void Hold()
    {
        Set(_left, 0, BrakeTorque);
        Set(_right, 0, BrakeTorque);
    }

    private void Drive(float throttle, float steer)
    {
        if (throttle < 0)
        {
            float astern = Speed < -MaxReverseSpeed ? 0 : throttle * TorqueAt(Speed);
            Set(_left, astern, 0);
            Set(_right, astern, 0);
            return;
        }

        float torque = Speed > MaxSpeed ? 0 : Math.Clamp(throttle + MathF.Abs(steer), 0, 1) * TorqueAt(Speed);
        bool isPivoting = throttle < 0.5f && MathF.Abs(steer) > 0.5f && _hull.AngularVelocity.Length() > 0.2f;
        float innerTorque = isPivoting ? 0 : torque * (1 - MathF.Abs(steer));
        float innerBrake = isPivoting ? BrakeTorque : 0;
        Set(_left, steer < 0 ? innerTorque : torque, steer < 0 ? innerBrake : 0);
        Set(_right, steer > 0 ? innerTorque : torque, steer > 0 ? innerBrake : 0);
    }

    /// <summary>Tracks alone turn a heavy hull too slowly. An additional torque acts up to the maximum turn rate.</summary>
    private void TurnHull(float throttle, float steer, float step)
    {
        _steering += (MathF.Abs(steer) - _steering) * MathF.Min(1, step * 10);
        bool hasGround = _left.Exists(w => w.IsGrounded) || _right.Exists(w => w.IsGrounded);
        if (steer == 0 || !hasGround || MathF.Abs(_hull.AngularVelocity.Y) >= MaxTurnRate * Turn.ToRadians)
            return;

        float direction = throttle < 0 && Speed < 3.6f ? -steer : steer;
        _hull.AddRelativeTorque(new Vector3(0, direction * SteerAcceleration * _steering, 0), ForceMode.Acceleration);
    }

    /// <summary>Torque for each wheel: twice the nominal one below 5 km/h, 1.5 times below 10 km/h, then less with rising speed.</summary>
    private float TorqueAt(float speed)
    {
        float share = Math.Clamp(1 - MathF.Abs(speed) / CurveEnd, 0, 1);
        float least = MathF.Abs(speed) < 5 ? 2 : MathF.Abs(speed) < 10 ? 1.5f : 0;
        return EngineTorque * MathF.Max(share, least);
    }

    private static void Set(List<WheelCollider> wheels, float motor, float brake)
    {
        foreach (WheelCollider wheel in wheels)
        {
            wheel.MotorTorque = motor;
            wheel.BrakeTorque = brake;
            wheel.WheelDampingRate = motor != 0 ? 0 : 100;
        }
    }
}
