/*
 * Holds the scene objects of a running gear and hands out wheels, mounts and belt nodes, with
 * wheels and mounts sized by the player's settings. Initialize has to finish before the Create
 * methods are called, since it makes the pools they take from. ClearTrack returns the objects, so
 * that the next build can reuse them. Pools are kept per wheel type and thus per side, while
 * settings and presets are shared by both sides: KindOf reduces a right type to its left one for
 * such lookups, and On picks the type for a side. Removal sets a flag that ends a load in
 * progress.
 */
using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.Data;

/// <summary>Types of wheels, for each end of the axles. The numbers of right wheels are odd.</summary>
public enum EWheelType
{
    /// <summary>
    /// KindOf and On convert between the sides by subtracting or adding 1. A new pair therefore
    /// needs an even number for the left wheel, the next odd one for the right, and a higher limit
    /// in IsRightWheelType.
    /// </summary>
    LeftRoadWheel = 0,
    RightRoadWheel = 1,
    LeftSprocketWheel = 2,
    RightSprocketWheel = 3,
    LeftIdlerWheel = 4,
    RightIdlerWheel = 5,
    LeftSupportWheel = 6,
    RightSupportWheel = 7,
    LeftTire = 8,
    RightTire = 9
}

/// <summary>A procedural running gear in the scene. Wheels and mounts are pooled, so that a change of sizes reuses them.</summary>
public sealed partial class DIYProceduralTrackReference : DIYBaseReference, ITrackHullReference
{
    /// <summary>Parent of the generated wheels, mounts and links.</summary>
    public Transform? VehicleDynamics;
    public SceneObject? MainBody;
    public SceneObject? LeftTrack;
    public SceneObject? RightTrack;
    public SceneObject? EngineSmoke;
    public SceneObject? EngineSound;
    public SceneObject? BotPoint;
    public SceneObject? CenterOfGravity;

    // Each marks the bottom of a wheel, not its centre: the first road wheel, the first return roller, and the wheels at the rear and front ends.
    public SceneObject? RoadWheelStartPoint;
    public SceneObject? SupportWheelStartPoint;
    public SceneObject? BackUpperWheelPoint;
    public SceneObject? FrontUpperWheelPoint;

    /// <summary>
    /// Filled by LoadWheel, with one pool per type. A type whose preset is missing has no entry:
    /// creating such a wheel throws KeyNotFoundException, while GetInUse treats the type as empty.
    /// </summary>
    private readonly Dictionary<EWheelType, ObjectPoolComponent> _wheelTypeWheelObjectPoolMap = [];
    /// <summary>
    /// Filled by LoadMount. Tyres have no entries, since no mount preset is found for them.
    /// </summary>
    private readonly Dictionary<EWheelType, ObjectPoolComponent> _wheelTypeMountObjectPoolMap = [];
    /// <summary>
    /// GetTrackNodes(side) hands out this list itself, not a copy, so a caller can fill it.
    /// ClearTrack returns the node objects to their pool but leaves the list as it is.
    /// </summary>
    private readonly List<Transform> _leftTrackNodes = [];
    private readonly List<Transform> _rightTrackNodes = [];
    /// <summary>
    /// Inactive holders with one link model each, filled by LoadTracks. They belong to the loaded
    /// selection, so ClearTrack leaves them in place between builds.
    /// </summary>
    private readonly List<SceneObject> _leftTrackMeshes = [];
    private readonly List<SceneObject> _rightTrackMeshes = [];
    private ObjectPoolComponent? _trackNodePool;
    /// <summary>
    /// Made at the first load of models and kept when the selection changes.
    /// </summary>
    private VehicleTrackData? _vehicleTrackData;

    /// <summary>
    /// The pool of nodes is left out, so ClearTrack clears it separately and
    /// CollectCreatedRenderers does not search it.
    /// </summary>
    private IEnumerable<ObjectPoolComponent> Pools => [.. _wheelTypeWheelObjectPoolMap.Values, .. _wheelTypeMountObjectPoolMap.Values];

