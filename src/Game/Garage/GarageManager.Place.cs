using Vantrel.Core.FPS;
using Vantrel.RPNCore;

namespace Vantrel.Core;

// Position of the vehicle, and the camera that looks at it.
public sealed partial class GarageManager
{
    /// <summary>In metres.</summary>
    private const float MaxTerrainHeight = 1000;

    private Vector3 _startPosition;
    private Quaternion _startRotation = Quaternion.Identity;

    /// <summary>Parent of the unit once it is ready.</summary>
    private Transform? _basePoint;
    private SceneObject? _cameraGroup;
    private RPNGarageCamera? _garageCamera;

    private static CommonData.GarageMapInfo? ChosenGarage =>
        CommonDataManager.Instance.GetGarageMapInfoList().Find(static garage => garage.isSelected);

    /// <summary>The camera that looks at the vehicle.</summary>
    public Camera? GetBaseCamera() => _garageCamera?.GetCamera();

    /// <summary>Turns the camera by a drag, in pixels.</summary>
    public void HandleCameraInputDelta(float x, float y) => _garageCamera?.HandleDelta(new Vector2(x, y));

    /// <summary>Removes the garage's camera, for an editor that has its own.</summary>
    public void RemoveSceneCamera()
    {
        _cameraGroup?.Destroy();
        (_cameraGroup, _garageCamera) = (null, null);
    }

    /// <summary>Moves vehicle and camera to the positions in the present settings.</summary>
    public void SnapToStartPosition()
    {
        RefreshVehicleStartPoint();
        RefreshVehicleConstraint();
        if (_vehicle?.GetRigidbody() is { } body)
        {
            (Vector3 lift, Quaternion tilt) = (_vehicle as FlightInitSystem)?.ParkedPose ?? (Vector3.Zero, Quaternion.Identity);
            Vector3 start = (_vehicle as VehicleInitSystem)?.AtDraught(_startPosition) ?? _startPosition;
            (Vector3 position, Quaternion rotation) = (start + lift, _startRotation * tilt);
            body.Position = position;
            body.Rotation = rotation;
            body.Velocity = Vector3.Zero;
            body.AngularVelocity = Vector3.Zero;
            body.Transform.SetPose(position, rotation);
        }

        (_vehicle as ArmyInitSystem)?.StandAt(_startPosition, _startRotation);
        RefreshCameraPosition();
    }

    /// <summary>Fills in the positions of the garage's scene where the player has not chosen any.</summary>
    public static void FillInPlaces(CommonData.GarageMapInfo garage)
    {
        Fill(ESpaceType.OnGround, ref garage.groundStartPosition, ref garage.groundStartEulerAngles);
        Fill(ESpaceType.OnWater, ref garage.navalStartPosition, ref garage.navalStartEulerAngles);
        Fill(ESpaceType.InAir, ref garage.airStartPosition, ref garage.airStartEulerAngles);

        static void Fill(ESpaceType spaceType, ref Vector3 position, ref Vector3 angles)
        {
            if (position != Vector3.Zero || angles != Vector3.Zero)
                return;

            (position, Quaternion rotation) = GetScenePoint(spaceType);
            angles = Turn.Angles(rotation);
        }
    }

    private void RefreshVehicleStartPoint()
    {
        ESpaceType spaceType = GetSpawnPointType();
        (_startPosition, _startRotation) = GetStartPoint(spaceType);

        // Lift ships to sea level: on a player-built map, the start point may have been set before the map had a sea.
        if (spaceType == ESpaceType.OnWater)
            _startPosition.Y = MathF.Max(_startPosition.Y, OceanManager.Instance.GetSeaLevel());
    }

    private void RefreshCameraPosition()
    {
        if (_cameraGroup is not null)
            _cameraGroup.Transform.Position = _startPosition;
    }

    private ESpaceType GetSpawnPointType() => _selectedVehicleInfo?.GetPreferSpawnPointType() switch
    {
        ESpawnPointType.InAir or ESpawnPointType.InAirport => ESpaceType.InAir,
        ESpawnPointType.OnWater => ESpaceType.OnWater,
        _ => ESpaceType.OnGround
    };

    /// <summary>The player's own position for this kind of vehicle, or that of the scene.</summary>
    private static (Vector3 Position, Quaternion Rotation) GetStartPoint(ESpaceType spaceType)
    {
        if (ChosenGarage is { isOverridePosition: true } own && MapDataManager.Instance.GetMapDataByGuid(own.mapGuid) is not null)
        {
            return spaceType switch
            {
                ESpaceType.OnWater => (AboveGround(own.navalStartPosition), Turn.Euler(own.navalStartEulerAngles)),
                ESpaceType.InAir => (AboveGround(own.airStartPosition), Turn.Euler(own.airStartEulerAngles)),
                _ => (AboveGround(own.groundStartPosition), Turn.Euler(own.groundStartEulerAngles))
            };
        }

        return GetScenePoint(spaceType);
    }

    /// <summary>
    /// The scene's position for the vehicle. A battlefield has none, and its centre may lie under a hill, so a
    /// team's start point is used there.
    /// </summary>
    private static (Vector3 Position, Quaternion Rotation) GetScenePoint(ESpaceType spaceType)
    {
        if (Scene.Collect<GarageDefaultStartPoint>().Find(point => point.spaceTypes.Contains(spaceType)) is { } own)
            return (own.Transform.Position, own.Transform.Rotation);

        Transform? water = spaceType == ESpaceType.OnWater ? StartOfTeam(ESpawnPointType.OnWater) : null;
        return (water ?? StartOfTeam(ESpawnPointType.OnGround)) is { } start
            ? (AboveGround(start.Position), start.Rotation)
            : (Vector3.Zero, Quaternion.Identity);

        static Transform? StartOfTeam(ESpawnPointType type) =>
            PointManager.Instance.GetTeamAPoints().FirstOrDefault(point => PointManager.Instance.GetSpawnPointTypes(point).Contains(type))?.Transform;
    }

    /// <summary>Raises a position onto the ground, which may have been changed on a player-built map since the position was chosen.</summary>
    private static Vector3 AboveGround(Vector3 position) =>
        MapDataManager.Instance.IsDIYMap && Physics.Raycast(position + Vector3.UnitY * MaxTerrainHeight, -Vector3.UnitY, out RayHit ground, MaxTerrainHeight, 1 << SceneLayers.TerrainLayer)
            ? ground.Point
            : position;

    /// <summary>
    /// In a garage chosen by the player, the vehicle stays where it was placed. With physics it sinks onto the ground, but never slides away.
    /// </summary>
    private void RefreshVehicleConstraint()
    {
        if (_vehicle?.GetRigidbody() is { } body && ChosenGarage is { } garage)
            body.Constraints = garage.isPhysics ? Freeze.PositionX | Freeze.PositionZ : Freeze.Position;
    }

    /// <summary>True while the showcase films the vehicle. Nothing else should be visible then.</summary>
    public static bool IsFilming => IsValid && Instance.inGarage.Get() && Instance._garageCamera is { IsHeroMode: true };

    private void HandleHeroCameraToggled(GarageHeroCameraToggledEvent toggle)
    {
        if (toggle.IsActive)
            _garageCamera?.EnterHeroMode();
        else
            _garageCamera?.ExitHeroMode();
    }
}
