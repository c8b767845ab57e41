/*
 * Holds what a running gear part offers, such as presets, anchor points and default distances, and
 * combines it with the player's record. CreateOwnProperty copies the defaults into a fresh record,
 * and the distance getters later choose between that record and the part's own value by the
 * property's switch. GetTrackParameter prepares the drive and hangs an inactive prototype wheel
 * below the vehicle's dynamics, replacing the one from an earlier call. The building and placement
 * code relies on the same getters, so wheels, mounts and belts agree on the distances.
 */
namespace Vantrel.Core.Data;

/// <summary>
/// A procedural running gear: the player chooses models, sizes and positions. The part
/// provides the choices, and some default values.
/// </summary>
[StoredName("Vantrel.Core.Data.DIYProceduralTrackData")]
public sealed partial class DIYProceduralTrackData : DIYBaseData, ITrackHullData
{
    /// <summary>
    /// Both the name given to the prototype and the key by which an earlier one is found and
    /// removed.
    /// </summary>
    private const string ColliderName = "WheelColliderPrototype";

    // Transforms of the nodes with the same names in the model.
    public VehicleObjectTransformData EngineSmoke;
    public VehicleObjectTransformData EngineSound;
    public VehicleObjectTransformData BotPoint;
    public VehicleObjectTransformData CenterOfGravity;
    public VehicleObjectTransformData RoadWheelStartPoint;
    public VehicleObjectTransformData SupportWheelStartPoint;
    public VehicleObjectTransformData BackUpperWheelPoint;
    public VehicleObjectTransformData FrontUpperWheelPoint;

    /// <summary>
    /// The lists of choices start empty, so a part that fills in none has no nulls here.
    /// </summary>
    public ProceduralWheelPreset[] RoadWheelPresets = [];

    /// <summary>Initial preset of tyres, which use the models of road wheels.</summary>
    public int tirePresetIndex;
    public ProceduralWheelPreset[] SupportWheelPresets = [];
    public ProceduralWheelPreset[] SprocketWheelPresets = [];
    public ProceduralWheelPreset[] IdlerWheelPresets = [];
    public ProceduralTrackPreset[] TrackPresets = [];
    public ProceduralWheelMountPreset[] RoadMountPresets = [];
    public ProceduralWheelMountPreset[] SupportMountPresets = [];
    public ProceduralWheelMountPreset[] SprocketMountPresets = [];
    public ProceduralWheelMountPreset[] IdlerMountPresets = [];

    /// <summary>
    /// The part's own distances, which apply while the matching property of the record is switched
    /// off.
    /// </summary>
    public float roadWheelInterval = 0.1f;
    public float supportWheelInterval = 0.1f;
    public float roadWheelOffset;
    public float supportWheelOffset;
    public float sprocketWheelOffset;
    public float idlerWheelOffset;
    public float trackSpacing = 1;
    public TankControllerParameter tankControllerParameter = new();

    public static string TrackABExtension => "track";

    /// <summary>
    /// Counts as a hull, as this part carries the drive.
    /// </summary>
    public override DIYDataEnum GetDataType() => DIYDataEnum.Hull;

    public EGroundControlType GetGroundType() => EGroundControlType.TrackController;

    public static string GetLoadBundleName(AssetProp assetProp) => assetProp.assetGUID ?? "";

    protected override DIYUserCustomizeBaseProperty CreateOwnProperty()
    {
        // A new record on each call, so that editing one design does not change another's values.
        var record = new DIYUserCustomizeProceduralTrackProperty(this);
        DIYTrackUtil.SetDefaultProperty(record, tankControllerParameter);
        // SetValue leaves the switches alone. The copied distances are therefore what the player
        // starts from, and they begin to count once the property is switched on.
        record.tirePresetIndex.SetValue(tirePresetIndex);
        record.roadWheelInterval.SetValue(roadWheelInterval);
        record.supportWheelInterval.SetValue(supportWheelInterval);
        record.roadWheelOffset.SetValue(roadWheelOffset);
        record.supportWheelOffset.SetValue(supportWheelOffset);
        record.sprocketWheelOffset.SetValue(sprocketWheelOffset);
        record.idlerWheelOffset.SetValue(idlerWheelOffset);
        record.trackSpacing.SetValue(trackSpacing);
        return record;
    }

