/*
 * Gives vehicle code the scene nodes of a hull through an interface, so that it need not know
 * which kind of part supplies them. The class keeps the nodes in public fields, and its getters
 * hand out these fields directly. Nodes for legs, water and extra smoke or bot points are not in
 * the interface and need the class itself.
 */
namespace Vantrel.Core.Data;

/// <summary>The nodes that a vehicle takes from its hull or running gear.</summary>
public interface ITrackHullReference
{
    /// <summary>
    /// Single nodes may be null, so callers must check them. The wheel getters return arrays
    /// instead, where empty means that there are no wheels.
    /// </summary>
    SceneObject? GetLeftTrack();
    SceneObject? GetRightTrack();
    /// <summary>
    /// Right comes before left here, the other way round than for the tracks. All wheel arrays have
    /// the same type, so the compiler does not notice if two are swapped.
    /// </summary>
    Transform[] GetRightUpperWheels();
    Transform[] GetLeftUpperWheels();
    Transform[] GetRightWheels();
    Transform[] GetLeftWheels();
    SceneObject? GetEngineSmoke();
    SceneObject? GetEngineSound();
    SceneObject? GetBotPoint();
    SceneObject? GetVehicleDynamics();
    SceneObject? GetCenterOfGravity();
    SceneObject? GetMainBody();
}

/// <summary>
/// References to the nodes of a finished hull. Fields that <see cref="VehicleComponentsReferenceManager"/> has, too, have the same meaning there.
/// </summary>
public sealed class DIYHullReference : DIYBaseReference, ITrackHullReference
{
    public SceneObject? LeftTrack;
    public SceneObject? RightTrack;

    /// <summary>Prototype of a track link, which is inactive.</summary>
    public SceneObject? TrackLink;
    /// <summary>
    /// Starts empty like the other arrays and lists here, so that loops need no null check on a
    /// hull without these nodes.
    /// </summary>
    public Transform[] RightUpperWheels = [];
    public Transform[] LeftUpperWheels = [];
    public Transform[] RightWheels = [];
    public Transform[] LeftWheels = [];
    public SceneObject? EngineSmoke;
    public SceneObject? EngineSound;
    public SceneObject? BotPoint;
    public SceneObject? VehicleDynamics;
    public SceneObject? CenterOfGravity;
    public SceneObject? MainBody;
    /// <summary>
    /// Separate from the single EngineSmoke node: GetEngineSmoke does not return these points.
    /// </summary>
    public Transform[] engineSmokePoints = [];
    public Transform[] botPoints = [];
    public SceneObject? wheelCollider;
    public MechFireBurst[] mechFireBursts = [];
    public List<MechLegEndPoint> mechLegEndPointList = [];
    public MechAnimatorController? mechAnimatorController;
    public List<SceneObject> propellerPoints = [];
    public List<SceneObject> sinkCheckPoints = [];
    public List<SceneObject> drowningCheckPoints = [];
    public List<SceneObject> autoEnterShipControllerPoints = [];
    public List<SceneObject> passiveWaterInteractPoints = [];
    public List<ShipBuoyancyComponent> buoyancyComponentList = [];

    /// <summary>
    /// The getters read the field on each call, so a node assigned later is seen by holders of the
    /// interface. Arrays are returned without copying: replacing an element changes this hull's
    /// reference too.
    /// </summary>
    public SceneObject? GetLeftTrack() => LeftTrack;
    public SceneObject? GetRightTrack() => RightTrack;
    public Transform[] GetRightUpperWheels() => RightUpperWheels;
    public Transform[] GetLeftUpperWheels() => LeftUpperWheels;
    public Transform[] GetRightWheels() => RightWheels;
    public Transform[] GetLeftWheels() => LeftWheels;
    public SceneObject? GetEngineSmoke() => EngineSmoke;
    public SceneObject? GetEngineSound() => EngineSound;
    public SceneObject? GetBotPoint() => BotPoint;
    public SceneObject? GetVehicleDynamics() => VehicleDynamics;
    public SceneObject? GetCenterOfGravity() => CenterOfGravity;
    public SceneObject? GetMainBody() => MainBody;
}
