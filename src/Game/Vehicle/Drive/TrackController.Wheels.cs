/*
 * Builds the wheels that the physics step and the animation work on. SetWheels gives each road
 * wheel, and each steerable wheel that it finds, a collider on a node of its own, copied from a
 * template and adjusted to the vehicle. It also measures the upper wheels and, for the local
 * player, hangs spheres on two of them. _dynamics has to be set before SetWheels runs, and
 * ResetWheels clears it together with the wheel data.
 */
namespace Vantrel.Core;

// The wheel colliders, created when the drive is activated.
public sealed partial class TrackController
{
    private const int MaxWheelsPerSide = 10;

    /// <summary>Radius of an upper wheel without a mesh, in metres.</summary>
    private const float UnseenRollerRadius = 0.35f;

    private static readonly SteerData RoadWheel = new() { isMotor = true };

    /// <summary>
    /// SteerWheels pairs entry i with entry i of _steerAngles, so the order must not change while
    /// the vehicle drives.
    /// </summary>
    private readonly List<RoadWheelRuntimeInfo> _steerWheelInfos = [];
    private Transform _dynamics = null!;
    private RoadWheelRuntimeInfo[] _leftWheelInfos = [], _rightWheelInfos = [];
    private UpperWheelRuntimeInfo[] _leftUpperInfos = [], _rightUpperInfos = [];
    private RigidBody[] _leftRollers = [], _rightRollers = [];

    /// <summary>Up to 10 road wheels of each track, from front to rear.</summary>
    public IReadOnlyList<RoadWheelRuntimeInfo> leftWheelInfos => _leftWheelInfos;
    public IReadOnlyList<RoadWheelRuntimeInfo> rightWheelInfos => _rightWheelInfos;

    private void SetWheels()
    {
        _leftWheelInfos = RoadWheels(leftWheels, leftTrackBones);
        _rightWheelInfos = RoadWheels(rightWheels, rightTrackBones);
        // Registers only once both arrays are filled, because GetJobWheelCount adds up their
        // lengths.
        RegisterToSystem();
        _leftUpperInfos = [.. leftUpperWheels.Select(UpperWheel)];
        _rightUpperInfos = [.. rightUpperWheels.Select(UpperWheel)];
        // Needs the road wheels as well as the upper wheels: their height limits the size of the
        // spheres.
        _leftRollers = SolidRollers(_leftUpperInfos);
        _rightRollers = SolidRollers(_rightUpperInfos);

        foreach (SteerableWheel steerable in TrackParam.steerableWheels)
        {
            foreach (string name in steerable.wheels)
            {
                // A name that matches nothing is skipped. A steerable wheel serves as its own
                // bone.
                if (FindBelow(_dynamics.Parent!, name) is { } wheel)
                    _steerWheelInfos.Add(SetupWheel(wheel, wheel, steerable.steerData, isSteered: true));
            }
        }
    }

    private void ResetWheels()
    {
        _steerWheelInfos.Clear();
        _dynamics = null!;
        _leftWheelInfos = _rightWheelInfos = [];
        _leftUpperInfos = _rightUpperInfos = [];
        _leftRollers = _rightRollers = [];
    }

    /// <summary>
    /// Wheel i takes bone i, so a side needs at least as many bones as wheels taken, or this
    /// throws.
    /// </summary>
    private RoadWheelRuntimeInfo[] RoadWheels(Transform[] wheels, Transform[] bones) =>
        [.. wheels.Take(MaxWheelsPerSide).Select((wheel, i) => SetupWheel(wheel, bones[i], RoadWheel, isSteered: false))];

    private RoadWheelRuntimeInfo SetupWheel(Transform wheel, Transform bone, SteerData steerData, bool isSteered)
    {
        // The collider cannot sit on the drawn wheel, which the animation turns.
        SceneObject node = Scene.Create(wheel.Object.Name, transform);
        node.Layer = SceneLayers.Wheel;
        node.Transform.SetPose(wheel.Position, wheel.Rotation);

        // A collider named by the steer data wins over the tank's. If it has no WheelCollider
        // below it, this throws rather than falling back.
        WheelCollider template = (steerData.wheelCollider ?? TrackParam.TankWheelCollider)?.GetBelow<WheelCollider>(inactive: true) ??
            throw new InvalidOperationException("its numbers name no wheel that the others are copies of");
        WheelCollider collider = node.Add<WheelCollider>(copy => Copy(template, copy));
        // Drive and brake torque grow by the same scale, so the force at the rim stays equal: at
        // scale 1.2, 1000 Nm at 0.4 m becomes 1200 Nm at 0.48 m, both 2500 N.
        collider.Radius *= TrackParam.wheelScale;
        // Replaces the template's whole centre. Where jobs place the wheels, they get this offset
        // through StaticParamOf instead.
        if (!isSteered && !B_CalculateWheelOrBonePosition)
            collider.Center = new Vector3(0, vehicleTrackData?.suspensionYOffSet ?? 0, 0);
        if (WheelOverrideManager.GetOverrideInfo(baseInitSystem!.VehicleInfo!.GetLoadGUID()) == WheelOverrideManager.WheelOverrideType.OfficialOverride)
            ApplyOfficialWheel(collider);
        _allWheelColliders.Add(collider);

        // Reads the suspension distance after any override above: with 0.15, a bone at height 0.6
        // rests at 0.45.
        Vector3 rest = bone.Position - Vector3.UnitY * collider.SuspensionDistance;
        return new RoadWheelRuntimeInfo(wheel, bone, collider, steerData)
        {
            // Random angles, so that the wheels do not all show the same bolt on top.
            wheelRotationAngles = wheel.LocalAngles + new Vector3(Rand.Game.Range(0, 360), 0, 0),
            boneDefaultTransform = new VirtualTransform(transform!, transform!.ToLocal(rest))
        };
    }