    /// <summary>
    /// RightIdlerWheel is 5 and odd, so the result is true; LeftIdlerWheel is 4 and gives false.
    /// The upper limit keeps odd numbers beyond the enum, such as 11, from counting as right
    /// wheels.
    /// </summary>
    public static bool IsRightWheelType(EWheelType wheelType) => wheelType <= EWheelType.RightTire && (int)wheelType % 2 == 1;

    /// <summary>
    /// Looks up the kind of the wheel, so both sides share one setting. Tyres give 0 here, because
    /// their sizes are in a TireProperty, which CreateTire reads.
    /// </summary>
    public float GetWheelRadius(DIYUserCustomizeProceduralTrackProperty record, EWheelType wheelType) => KindOf(wheelType) switch
    {
        EWheelType.LeftRoadWheel => record.roadWheelRadius.GetValue(),
        EWheelType.LeftSprocketWheel => record.sprocketWheelRadius.GetValue(),
        EWheelType.LeftIdlerWheel => record.idlerWheelRadius.GetValue(),
        EWheelType.LeftSupportWheel => record.supportWheelRadius.GetValue(),
        _ => 0
    };

    public float GetWheelWidth(DIYUserCustomizeProceduralTrackProperty record, EWheelType wheelType) => KindOf(wheelType) switch
    {
        EWheelType.LeftRoadWheel => record.roadWheelWidth.GetValue(),
        EWheelType.LeftSprocketWheel => record.sprocketWheelWidth.GetValue(),
        EWheelType.LeftIdlerWheel => record.idlerWheelWidth.GetValue(),
        EWheelType.LeftSupportWheel => record.supportWheelWidth.GetValue(),
        _ => 0
    };

    /// <summary>
    /// A sprocket wheel has no setting for this: it counts as 1 per axle, with a spacing of 0 from
    /// GetWheelSpacingOnAxle.
    /// </summary>
    public int GetWheelPerAxle(DIYUserCustomizeProceduralTrackProperty record, EWheelType wheelType) => KindOf(wheelType) switch
    {
        EWheelType.LeftRoadWheel => record.roadWheelPerAxle.GetValue(),
        EWheelType.LeftIdlerWheel => record.idlerWheelPerAxle.GetValue(),
        EWheelType.LeftSupportWheel => record.supportWheelPerAxle.GetValue(),
        _ => 1
    };

    public float GetWheelSpacingOnAxle(DIYUserCustomizeProceduralTrackProperty record, EWheelType wheelType) => KindOf(wheelType) switch
    {
        EWheelType.LeftRoadWheel => record.roadWheelSpacingOnAxle.GetValue(),
        EWheelType.LeftIdlerWheel => record.idlerWheelSpacingOnAxle.GetValue(),
        EWheelType.LeftSupportWheel => record.supportWheelSpacingOnAxle.GetValue(),
        _ => 0
    };

    public float GetWheelOffset(DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackData trackData, EWheelType wheelType) => KindOf(wheelType) switch
    {
        EWheelType.LeftRoadWheel => trackData.GetRoadWheelOffset(record),
        EWheelType.LeftSprocketWheel => trackData.GetSprocketWheelOffset(record),
        EWheelType.LeftIdlerWheel => trackData.GetIdlerWheelOffset(record),
        EWheelType.LeftSupportWheel => trackData.GetSupportWheelOffset(record),
        _ => 0
    };

    /// <summary>
    /// Mounts of road wheels have no scale in the record, and 1 keeps the size of their model.
    /// </summary>
    public float GetMountSize(DIYUserCustomizeProceduralTrackProperty record, EWheelType wheelType) => KindOf(wheelType) switch
    {
        EWheelType.LeftSprocketWheel => record.sprocketWheelMountScale.GetValue(),
        EWheelType.LeftIdlerWheel => record.idlerWheelMountScale.GetValue(),
        EWheelType.LeftSupportWheel => record.supportWheelMountScale.GetValue(),
        _ => 1
    };

