/*
 * Turns a spawn record into a unit on the battlefield. SpawnVehicle picks a handler by the
 * record's kind; the handler finds the starting pose, lets Create choose the vehicle and register
 * the unit, and then starts its assembly. Assembly ends later, when OnVehicleLoaded calls
 * HandleReady, which connects the camera and applies what has waited until then. Drivers, units
 * and waiting actions are kept under the same entity id, and Create adds all three together.
 */
using System.Text;
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.Replay;

// Creates the unit for a recorded vehicle.
public sealed partial class ReplayPlaybackVehicleManager
{
    private void SpawnVehicle(ReplayVehicleSpawned record)
    {
        // A second record for a living vehicle is ignored, since adding its id again would throw.
        // Wrecks count towards the limit: with 3 of them, only MaxVehicles - 3 drivers fit.
        if (_drivers.ContainsKey(record.EntityId) || _drivers.Count + _wrecks.Count >= MaxVehicles)
            return;

        if (_spawnHandlers.TryGetValue(record.Kind, out Action<ReplayVehicleSpawned>? spawn))
            spawn(record);
        else
            GameLog.Error(LogModule.GameMode, $"Unsupported replay vehicle kind: {record.Kind}");
    }

    private void SpawnTank(ReplayVehicleSpawned record)
    {
        var driver = new ReplayTankPawnDriver();
        // The driver needs the stream and the entity id before the unit uses it. The starting pose
        // is the recorded one at the current time, or that of the keyframe if the stream has no
        // sample.
        driver.Configure(_stream, record.EntityId, record.CommanderCrewGuid, record.CommanderSkillIndices);
        (Vector3 position, Quaternion rotation) = _stream.TrySampleTank(record.EntityId, _playbackMs, out ReplayTankPose pose, out _, out _)
            ? (BattleExtension.ToQuelt(pose.Position!), BattleExtension.ToQuelt(pose.Rotation!))
            : KeyframePoseOf(record.EntityId);
        if (Create<VehicleInitSystem>(record, driver, VehicleInfo.Type.Ground, position, rotation) is not { } unit)
            return;

        unit.thinkLogic = driver;
        unit.isForceDispersion = false;
        unit.isForceAdvanceTrack = record.IsPlayer;
        unit.IsKeepWreckage = record.IsKeepWreckage;
        if (CrewManager.Instance.TryGetCrew(record.CommanderCrewGuid, out CrewData? commander))
            unit.commanderCrewData.Set(commander);
        // Comes last: the fields above are set by now, and Create has already added the load
        // listener, so HandleReady is called even if loading ends within this call.
        unit.InitTankSystem();
    }

    private void SpawnFlight(ReplayVehicleSpawned record)
    {
        var driver = new ReplayFlightPawnDriver();
        driver.Configure(_stream, record.EntityId);
        (Vector3 position, Quaternion rotation) = _stream.TrySampleFlight(record.EntityId, _playbackMs, out ReplayFlightPose pose, out _, out _)
            ? (BattleExtension.ToQuelt(pose.Position!), BattleExtension.ToQuelt(pose.Rotation!))
            : KeyframePoseOf(record.EntityId);
        if (Create<FlightInitSystem>(record, driver, VehicleInfo.Type.Aviation, position, rotation) is not { } unit)
            return;

        unit.flightBotLogic = driver;
        unit.trySpawnOnAirPort = record.IsSpawnOnAirport;
        unit.InitFlightSystem();
    }

    /// <summary>Creates a unit. Null if its vehicle is missing, and no installed one of that type can replace it.</summary>
    private T? Create<T>(ReplayVehicleSpawned record, IReplayPawnDriver driver, VehicleInfo.Type type, Vector3 position, Quaternion rotation)
        where T : BaseInitSystem, new()
    {
        // The recorded design comes before any installed vehicle. On null nothing has been
        // registered yet, so the callers can simply return.
        if ((FindBuilt(record, type) ?? FindDefinition(record, type)) is not { } info)
        {
            GameLog.Error(LogModule.GameMode, $"[Replay] No vehicle can stand in for {record.VehicleGuid}");
            return null;
        }

        // Normalizing makes a rotation of length 2, such as (0, 0, 0, 2), the unit rotation (0, 0,
        // 0, 1).
        T unit = CreateVehicleUtility.CreateInitSystem<T>("ReplayVehicle", info, position, Quaternion.Normalize(rotation));
        unit.PlayerName = record.PlayerName;
        unit.InstanceNetType = InstanceNetType.Bot;
        (unit.IsReplayed, unit.IsRecorder) = (true, record.IsPlayer);
        unit.IsGodMode = false;
        unit.OwnerTeam = (TeamManager.Team)record.Team;
        // Equipment that is not installed is skipped, and the vehicle appears without it.
        foreach (string guid in record.EquipmentGuids)
        {
            if (EquipmentBuffManager.Instance.TryGetEquipmentByGuid(guid, out EquipmentBuffData? equipment))
                unit.equipmentBuffDataList.Add(equipment);
        }

        ApplyAppearance(unit, record);
        _drivers.Add(record.EntityId, driver);
        _spawnedVehicles.Add(record.EntityId, unit);
        // The empty list marks the unit as still in assembly; HandleReady removes it.
        _pendingVehicleActions.Add(record.EntityId, []);
        // The listener holds this very unit, so that HandleReady can tell it from a later one with
        // the same id.
        unit.OnVehicleLoaded.AddListener(() => HandleReady(record.EntityId, unit, driver, record.IsPlayer));
        return unit;
    }