    /// <summary>
    /// Only the settings listed here reach the wheels; a new one on the template needs a line of
    /// its own.
    /// </summary>
    private static void Copy(WheelCollider template, WheelCollider copy)
    {
        copy.Mass = template.Mass;
        copy.Center = template.Center;
        copy.Radius = template.Radius;
        copy.SuspensionDistance = template.SuspensionDistance;
        copy.SuspensionSpring = template.SuspensionSpring;
        copy.ForwardFriction = template.ForwardFriction;
        copy.SidewaysFriction = template.SidewaysFriction;
        copy.ForceAppPointDistance = template.ForceAppPointDistance;

        // Let the wheels touch other vehicles, since tanks can climb onto each other.
        copy.IncludeLayers = 1 << SceneLayers.VehicleRig;
    }

    /// <summary>Applies the standard suspension and friction to this vehicle's wheel only, since other vehicles share the template.</summary>
    private void ApplyOfficialWheel(WheelCollider collider)
    {
        collider.SuspensionSpring = new JointSpring(TrackParam.Mass * 10, 9300, 0.5f);
        collider.SuspensionDistance = 0.15f;
        collider.ForceAppPointDistance = 0.4f;
        collider.ForwardFriction = new FrictionCurve(1, 1, 1, 1, 1.1f);
        collider.SidewaysFriction = new FrictionCurve(1, 1, 1, 1, 3);
    }

    /// <summary>
    /// Takes the largest half-size, so it does not matter which way the axle points: 0.1, 0.3 and
    /// 0.3 give 0.3.
    /// </summary>
    private static UpperWheelRuntimeInfo UpperWheel(Transform wheel)
    {
        Vector3 extents = wheel.Object.GetBelow<MeshRenderer>()?.Bounds.Extents ?? new Vector3(UnseenRollerRadius);
        return new UpperWheelRuntimeInfo(wheel, MathF.Max(extents.X, MathF.Max(extents.Y, extents.Z)));
    }

    /// <summary>
    /// Rotating spheres on the foremost and the rearmost upper wheel: they help the player's hull over edges on which it would get stuck.
    /// </summary>
    private RigidBody[] SolidRollers(UpperWheelRuntimeInfo[] upperWheels)
    {
        // With a single upper wheel, the foremost and the rearmost would be the same, and it would
        // get two spheres.
        if (!baseInitSystem!.IsLocalPlayer() || upperWheels.Length < 2)
            return [];

        UpperWheelRuntimeInfo[] fromFront = [.. upperWheels.OrderByDescending(wheel => transform!.ToLocal(wheel.wheelTransform.Position).Z)];
        return [SolidRoller(fromFront[0]), SolidRoller(fromFront[^1])];
    }

    private RigidBody SolidRoller(UpperWheelRuntimeInfo wheel)
    {
        const float shareOfHull = 0.0065f, growth = 1.5f, mostGrowth = 0.5f, leastClearance = 0.25f;

        // Keep the sphere off the ground: it stands still at speed, and around a big, low sprocket it would brake the tank to a walk.
        float aboveGround = _leftWheelInfos.Select(road =>
            Vector3.Dot(wheel.wheelTransform.Position - road.wheelTransform.Position, transform!.Up) + road.col.Radius).DefaultIfEmpty(float.MaxValue).Max();
        // The growth limit of 0.5 matters only for wheels with a radius above 1.
        float grown = MathF.Min(wheel.radius * growth, wheel.radius + mostGrowth);
        SceneObject node = Scene.Create("HingeJoint", Hull.Transform);
        node.Layer = SceneLayers.Reinforce;
        node.Transform.SetPose(wheel.wheelTransform.Position, wheel.wheelTransform.Rotation);
        node.Add<SphereCollider>(ball =>
        {
            // Never smaller than the wheel itself. A radius of 0.4 may grow to 0.6; at 0.7 above
            // the ground it gets 0.45, and at 0.5 it stays 0.4.
            ball.Radius = MathF.Min(grown, MathF.Max(aboveGround - leastClearance, wheel.radius));
            ball.Material = StaticResourcesReferences.Instance?.upperHingeJointMaterial;
        });
        RigidBody body = node.Add<RigidBody>(b => b.Mass = Hull.Mass * shareOfHull);
        node.Add<HingeJoint>(hinge => hinge.ConnectedBody = Hull);
        return body;
    }

    /// <summary>
    /// Descends one level of direct children per step of the path, taking the first child with
    /// exactly that name. Once a step fails, the result stays null.
    /// </summary>
    private static Transform? FindBelow(Transform node, string path)
    {
        Transform? at = node;
        foreach (string step in path.Split('/'))
            at = at?.Children.FirstOrDefault(child => child.Object.Name == step);
        return at;
    }
}