    /// <summary>
    /// Unlike the sizes, the preset of the tyres is selected in the record itself, so they have a
    /// case here. The index is returned unchecked; TryGetWheelPreset clamps it.
    /// </summary>
    public int GetWheelIndex(DIYUserCustomizeProceduralTrackProperty record, EWheelType wheelType) => KindOf(wheelType) switch
    {
        EWheelType.LeftRoadWheel => record.roadWheelPresetIndex.GetValue(),
        EWheelType.LeftSprocketWheel => record.sprocketWheelPresetIndex.GetValue(),
        EWheelType.LeftIdlerWheel => record.idlerWheelPresetIndex.GetValue(),
        EWheelType.LeftSupportWheel => record.supportWheelPresetIndex.GetValue(),
        EWheelType.LeftTire => record.tirePresetIndex.GetValue(),
        _ => 0
    };

    public int GetMountIndex(DIYUserCustomizeProceduralTrackProperty record, EWheelType wheelType) => KindOf(wheelType) switch
    {
        EWheelType.LeftRoadWheel => record.roadWheelMountPresetIndex.GetValue(),
        EWheelType.LeftSprocketWheel => record.sprocketWheelMountPresetIndex.GetValue(),
        EWheelType.LeftIdlerWheel => record.idlerWheelMountPresetIndex.GetValue(),
        EWheelType.LeftSupportWheel => record.supportWheelMountPresetIndex.GetValue(),
        _ => 0
    };

    public bool TryGetWheelPreset(DIYProceduralTrackData trackData, EWheelType wheelType, int index, [NotNullWhen(true)] out ProceduralWheelPreset? preset)
    {
        // Tyres share the presets of the road wheels but are selected by their own index. With 3
        // presets, an index of 7 gives the last and -1 the first. The result is null for an empty
        // array or an unknown type.
        preset = KindOf(wheelType) switch
        {
            EWheelType.LeftRoadWheel or EWheelType.LeftTire => Nearest(trackData.RoadWheelPresets, index),
            EWheelType.LeftSprocketWheel => Nearest(trackData.SprocketWheelPresets, index),
            EWheelType.LeftIdlerWheel => Nearest(trackData.IdlerWheelPresets, index),
            EWheelType.LeftSupportWheel => Nearest(trackData.SupportWheelPresets, index),
            _ => null
        };
        return preset is not null;
    }

    /// <summary>Finds the preset for the mount of a wheel. Tyres have no mounts.</summary>
    public bool TryGetWheelMountPreset(DIYProceduralTrackData trackData, EWheelType wheelType, int index, [NotNullWhen(true)] out ProceduralWheelMountPreset? preset)
    {
        preset = KindOf(wheelType) switch
        {
            EWheelType.LeftRoadWheel => Nearest(trackData.RoadMountPresets, index),
            EWheelType.LeftSprocketWheel => Nearest(trackData.SprocketMountPresets, index),
            EWheelType.LeftIdlerWheel => Nearest(trackData.IdlerMountPresets, index),
            EWheelType.LeftSupportWheel => Nearest(trackData.SupportMountPresets, index),
            _ => null
        };
        return preset is not null;
    }

    /// <summary>The selected preset of the tracks; null if the part has no tracks.</summary>
    public ProceduralTrackPreset? GetTrackPreset(DIYProceduralTrackData trackData, DIYUserCustomizeProceduralTrackProperty record) =>
        Nearest(trackData.TrackPresets, record.trackPresetIndex.GetValue());

    public SceneObject CreateRoadWheel(ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackData trackData) =>
        CreateWheel(EWheelType.LeftRoadWheel, side, record, trackData);

    public SceneObject CreateSprocketWheel(ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackData trackData) =>
        CreateWheel(EWheelType.LeftSprocketWheel, side, record, trackData);

    public SceneObject CreateIdlerWheel(ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackData trackData) =>
        CreateWheel(EWheelType.LeftIdlerWheel, side, record, trackData);

    public SceneObject CreateSupportWheel(ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackData trackData) =>
        CreateWheel(EWheelType.LeftSupportWheel, side, record, trackData);

    public SceneObject CreateTire(ETrackDirection side, TireProperty tire)
    {
        SceneObject wheel = _wheelTypeWheelObjectPoolMap[On(side, EWheelType.LeftTire)].Get();
        wheel.Get<DIYProceduralWheelComponent>()!.InitialParameters(
            tire.perAxle.GetValue(), tire.spacingOnAxle.GetValue(), tire.width.GetValue(), tire.radius.GetValue(), offset: 0);
        // Mirrors the tyre as SetWheelSize does for the other wheels. The right side needs no
        // reset to 1, since its objects come from a pool that left tyres do not use.
        if (side == ETrackDirection.Left)
            wheel.Transform.LocalScale = new Vector3(-1, 1, 1);
        return wheel;
    }