    /// <summary>The drive's parameters with the player's values. Also adds the prototype wheel, which the drive copies, to the model.</summary>
    public TankControllerParameter GetTrackParameter(DIYUserDefined.Rule rule, ITrackHullReference trackHullReference)
    {
        TankControllerParameter drive = DIYTrackUtil.GetTrackParameter(rule, tankControllerParameter);
        // May be null, in which case there is nothing to remove and the prototype is created
        // without a parent.
        Transform? dynamics = trackHullReference.GetVehicleDynamics()?.Transform;
        // The matches are copied to an array first, because destroying a child can change the
        // collection being enumerated.
        foreach (Transform old in dynamics?.Children.Where(static child => child.Object.Name == ColliderName).ToArray() ?? [])
            old.Object.Destroy();

        // The part's template is preferred, since it brings its own settings; without one, an
        // empty object takes its place.
        SceneObject wheel = tankControllerParameter.TankWheelCollider is { } template
            ? Scene.Instantiate(template, parent: dynamics)
            : Scene.Create(ColliderName, dynamics);
        // A copy of the template may have another name, and the search above would then miss it on
        // the next call.
        wheel.Name = ColliderName;
        // Inactive, because it is there to be copied and must not act as a wheel itself.
        wheel.Active = false;
        drive.TankWheelCollider = wheel;
        // Covers both the empty object and a template that has no collider.
        WheelCollider collider = wheel.Get<WheelCollider>() ?? wheel.Add<WheelCollider>();
        // Without a record of this type, the collider keeps the settings of the template or its
        // defaults.
        if (rule.GetCustomProperties(out DIYUserCustomizeProceduralTrackProperty? record))
            SetUp(collider, record);
        return drive;
    }

    /// <summary>
    /// Placement code should use these getters instead of the record's fields, which ignore the
    /// switch when read directly.
    /// </summary>
    public float GetTrackSpacing(DIYUserCustomizeProceduralTrackProperty record) => Chosen(record.trackSpacing, trackSpacing);
    public float GetRoadWheelInterval(DIYUserCustomizeProceduralTrackProperty record) => Chosen(record.roadWheelInterval, roadWheelInterval);
    public float GetSupportWheelInterval(DIYUserCustomizeProceduralTrackProperty record) => Chosen(record.supportWheelInterval, supportWheelInterval);
    public float GetRoadWheelOffset(DIYUserCustomizeProceduralTrackProperty record) => Chosen(record.roadWheelOffset, roadWheelOffset);
    public float GetSupportWheelOffset(DIYUserCustomizeProceduralTrackProperty record) => Chosen(record.supportWheelOffset, supportWheelOffset);
    public float GetSprocketWheelOffset(DIYUserCustomizeProceduralTrackProperty record) => Chosen(record.sprocketWheelOffset, sprocketWheelOffset);
    public float GetIdlerWheelOffset(DIYUserCustomizeProceduralTrackProperty record) => Chosen(record.idlerWheelOffset, idlerWheelOffset);

    /// <summary>Unit vector pointing outwards on this side.</summary>
    public static Vector3 GetWheelOffset(ETrackDirection trackDirection) => trackDirection == ETrackDirection.Left ? -Vector3.UnitX : Vector3.UnitX;

    /// <summary>Offset from the centre of the vehicle to the centre of a belt.</summary>
    public Vector3 GetTrackSpaceLocalOffset(ETrackDirection trackDirection, DIYUserCustomizeProceduralTrackProperty record) =>
        GetWheelOffset(trackDirection) * GetTrackSpacing(record);

    /// <summary>
    /// With an own value of 0.1 and a player's value of 0.3, the result is 0.3 if switched on and
    /// 0.1 if off.
    /// </summary>
    private static float Chosen(FloatClampToggleableProperty value, float own) => value.isEnabled ? value.GetValue() : own;

    /// <summary>
    /// Copies the player's suspension and friction values to the prototype, from which the drive's
    /// wheels take them.
    /// </summary>
    private static void SetUp(WheelCollider wheel, DIYUserCustomizeProceduralTrackProperty record)
    {
        // The same radius places the visible road wheels, so both change together.
        wheel.Radius = record.roadWheelRadius.GetValue();
        wheel.Center = record.wheelCenter.GetValue().ToVector3();
        wheel.SuspensionDistance = record.suspensionDistance.GetValue();
        wheel.ForceAppPointDistance = record.forceAppPointDistance.GetValue();
        // The arguments go by position: spring, damper, target position.
        wheel.SuspensionSpring = new JointSpring(record.suspensionSpring.GetValue(), record.suspensionDamper.GetValue(), record.suspensionTargetPosition.GetValue());
        // Also by position: slip and value at the extremum, the same pair at the asymptote, then
        // the stiffness. Swapping a pair would compile, as they are numbers alike.
        wheel.ForwardFriction = new FrictionCurve(
            record.forwardExtremumSlip.GetValue(), record.forwardExtremumValue.GetValue(),
            record.forwardAsymptoteSlip.GetValue(), record.forwardAsymptoteValue.GetValue(), record.forwardStiffness.GetValue());
        wheel.SidewaysFriction = new FrictionCurve(
            record.sidewaysExtremumSlip.GetValue(), record.sidewaysExtremumValue.GetValue(),
            record.sidewaysAsymptoteSlip.GetValue(), record.sidewaysAsymptoteValue.GetValue(), record.sidewaysStiffness.GetValue());
    }
}