    /// <summary>The recorded design of a vehicle built by a player. Null if there is none, or if it cannot be assembled here.</summary>
    private DIYVehicleInfo? FindBuilt(ReplayVehicleSpawned record, VehicleInfo.Type type)
    {
        try
        {
            // The design is checked before anything is built from it. Each null from here sends
            // Create on to FindDefinition.
            if (_stream.GetVehicleDesign(record.DesignNumber) is not { } design || DesignValidator.FindFault(design) is not null)
                return null;

            DIYVehicleInfo built = VehicleInfoManager.CreateDIYVehicleInfoFromDefine(design);
            // The type must match, because the caller has already settled on a tank or an aircraft
            // system.
            return built.type == type && built.HasInstalledAllItems() ? built : null;
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.GameMode, $"[Replay] The design of {record.VehicleGuid} is damaged: {e.Message}");
            return null;
        }
    }

    /// <summary>
    /// Looks for the exact vehicle by guid, then by name. If both fail or the type differs, it
    /// tells the viewer once and settles for a looser match by name, then for the first driveable
    /// vehicle of the type. Null only if there is none.
    /// </summary>
    private VehicleInfo? FindDefinition(ReplayVehicleSpawned record, VehicleInfo.Type type)
    {
        VehicleInfoManager vehicles = VehicleInfoManager.Instance;
        VehicleInfo? info = vehicles.GetVehicleInfoByGuid(record.LoadGuid, checkKey: true) ?? vehicles.GetVehicleInfoByName(record.VehicleGuid, checkKey: true);
        if (info?.type == type)
            return info;

        if (!_hasToldOfStandIns)
            GameDialog.ShowToast(LocalizationManager.Get("ReplayVehiclesMissing"), durationMs: 5000);
        _hasToldOfStandIns = true;
        info = vehicles.GetVehicleInfoByName(record.VehicleGuid, checkKey: false);
        return info?.type == type ? info : vehicles.GetAllDriveableVehicleList(ignoreModule: true).Find(other => other.type == type);
    }

    private static void ApplyAppearance(BaseInitSystem unit, ReplayVehicleSpawned record)
    {
        unit.vehicleCamoData = ReadCamouflage(record);
        // One check covers three numbers: a NaN or an infinity in any of them makes the sum NaN or
        // infinite as well.
        if (record.GunMark is { } mark && float.IsFinite(mark.ForwardOffset + mark.VerticalOffset + mark.Scale))
            unit.vehicleGunMarkData = mark.ToQuelt();
        unit.SkinFolder = VehicleCustomTextureManager.Instance.FindSkinFolder(unit.VehicleName, record.Skin, record.SkinGuid);
        if (record.DecalSlots.Count > 0)
        {
            // The slots are cut to the limit before the bad ones are dropped, so a bad slot among
            // the first is not replaced by a later one.
            unit.vehicleDecalPlacementData = record.DecalSlots.Take(DecalGameMode.SLOT_NUM)
                .Where(static slot => Plausible.IsPosition(slot.LocalPosition) && Plausible.IsPosition(slot.LocalEulerAngles) && Plausible.IsPosition(slot.LocalScale)).ToQuelt();
        }
    }

    /// <summary>
    /// Null, for no recorded camouflage or an unreadable one, does not stop the vehicle from
    /// appearing.
    /// </summary>
    private static VehicleCamoData? ReadCamouflage(ReplayVehicleSpawned record)
    {
        if (record.CamoData is not { Length: > 0 } json)
            return null;

        try
        {
            return RecordJson.Read<VehicleCamoData>(Encoding.UTF8.GetString(json));
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.GameMode, $"[Replay] Bad camo data for entity {record.EntityId}: {e.Message}");
            return null;
        }
    }

    private void HandleReady(int entityId, BaseInitSystem unit, IReplayPawnDriver driver, bool isPlayer)
    {
        // The unit was removed or replaced during its assembly.
        if (_spawnedVehicles.GetValueOrDefault(entityId) != unit)
        {
            // Nothing else under this id may be touched here, as it may already belong to the
            // successor.
            unit.ManualDestroy();
            return;
        }

        unit.AsyncApplyVehicleCamoData(MapData.Season.None);
        // A negative index means that there is no camera target. The recording player's vehicle is
        // selected only as long as no other choice has been made.
        if (_cameraManager.Attach(entityId, unit.CameraFollowTarget, unit) is >= 0 and var index && isPlayer && !_cameraManager.HasChoice)
            _cameraManager.SetTargetIndex(index);

        // The keyframe's state goes first, so that the waiting records below have the last word.
        ApplyPendingKeyframeState(entityId, unit);
        if (!_pendingVehicleActions.Remove(entityId, out List<Action<IReplayPawnDriver>>? waiting))
            return;

        // Runs in the order of waiting. Each action is guarded on its own, so one that throws does
        // not cost the vehicle the rest.
        foreach (Action<IReplayPawnDriver> action in waiting)
            RunGuarded($"a record of {unit.Object.Name}", () => action(driver));
    }

    private static void RunGuarded(string what, Action action)
    {
        try
        {
            action();
        }
        catch (Exception e)
        {
            GameLog.ErrorWithCause(LogModule.GameMode, $"[Replay] Failed to apply {what}: {e.Message}", e);
        }
    }
}
