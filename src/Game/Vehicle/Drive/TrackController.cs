using Vantrel.Core.Interface;

namespace Vantrel.Core;

public struct TrackControllerConfig
{
    public VehicleInitSystem? initSystem;
}

/// <summary>
/// The drive of tracked vehicles, and of wheeled ones built the same way. Converts throttle
/// and steering to torques on the wheel colliders, and animates wheels and tracks.
/// </summary>
public sealed partial class TrackController : GroundVehicleController<TrackControllerConfig>, IUpdatable, IFixedUpdatable, IExteriorVisibilityConsumer, IPawnControlledComponent
{
    private readonly List<WheelCollider> _allWheelColliders = [];
    private bool _isInitialized;

    // Set on assembly: the parts of the model, each side from front to rear. Workshop designs
    // list the upper wheels by kind instead: sprocket, idler, return rollers.
    public Transform[] leftWheels { get; set; } = [];
    public Transform[] rightWheels { get; set; } = [];
    public Transform[] leftUpperWheels { get; set; } = [];
    public Transform[] rightUpperWheels { get; set; } = [];

    /// <summary>The nodes of the track, those of the road wheels first; for tracks of one piece, the wheels themselves.</summary>
    public Transform[] leftTrackBones { get; set; } = [];
    public Transform[] rightTrackBones { get; set; } = [];
    public TrackPairRuntimeInfo[] leftTrackPairs { get; set; } = [];
    public TrackPairRuntimeInfo[] rightTrackPairs { get; set; } = [];

    /// <summary>Tracks of one piece, with a scrolling texture.</summary>
    public MeshRenderer? leftTrack { get; set; }
    public MeshRenderer? rightTrack { get; set; }

    /// <summary>Whether the vehicle has tracks with links. A job system then places the road wheels and their nodes.</summary>
    public bool B_CalculateWheelOrBonePosition { get; set; }

    /// <summary>This vehicle's copy of the additional action in its engine record, if any.</summary>
    public EngineAction? engineAction { get; private set; }

    /// <summary>Whether the running gear is visible. False while the vehicle's exterior is hidden.</summary>
    public PropValue<bool> isVisible { get; } = new(true);

    public override int UpdateOrder => ComponentOrder.Physics;
    public IReadOnlyList<WheelCollider> allWheelColliders => _allWheelColliders;
    public TankControllerParameter TrackParam => baseInitSystem!.CurEngineParam;
    public VehicleTrackData? vehicleTrackData => TrackParam.TrackData;

    private RigidBody Hull => vehicleState!.rigid!;

    protected override void OnInit()
    {
        base.OnInit();
        SetInitSystem(Config.initSystem);
    }

    public override void OnActivate()
    {
        base.OnActivate();
        VehicleComponentsReferenceManager parts = baseInitSystem!.referenceManager!;
        Listen(sceneObject!.Get<CollisionProxy>()?.onCollisionStay, HandleCollisionStay);

        if (parts.CenterOfGravity is { } center)
            Hull.CenterOfMass = Hull.Transform.ToLocal(center.Transform.Position);
        _dynamics = parts.VehicleDynamics?.Transform ?? transform!;
        SetWheels();
        engineAction = TrackParam.engineAction?.Copy();
        engineAction?.OnIntialized(this);
        AddGearbox();
        _isInitialized = true;
    }

    /// <summary>Nothing to do: the drive reads its input in every step.</summary>
    public override void Initialize() { }

    /// <inheritdoc cref="Initialize"/>
    public override void Stop() { }

    /// <summary>
    /// Ends the sag of the tracks. In battle, it is updated only while the local player drives, and would stay after the player has left.
    /// </summary>
    public void OnControllerChanging()
    {
        foreach (RoadWheelRuntimeInfo wheel in _leftWheelInfos.Concat(_rightWheelInfos))
            wheel.sagWeight = 0;
    }

    public void OnControllerChanged() { }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        UnregisterFromSystem();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        engineAction = null;
        _isInitialized = false;
        _allWheelColliders.Clear();
        leftWheels = rightWheels = leftUpperWheels = rightUpperWheels = leftTrackBones = rightTrackBones = [];
        leftTrackPairs = rightTrackPairs = [];
        leftTrack = rightTrack = null;
        B_CalculateWheelOrBonePosition = false;
        isVisible.Reset();
        ResetWheels();
        ResetPhysics();
        ResetVisuals();
    }

    private void AddGearbox()
    {
        if (TrackParam.gearParameter is not { enableGear: true } gearbox)
            return;

        Entity.Add<GearController, GearControllerConfig>(
            new()
            {
                Vehicle = this,
                AllWheelColliders = _allWheelColliders,
                GearParam = gearbox,
                WheelScale = TrackParam.wheelScale,
                IsWheelVehicle = TrackParam.isWheelVehicle
            });
    }
}
