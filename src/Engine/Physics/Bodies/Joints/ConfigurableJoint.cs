/*
 * Turns six per-axis settings into solver constraints. Setters only mark the joint as stale; the
 * base class then calls Build before the next step, with the own body turned to the pose it had
 * when attached. Build makes three perpendicular axes, holds the anchors with a socket or planes,
 * and then limits the rotation. The socket and planes are kept, because the load compared with the
 * breaking force is read from them alone.
 */
using Jitter2.Dynamics.Constraints;
using Jitter2.LinearMath;

namespace Vantrel.Engine;

/// <summary>
/// Locked must stay first: as the zero value it is what a new joint's array holds, so all axes
/// start locked.
/// </summary>
public enum JointMotion { Locked, Limited, Free }

/// <summary>
/// Joint with six degrees of freedom, each locked, limited or free, like the hitch of a trailer. X is <see cref="Joint.Axis"/>, Y is
/// <see cref="SecondaryAxis"/>, Z is perpendicular to both.
/// </summary>
public sealed class ConfigurableJoint : Joint
{
    /// <summary>Widest possible cone, in degrees.</summary>
    private const float MaxSwing = 179;

    /// <summary>Narrowest cone, in degrees. One without width has no direction to push back in.</summary>
    private const float MinSwing = 0.5f;

    /// <summary>
    /// Indices 0 to 2 are shifts along X, Y and Z, 3 to 5 turns about them. HoldPlace relies on the
    /// first three being the shifts.
    /// </summary>
    private readonly JointMotion[] _motions = new JointMotion[6];
    private readonly List<PointOnPlane> _planes = [];
    private BallSocket? _socket;

    [Stored] public Vector3 SecondaryAxis { get; set { field = value; SettingChanged(); } } = Vector3.UnitY;

    [Stored] public JointMotion XMotion { get => _motions[0]; set => SetMotion(0, value); }
    [Stored] public JointMotion YMotion { get => _motions[1]; set => SetMotion(1, value); }
    [Stored] public JointMotion ZMotion { get => _motions[2]; set => SetMotion(2, value); }
    [Stored] public JointMotion AngularXMotion { get => _motions[3]; set => SetMotion(3, value); }
    [Stored] public JointMotion AngularYMotion { get => _motions[4]; set => SetMotion(4, value); }
    [Stored] public JointMotion AngularZMotion { get => _motions[5]; set => SetMotion(5, value); }

    /// <summary>How far the anchors may part along a limited axis, in metres.</summary>
    [Stored] public float LinearLimit { get; set { field = value; SettingChanged(); } }

    [Stored] public JointLimits AngularXLimits { get; set { field = value; SettingChanged(); } }

    /// <summary>In degrees to both sides.</summary>
    [Stored] public float AngularYLimit { get; set { field = value; SettingChanged(); } }
    [Stored] public float AngularZLimit { get; set { field = value; SettingChanged(); } }

    private protected override float Impulse
    {
        get
        {
            if (_socket is { IsValid: true })
                return ((Vector3)_socket.Impulse).Length();
            float sum = 0;
            // The axes are perpendicular, so the impulses add up like vector components: 3 and 4
            // give 5.
            foreach (PointOnPlane plane in _planes)
                sum += plane.Impulse * plane.Impulse;
            return MathF.Sqrt(sum);
        }
    }

    private protected override void Build(in JointFrame frame)
    {
        Vector3 x = frame.Axis;
        Vector3 y = Vector3.Transform(SecondaryAxis, frame.Own.Data.Orientation);
        Vector3 z = Vector3.Cross(x, y);
        // If the secondary axis is almost parallel to X, the cross product has no usable
        // direction. A world axis well away from X then takes its place.
        z = z.LengthSquared() < 1e-6f ? Vector3.Normalize(Vector3.Cross(x, MathF.Abs(x.Y) < 0.9f ? Vector3.UnitY : Vector3.UnitX)) : Vector3.Normalize(z);
        y = Vector3.Cross(z, x);
        // Must come before HoldAngles: HasBroken checks only the first constraint for validity
        // before it reads Impulse, which does not check the planes itself.
        HoldPlace(frame, [x, y, z]);
        HoldAngles(frame, x, y);
    }

    private void HoldPlace(in JointFrame frame, ReadOnlySpan<Vector3> axes)
    {
        _socket = null;
        _planes.Clear();
        // With all three shifts locked, a single socket does the work of three planes.
        if (_motions.AsSpan(0, 3).IndexOfAnyExcept(JointMotion.Locked) < 0)
        {
            _socket = frame.AddSocket();
            return;
        }

        for (int i = 0; i < 3; i++)
        {
            if (_motions[i] == JointMotion.Free)
                continue;

            PointOnPlane plane = frame.Add<PointOnPlane>();
            // A limit of zero or less leaves no room, so the axis counts as locked.
            bool isLocked = _motions[i] == JointMotion.Locked || LinearLimit <= 0;
            plane.Initialize(axes[i], frame.OtherAnchor, frame.OwnAnchor,
                isLocked ? Jitter2.Dynamics.Constraints.LinearLimit.Fixed : new LinearLimit(-LinearLimit, LinearLimit));
            plane.Softness = frame.Softness;
            _planes.Add(plane);
        }
    }

    private void HoldAngles(in JointFrame frame, Vector3 x, Vector3 y)
    {
        JointMotion twist = AngularXMotion;
        AngularLimit twistLimit = twist switch
        {
            JointMotion.Locked => AngularLimit.Fixed,
            JointMotion.Limited => AngularLimit.FromDegree(AngularXLimits.Min, AngularXLimits.Max),
            _ => AngularLimit.Full
        };

        // The hinge holds both swings and also takes the twist limit, so it is needed even when
        // the twist is free.
        if (AngularYMotion == JointMotion.Locked && AngularZMotion == JointMotion.Locked)
        {
            HingeAngle hinge = frame.Add<HingeAngle>();
            hinge.Initialize(x, twistLimit);
            hinge.Softness = hinge.LimitSoftness = frame.AngularSoftness;
            return;
        }

        if (twist != JointMotion.Free)
        {
            TwistAngle angle = frame.Add<TwistAngle>();
            angle.Initialize(x, x, twistLimit);
            angle.Softness = frame.AngularSoftness;
        }

        if (AngularYMotion == JointMotion.Free && AngularZMotion == JointMotion.Free)
            return;

        // The limits are swapped, since turning about Y leans the axis along Z, and turning about Z leans it along Y.
        EllipticalConeLimit cone = frame.Add<EllipticalConeLimit>();
        cone.Initialize(x, y, Swing(AngularZMotion, AngularZLimit), Swing(AngularYMotion, AngularYLimit));
        cone.Softness = frame.AngularSoftness;
    }

    private void SetMotion(int axis, JointMotion motion)
    {
        _motions[axis] = motion;
        SettingChanged();
    }

    private static AngularLimit Swing(JointMotion motion, float limit)
    {
        // A locked swing beside an unlocked one gets 0, which the clamp raises to 0.5 degrees; a
        // limit of 200 becomes 179.
        float widest = motion switch { JointMotion.Free => MaxSwing, JointMotion.Locked => 0, _ => limit };
        return AngularLimit.FromDegree(0, Math.Clamp(widest, MinSwing, MaxSwing));
    }
}
