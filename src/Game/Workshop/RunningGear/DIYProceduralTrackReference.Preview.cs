/*
 * Builds and removes the workshop's belts, and describes the built tyres for the vehicle's drive.
 * A preview is a pair: a scene object for the belt and an entity created on its transform, both
 * remembered per side. PreviewTracks makes the pair from the links, nodes and track data held by
 * this class, and DestroyPreviewTrack removes it, which ClearTrack does for both sides.
 * GetSteerableWheels reads the tyre pools, so it has to run after the tyres are created.
 */
namespace Vantrel.Core.Data;

/// <summary>Previews for the workshop: belts without a drive, and the centre of gravity. Also provides the tyres to the drive.</summary>
public sealed partial class DIYProceduralTrackReference
{
    private const string SteeredWheelName = "SteerWheelPrototype_";

    private SceneObject? _leftPreviewTrack;
    private SceneObject? _rightPreviewTrack;
    private GameEntity? _leftPreviewEntity;
    private GameEntity? _rightPreviewEntity;
    private VehicleDIYFloatingTextComponent? _centerOfGravityDump;

    public void PreviewTracks(ETrackDirection side, DIYUserCustomizeProceduralTrackProperty record)
    {
        List<SceneObject> links = GetTrackMeshList(side);
        // Without links or a positive distance, no preview appears. An earlier preview of this
        // side must have been destroyed first, as the setters below overwrite its references
        // without destroying it.
        if (links.Count == 0 || _vehicleTrackData is not { TrackDistance: > 0 } track)
            return;

        SceneObject belt = Scene.Create("SplineTrack", VehicleDynamics);
        GameEntity entity = GameWorldRunner.World!.CreateEntity(belt.Transform);
        entity.Add<SplineTrackComponent, SplineTrackComponentConfig>(new()
        {
            Root = belt.Transform,
            Knot = TrackKnot.Default(),
            MeshList = links,
            TrackPoints = [.. GetTrackNodes(side)],
            Distance = track.TrackDistance,
            IsLeft = side == ETrackDirection.Left,
            WheelCount = record.roadWheelNumber.GetValue(),
            TrackScale = track.trackScale
        });
        entity.Activate();
        SetPreviewTrack(side, belt);
        SetPreviewEntity(side, entity);
    }

    public void PreviewCenterOfGravity()
    {
        if (_centerOfGravityDump is not null || CenterOfGravity is null)
            return;

        _centerOfGravityDump = CreateDump("centerOfGravity", CenterOfGravity.Transform);
        _centerOfGravityDump.SetVisibility(true);
    }

    public SceneObject? GetPreviewTrack(ETrackDirection side) => side == ETrackDirection.Left ? _leftPreviewTrack : _rightPreviewTrack;

    public void SetPreviewTrack(ETrackDirection side, SceneObject? node)
    {
        if (side == ETrackDirection.Left)
            _leftPreviewTrack = node;
        else
            _rightPreviewTrack = node;
    }

    public void SetPreviewEntity(ETrackDirection side, GameEntity? entity)
    {
        if (side == ETrackDirection.Left)
            _leftPreviewEntity = entity;
        else
            _rightPreviewEntity = entity;
    }

    public void DestroyPreviewTrack(ETrackDirection side)
    {
        // The entity goes before the belt whose transform it was created with. The belt may
        // already be gone, hence the check below, and clearing both fields makes a repeated call
        // do nothing.
        if ((side == ETrackDirection.Left ? _leftPreviewEntity : _rightPreviewEntity) is { } entity)
            GameWorldRunner.World?.DestroyEntity(entity);
        if (GetPreviewTrack(side) is { IsGone: false } belt)
            belt.Destroy();
        SetPreviewEntity(side, null);
        SetPreviewTrack(side, null);
    }

    /// <summary>The tyres for the drive: only those that the last build has created.</summary>
    /// <param name="trackHullRule">The rule that was built.</param>
    /// <param name="wheelPrefab">Prototype of the tyres' colliders.</param>
    public SteerableWheel[] GetSteerableWheels(DIYUserDefined.Rule trackHullRule, SceneObject wheelPrefab)
    {
        if (DIYDataManager.Instance.GetData(trackHullRule.itemGuid) is not DIYProceduralTrackData ||
            !trackHullRule.GetCustomProperties(out DIYUserCustomizeProceduralTrackProperty? record))
            return [];

        // Removes the colliders of the last call, found by the prefix of their names, so that
        // repeated calls do not pile them up. ToArray finishes the search before Destroy can
        // change the children.
        foreach (Transform old in VehicleDynamics!.Children.Where(static child => child.Object.Name.StartsWith(SteeredWheelName, StringComparison.Ordinal)).ToArray())
            old.Object.Destroy();
        Transform[] left = GetInUse(_wheelTypeWheelObjectPoolMap, EWheelType.LeftTire), right = GetInUse(_wheelTypeWheelObjectPoolMap, EWheelType.RightTire);
        // Pairs the tyres of both sides by position and stops at the shortest list: 4 properties
        // with 3 left and 3 right tyres give 3 results. Tyres must be created in the order of
        // tireProperties, or they would get the settings of another axle.
        return [.. record.tireProperties.Take(Math.Min(left.Length, right.Length)).Select((tire, i) => new SteerableWheel
        {
            wheels = [PathOf(left[i]), PathOf(right[i])],
            steerData = new SteerData
            {
                wheelCollider = ColliderOf(tire, i),
                isMotor = tire.isMotor.isEnabled,
                isSteerable = tire.isSteerable.isEnabled,
                maxSteerAngle = tire.maxSteerAngle.GetValue()
            }
        })];

        string PathOf(Transform tire) => $"{VehicleDynamics!.Object.Name}/{tire.Object.Name}";

        SceneObject ColliderOf(TireProperty tire, int number)
        {
            SceneObject wheel = Scene.Instantiate(wheelPrefab, parent: VehicleDynamics);
            wheel.Name = $"{SteeredWheelName}{number}";
            wheel.Active = false;
            wheel.Get<WheelCollider>()!.Radius = tire.radius.GetValue();
            return wheel;
        }
    }
}