    public SceneObject CreateRoadWheelMount(ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record, bool isBack) =>
        CreateMount(EWheelType.LeftRoadWheel, side, record, isBack);

    public SceneObject CreateSprocketWheelMount(ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record, bool isBack) =>
        CreateMount(EWheelType.LeftSprocketWheel, side, record, isBack);

    public SceneObject CreateIdlerWheelMount(ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record, bool isBack) =>
        CreateMount(EWheelType.LeftIdlerWheel, side, record, isBack);

    /// <summary>
    /// Callers cannot choose a direction here, so Z is not mirrored.
    /// </summary>
    public SceneObject CreateSupportWheelMount(ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record) =>
        CreateMount(EWheelType.LeftSupportWheel, side, record, isBack: false);

    /// <summary>Sets the sizes of a wheel. Left wheels are mirrored, so that all offsets point outwards.</summary>
    public void SetWheelSize(SceneObject wheelRoot, DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackData trackData, EWheelType wheelType)
    {
        wheelRoot.Get<DIYProceduralWheelComponent>()!.InitialParameters(
            GetWheelPerAxle(record, wheelType), GetWheelSpacingOnAxle(record, wheelType), GetWheelWidth(record, wheelType),
            GetWheelRadius(record, wheelType), GetWheelOffset(record, trackData, wheelType));
        // Wheels of an axle are placed along positive X. With an offset of 0.2, a width of 0.4 and
        // a spacing of 0.1, two wheels stand at 0.2 and 0.7; the scale of -1 turns this into -0.2
        // and -0.7 on the left.
        if (!IsRightWheelType(wheelType))
            wheelRoot.Transform.LocalScale = new Vector3(-1, 1, 1);
    }

    public void SetMountSize(SceneObject mountRoot, DIYUserCustomizeProceduralTrackProperty record, EWheelType wheelType, bool isBack)
    {
        float size = GetMountSize(record, wheelType);
        // X is mirrored for the left side and Z for a mount at the back. A left idler mount of
        // size 1.5 at the back gets (-1.5, 1.5, -1.5).
        mountRoot.Transform.LocalScale = new Vector3(IsRightWheelType(wheelType) ? size : -size, size, isBack ? -size : size);
    }

    /// <summary>Creates a node of a belt.</summary>
    public Transform CreateTrackNode(Vector3 localPosition)
    {
        // LoadModels makes this pool after the wheels and mounts, so a call before the first load
        // fails on null.
        Transform node = _trackNodePool!.Get().Transform;
        node.LocalPosition = localPosition;
        return node;
    }

    public List<Transform> GetTrackNodes(ETrackDirection side) => side == ETrackDirection.Left ? _leftTrackNodes : _rightTrackNodes;

    public List<SceneObject> GetTrackMeshList(ETrackDirection side) => side == ETrackDirection.Left ? _leftTrackMeshes : _rightTrackMeshes;

    /// <summary>The nodes of both belts, in the order of their run.</summary>
    public List<TrackNode> GetTrackNodes() =>
        [.. _leftTrackNodes.Zip(_rightTrackNodes, static (left, right) => new TrackNode { leftNode = left.LocalPosition, rightNode = right.LocalPosition })];

    public Transform[] GetLeftWheels() => GetInUse(_wheelTypeWheelObjectPoolMap, EWheelType.LeftRoadWheel);
    public Transform[] GetRightWheels() => GetInUse(_wheelTypeWheelObjectPoolMap, EWheelType.RightRoadWheel);
    public Transform[] GetMountWheels(EWheelType wheelType) => GetInUse(_wheelTypeMountObjectPoolMap, wheelType);

    /// <summary>
    /// Grouped as sprocket, idler and support wheels, not sorted by their position along the hull.
    /// </summary>
    public Transform[] GetLeftUpperWheels() =>
        GetInUse(_wheelTypeWheelObjectPoolMap, EWheelType.LeftSprocketWheel, EWheelType.LeftIdlerWheel, EWheelType.LeftSupportWheel);

