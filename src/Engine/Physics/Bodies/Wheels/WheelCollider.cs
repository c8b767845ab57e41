namespace Vantrel.Engine;

/// <summary>The suspension spring of a wheel.</summary>
/// <param name="Spring">Newtons for each metre.</param>
/// <param name="Damper">Newtons for each metre a second.</param>
/// <param name="TargetPosition">Position in which the spring is relaxed: 0 is extended and 1 is compressed.</param>
public record struct JointSpring(float Spring, float Damper, float TargetPosition)
{
    // These are public fields, since files do not store plain properties.
    public float Spring = Spring;
    public float Damper = Damper;
    public float TargetPosition = TargetPosition;
}

/// <summary>Tyre friction by slip: rises to the extremum, falls to the asymptote and stays there. Values are fractions of the load.</summary>
public record struct FrictionCurve(float ExtremumSlip, float ExtremumValue, float AsymptoteSlip, float AsymptoteValue, float Stiffness)
{
    // These are public fields, since files do not store plain properties.
    public float ExtremumSlip = ExtremumSlip;
    public float ExtremumValue = ExtremumValue;
    public float AsymptoteSlip = AsymptoteSlip;
    public float AsymptoteValue = AsymptoteValue;
    public float Stiffness = Stiffness;

    public readonly float Peak => ExtremumValue * Stiffness;
    public readonly float Sliding => AsymptoteValue * Stiffness;

    public readonly float At(float slip)
    {
        if (slip < ExtremumSlip)
        {
            float fraction = slip / ExtremumSlip;
            return Peak * fraction * (2 - fraction);
        }

        if (slip >= AsymptoteSlip)
            return Sliding;
        return Peak + (Sliding - Peak) * (slip - ExtremumSlip) / (AsymptoteSlip - ExtremumSlip);
    }
}

/// <summary>Contact of a wheel with the ground.</summary>
/// <param name="Force">How strongly the ground carries it, in newtons.</param>
public readonly record struct WheelHit(Vector3 Point, Vector3 Normal, Collider Collider, float Force);

/// <summary>
/// A sprung wheel that carries the body above it. It finds the ground by a ray down the body's own axis, and queries do not hit it. Besides
/// the layers that collide with its own, it stands on <see cref="Collider.IncludeLayers"/>.
/// </summary>
public sealed class WheelCollider : Collider
{
    public float Radius = 0.5f;
    public float Mass = 20;

    /// <summary>Travel of the suspension in metres, from compressed, where the wheel's object is, to extended.</summary>
    public float SuspensionDistance = 0.3f;

    /// <summary>
    /// Height above the ground, in metres, at which tyre forces act on the body. The higher, the less the body leans in curves.
    /// </summary>
    public float ForceAppPointDistance;

    /// <summary>Resistance of the turning wheel, in newton metres for each radian a second.</summary>
    public float WheelDampingRate = 0.25f;

    /// <summary>Centre of the wheel: its offset from the wheel's object, along the axes of the body.</summary>
    public Vector3 Center;

    public JointSpring SuspensionSpring = new(35000, 4500, 0.5f);
    public FrictionCurve ForwardFriction = new(0.4f, 1, 0.8f, 0.5f, 1);
    public FrictionCurve SidewaysFriction = new(0.2f, 1, 0.5f, 0.75f, 1);

    /// <summary>In newton metres; forwards is positive.</summary>
    public float MotorTorque;

    public float BrakeTorque;

    /// <summary>In degrees, to the right.</summary>
    public float SteerAngle;

    internal override bool IsQueryable => false;

    /// <summary>Simulation state of the wheel.</summary>
    internal WheelState Motion;

    public bool IsGrounded => Motion.IsGrounded;

    /// <summary>Revolutions per minute.</summary>
    public float Rpm => Motion.AngularVelocity * (60 / MathF.Tau);

    /// <summary>Contact with the ground. In frame hooks it fits the drawn, interpolated pose of the body.</summary>
    public bool GetGroundHit(out WheelHit hit)
    {
        hit = default;
        if (!Motion.IsGrounded || FromId(Motion.GroundId) is not { } ground)
            return false;

        Matrix4x4 shift = AttachedBody?.SimulatedToInterpolated ?? Matrix4x4.Identity;
        hit = new WheelHit(Vector3.Transform(Motion.Point, shift), Vector3.TransformNormal(Motion.Normal, shift), ground, Motion.Load);
        return true;
    }

    /// <summary>Pose of the wheel itself, with suspension, steering and rolling.</summary>
    public void GetWorldPose(out Vector3 position, out Quaternion rotation)
    {
        if (AttachedBody is not { } body)
        {
            position = Transform.ToWorld(Center);
            rotation = Transform.Rotation;
            return;
        }

        (Vector3 localPosition, Quaternion turn) = body.PoseOnBody(Transform);
        float extension = Motion.IsGrounded ? Motion.Extension : SuspensionDistance;
        Quaternion steered = Quaternion.CreateFromAxisAngle(Vector3.UnitY, SteerAngle * Turn.ToRadians);
        Quaternion rolled = Quaternion.CreateFromAxisAngle(Vector3.UnitX, Motion.Angle);
        Matrix4x4 shift = body.SimulatedToInterpolated ?? Matrix4x4.Identity;

        position = body.Position + Vector3.Transform(localPosition + Center - new Vector3(0, extension, 0), body.Rotation);
        position = Vector3.Transform(position, shift);
        rotation = Quaternion.Normalize(Quaternion.CreateFromRotationMatrix(shift) * body.Rotation * steered * rolled * turn);
    }
}
