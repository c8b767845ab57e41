using Jitter2.Dynamics.Constraints;
using Jitter2.LinearMath;

namespace Vantrel.Engine;

/// <summary>Limits of a rotation in degrees, counted from the pose in which the joint was attached.</summary>
public record struct JointLimits(float Min, float Max)
{
    // These are public fields, since files do not store plain properties.
    public float Min = Min;
    public float Max = Max;
}

/// <param name="TargetVelocity">In degrees per second.</param>
/// <param name="Force">Maximum torque in newton metres.</param>
public record struct JointMotor(float TargetVelocity, float Force)
{
    // These are public fields, since files do not store plain properties.
    public float TargetVelocity = TargetVelocity;
    public float Force = Force;
}

/// <summary>Hinge: the body turns about one axis, as wheels, lids and rollers do.</summary>
public sealed class HingeJoint : Joint
{
    private BallSocket? _socket;
    private HingeAngle? _hinge;

    [Stored]
    public bool UseLimits
    {
        get;
        set { field = value; SettingChanged(); }
    }

    [Stored]
    public JointLimits Limits
    {
        get;
        set { field = value; SettingChanged(); }
    }

    [Stored]
    public bool UseMotor
    {
        get;
        set { field = value; SettingChanged(); }
    }

    [Stored]
    public JointMotor Motor
    {
        get;
        set { field = value; SettingChanged(); }
    }

    /// <summary>Present angle in degrees; 0 is the pose in which the joint was attached.</summary>
    public float Angle => _hinge is { IsValid: true } ? (float)_hinge.Angle * Turn.ToDegrees : 0;

    private protected override float Impulse => ((Vector3)_socket!.Impulse).Length();

    private protected override void Build(in JointFrame frame)
    {
        _socket = frame.AddSocket();
        _hinge = frame.Add<HingeAngle>();
        _hinge.Initialize(frame.Axis, UseLimits ? AngularLimit.FromDegree(Limits.Min, Limits.Max) : AngularLimit.Full);
        _hinge.Softness = _hinge.LimitSoftness = frame.AngularSoftness;
        if (!UseMotor)
            return;

        AngularMotor motor = frame.Add<AngularMotor>();
        motor.Initialize(frame.Axis);
        motor.TargetVelocity = Motor.TargetVelocity * Turn.ToRadians;
        motor.MaximumTorque = Motor.Force;
    }
}