    public Transform[] GetRightUpperWheels() =>
        GetInUse(_wheelTypeWheelObjectPoolMap, EWheelType.RightSprocketWheel, EWheelType.RightIdlerWheel, EWheelType.RightSupportWheel);

    public SceneObject? GetLeftTrack() => LeftTrack;
    public SceneObject? GetRightTrack() => RightTrack;
    public SceneObject? GetEngineSmoke() => EngineSmoke;
    public SceneObject? GetEngineSound() => EngineSound;
    public SceneObject? GetBotPoint() => BotPoint;
    public SceneObject? GetVehicleDynamics() => VehicleDynamics?.Object;
    public SceneObject? GetCenterOfGravity() => CenterOfGravity;
    public SceneObject? GetMainBody() => MainBody;

    /// <summary>Path of the belts for the drive; null until the first build.</summary>
    public VehicleTrackData? GetVehicleTrackData() => _vehicleTrackData;

    /// <summary>Returns all wheels, mounts and nodes to their pools.</summary>
    public void ClearTrack()
    {
        // Previews go first, because their entities hold nodes that are about to return to the
        // pool.
        DestroyPreviewTrack(ETrackDirection.Left);
        DestroyPreviewTrack(ETrackDirection.Right);
        foreach (ObjectPoolComponent pool in Pools)
            pool.Clear();
        _trackNodePool?.Clear();
    }

    /// <summary>Collects the renderers of all wheels and mounts.</summary>
    public void CollectCreatedRenderers(List<MeshRenderer> output)
    {
        foreach (SceneObject made in Pools.SelectMany(static pool => pool.objectList))
            made.Collect(output);
    }

    protected override void OnRemoved()
    {
        base.OnRemoved();
        // A load that is waiting at an await sees this when it resumes, and ends. The flag is not
        // reset, so later calls of Initialize return without loading.
        _isDestroyed = true;
        ClearTrack();
    }

    /// <summary>Converts the type of a right wheel to that of the left wheel opposite. Other values stay as they are.</summary>
    private static EWheelType KindOf(EWheelType wheelType) => IsRightWheelType(wheelType) ? wheelType - 1 : wheelType;

    /// <summary>
    /// Expects a left type: LeftIdlerWheel is 4, and the right side gives 5, RightIdlerWheel. A
    /// right type would be turned into the left wheel of the next kind.
    /// </summary>
    private static EWheelType On(ETrackDirection side, EWheelType left) => side == ETrackDirection.Left ? left : left + 1;

    /// <summary>Clamps the index, since the design may come from a version of the package with more presets.</summary>
    private static T? Nearest<T>(T[] presets, int index) where T : class =>
        presets.Length == 0 ? null : presets[Math.Clamp(index, 0, presets.Length - 1)];

    /// <summary>
    /// Copies the objects in use into a new array, in the order of the given types. Callers can
    /// thus keep the array or destroy objects while going through it, but it does not show wheels
    /// that are created later.
    /// </summary>
    private static Transform[] GetInUse(Dictionary<EWheelType, ObjectPoolComponent> pools, params ReadOnlySpan<EWheelType> kinds)
    {
        var taken = new List<Transform>();
        foreach (EWheelType kind in kinds)
            taken.AddRange(pools.GetValueOrDefault(kind)?.objectList.Select(static made => made.Transform) ?? []);
        return [.. taken];
    }

    private SceneObject CreateWheel(EWheelType kind, ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record, DIYProceduralTrackData trackData)
    {
        EWheelType type = On(side, kind);
        SceneObject wheel = _wheelTypeWheelObjectPoolMap[type].Get();
        // Sizes are set at every creation, because an object from the pool may have been used with
        // other values before.
        SetWheelSize(wheel, record, trackData, type);
        return wheel;
    }

    private SceneObject CreateMount(EWheelType kind, ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record, bool isBack)
    {
        EWheelType type = On(side, kind);
        SceneObject mount = _wheelTypeMountObjectPoolMap[type].Get();
        SetMountSize(mount, record, type, isBack);
        return mount;
    }
}
