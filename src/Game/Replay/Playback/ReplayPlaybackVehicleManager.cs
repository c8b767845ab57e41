using System.Diagnostics.CodeAnalysis;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>
/// Creates the recorded vehicles and passes them their records. They are real units, but each is controlled by a replay driver
/// instead of a player or bot. Records know them by the id that they had in the battle.
/// </summary>
public sealed partial class ReplayPlaybackVehicleManager
{
    /// <summary>Maximum number of vehicles at a time: a damaged file could contain any number.</summary>
    private const int MaxVehicles = 512;

    private readonly ReplayPlaybackStream _stream;
    private readonly ReplayPlaybackCameraManager _cameraManager;
    private readonly ReplayEventRouter _eventRouter = new();
    private readonly Dictionary<ReplayVehicleKind, Action<ReplayVehicleSpawned>> _spawnHandlers;
    private readonly Dictionary<int, IReplayPawnDriver> _drivers = [];

    /// <summary>The units themselves, including those still being assembled.</summary>
    private readonly Dictionary<int, BaseInitSystem> _spawnedVehicles = [];

    /// <summary>Wrecks whose recording has ended. They disappear after a while, or when the viewer jumps to another time.</summary>
    private readonly List<BaseInitSystem> _wrecks = [];

    /// <summary>Actions of records for units that are not ready yet.</summary>
    private readonly Dictionary<int, List<Action<IReplayPawnDriver>>> _pendingVehicleActions = [];

    /// <summary>Vehicles removed in this frame, so that their fatal hit can still be shown.</summary>
    private readonly Dictionary<int, BaseInitSystem> _justRemovedVehicles = [];
    private double _playbackMs;

    /// <summary>Whether the viewer has been told that other vehicles replace some that are not installed.</summary>
    private bool _hasToldOfStandIns;

    public ReplayPlaybackVehicleManager(ReplayPlaybackStream stream, ReplayPlaybackCameraManager cameraManager)
    {
        (_stream, _cameraManager) = (stream, cameraManager);
        _spawnHandlers = new Dictionary<ReplayVehicleKind, Action<ReplayVehicleSpawned>>
        {
            [ReplayVehicleKind.ReplayVehicleKindTank] = SpawnTank,
            [ReplayVehicleKind.ReplayVehicleKindFlight] = SpawnFlight
        };
        RegisterRoutes();
    }

    /// <summary>Whether a vehicle of this moment is still being assembled.</summary>
    public bool IsLoading => _spawnedVehicles.Values.Any(static vehicle => vehicle.IsBeingAssembled);

    /// <summary>The living units, by their ids in the battle.</summary>
    public IEnumerable<(int EntityId, BaseInitSystem Vehicle)> Vehicles =>
        _drivers.Where(static pair => pair.Value.Vehicle is { IsAlive: true }).Select(static pair => (pair.Key, pair.Value.Vehicle!));

    public bool TryHandlePlayback(ReplayMsgType type, ReplayEnvelope envelope) => _eventRouter.TryHandlePlayback(type, envelope);

    /// <summary>Applies a record during a seek.</summary>
    public bool ApplyStateEvent(ReplayEnvelope envelope)
    {
        _seekPositionMs = envelope.TimeMs;
        return _eventRouter.TryHandleSeek((ReplayMsgType)envelope.MsgType, envelope);
    }

    public bool TryGetVehicle(int entityId, [NotNullWhen(true)] out BaseInitSystem? vehicle)
    {
        vehicle = _drivers.GetValueOrDefault(entityId)?.Vehicle;
        return vehicle.Exists();
    }

    /// <summary>Moves all vehicles to where they were at this time. Called once a frame, after the records.</summary>
    public void Tick(double playbackMs)
    {
        _justRemovedVehicles.Clear();
        _playbackMs = playbackMs;
        foreach (IReplayPawnDriver driver in _drivers.Values)
            driver.Tick(playbackMs);
    }

    public void OnExit()
    {
        foreach (IReplayPawnDriver driver in _drivers.Values)
            driver.Teardown();
        _drivers.Clear();
        _spawnedVehicles.Clear();
        _wrecks.Clear();
        _pendingVehicleActions.Clear();
        _presentationBuffs.Clear();
        _pendingKeyframeState.Clear();
        _justRemovedVehicles.Clear();
    }

    private void RegisterRoutes()
    {
        _eventRouter.RegisterState<ReplayVehicleSpawned>(ReplayMsgType.ReplayMsgTypeVehicleSpawned, SpawnVehicle);
        _eventRouter.Register<ReplayVehicleRemoved>(ReplayMsgType.ReplayMsgTypeVehicleRemoved, RemoveVehicle, ApplyRemovalDuringSeek);
        _eventRouter.Register<ReplayFireEvent>(ReplayMsgType.ReplayMsgTypeFire, shot => RunWhenReady(shot.EntityId, driver => driver.OnFire(shot)), shot =>
        {
            if (shot.WeaponState is { } state)
                RunWhenReady(shot.EntityId, driver => driver.ApplyWeaponState(state));
        });
        _eventRouter.RegisterPlayback<ReplayBulletSpawned>(
            ReplayMsgType.ReplayMsgTypeBulletSpawned, launch => RunWhenReady(launch.EntityId, driver =>
            {
                // The shell may have ended before its unit was ready.
                if (!_stream.HasProjectileEnded(launch.BulletUid, _playbackMs))
                    driver.OnBulletSpawned(launch);
            }));
        _eventRouter.Register<ReplayDamageEvent>(ReplayMsgType.ReplayMsgTypeDamage, hit =>
        {
            RunWhenReady(hit.VictimEntityId, driver => driver.OnDamage(hit));
            RunWhenReady(hit.AttackerEntityId, driver => driver.OnDealtDamage(hit));
        }, hit => RunWhenReady(hit.VictimEntityId, driver => driver.Vehicle!.RestoreHitPoints(hit.HpAfter)));
        _eventRouter.RegisterState<ReplayAmmoSwitched>(
            ReplayMsgType.ReplayMsgTypeAmmoSwitched, change => RunWhenReady<IReplayGroundPawnDriver>(change.EntityId, driver => driver.OnAmmoSwitched(change.BulletIndex)));
        _eventRouter.RegisterState<ReplaySuspensionState>(
            ReplayMsgType.ReplayMsgTypeSuspensionState, change => RunWhenReady<IReplayGroundPawnDriver>(change.EntityId, driver => driver.OnSuspension(change.IsActive)));
        _eventRouter.RegisterState<ReplayTrailerEvent>(ReplayMsgType.ReplayMsgTypeTrailerEvent,
            change => RunWhenReady<IReplayGroundPawnDriver>(change.EntityId, driver => driver.OnTrailer(change.IsAttached, change.TrailerIds)));
        _eventRouter.RegisterState<ReplayPlaneKeyEvent>(
            ReplayMsgType.ReplayMsgTypePlaneKeyEvent, change => RunWhenReady<IReplayFlightPawnDriver>(change.EntityId, driver => driver.OnPlaneKey(change.KeyEvent)));
        _eventRouter.RegisterState<ReplayBuffApplied>(ReplayMsgType.ReplayMsgTypeBuffApplied, buff => RunWhenReady(buff.EntityId, driver => ApplyBuff(driver, buff)));
        _eventRouter.RegisterState<ReplayBuffRemoved>(ReplayMsgType.ReplayMsgTypeBuffRemoved, buff => RunWhenReady(buff.EntityId, driver => RemoveBuff(driver, buff)));
        _eventRouter.Register<ReplayModuleStateChanged>(ReplayMsgType.ReplayMsgTypeModuleStateChanged,
            change => RunWhenReady(change.EntityId, driver => ModuleOf(driver, change)?.ApplyReplayModuleState(change.HpRatio, (InternalModuleState)change.State)),
            change => RunWhenReady(change.EntityId, driver => ModuleOf(driver, change)?.RestoreState(change.HpRatio, (InternalModuleState)change.State)));
        _eventRouter.RegisterPlayback<ReplayDamageReplay>(ReplayMsgType.ReplayMsgTypeDamageReplay, ApplyDamageReplay);
    }

    private void RunWhenReady(int entityId, Action<IReplayPawnDriver> action)
    {
        if (!_drivers.TryGetValue(entityId, out IReplayPawnDriver? driver))
            return;

        // Add to the queue while there is one, so that actions keep their order: a unit has its driver a moment before it is ready.
        if (_pendingVehicleActions.TryGetValue(entityId, out List<Action<IReplayPawnDriver>>? waiting))
            waiting.Add(action);
        else if (driver.Vehicle.Exists())
            action(driver);
    }

    /// <summary>Runs an action for one kind of driver once its unit is ready. Other kinds ignore the action.</summary>
    private void RunWhenReady<T>(int entityId, Action<T> action) where T : class => RunWhenReady(entityId, driver =>
    {
        if (driver is T fitting)
            action(fitting);
    });

    private void RemoveVehicle(ReplayVehicleRemoved gone)
    {
        int entityId = gone.EntityId;
        _cameraManager.Detach(entityId, isDying: gone.IsDestroyed);
        if (_drivers.TryGetValue(entityId, out IReplayPawnDriver? driver))
        {
            BaseInitSystem? vehicle = driver.Vehicle.Exists() ? driver.Vehicle : null;
            if (vehicle is not null)
                _justRemovedVehicles[entityId] = vehicle;
            driver.Teardown();
            if (gone.IsDestroyed && vehicle is not null)
            {
                LeaveWreck(driver, gone, isSeen: true);
                return;
            }

            RemoveUnit(entityId);
        }

        Forget(entityId);
    }

    private void LeaveWreck(IReplayPawnDriver driver, ReplayVehicleRemoved gone, bool isSeen)
    {
        Kill(driver, gone.Death, gone.KeepWreckage, isSeen);
        if (gone.KeepWreckage)
        {
            ForgetState(gone.EntityId);
            return;
        }

        _wrecks.RemoveAll(static earlier => !earlier.Exists());
        _wrecks.Add(driver.Vehicle!);
        Forget(gone.EntityId);
    }

    /// <param name="death">The recorded type of death. Missing in older records, where a wreck stays only if the present setting allows it.</param>
    /// <param name="isSeen">False if the death is in the past of a seek.</param>
    private static void Kill(IReplayPawnDriver driver, int death, bool keepsWreck, bool isSeen)
    {
        BaseInitSystem vehicle = driver.Vehicle!;
        vehicle.IsKeepWreckage = keepsWreck && (death > 0 || CommonDataManager.Instance.GetBaseGraphic().isKeepWreckage.ToBool());
        vehicle.IsSpawnedAsWreck = !isSeen;
        driver.Kill((EDeadActionType)Math.Max(0, death - 1));
    }

    /// <summary>Takes a unit out of the world without a wreck.</summary>
    private void DestroyVehicle(int entityId)
    {
        if (_drivers.TryGetValue(entityId, out IReplayPawnDriver? driver))
        {
            driver.Teardown();
            _cameraManager.Detach(entityId);
            RemoveUnit(entityId);
        }

        Forget(entityId);
    }

    private void RemoveUnit(int entityId)
    {
        if (_spawnedVehicles.GetValueOrDefault(entityId) is { } unit && unit.Exists())
            unit.ManualDestroy();
    }

    private void Forget(int entityId)
    {
        _drivers.Remove(entityId);
        _spawnedVehicles.Remove(entityId);
        ForgetState(entityId);
    }

    private void ForgetState(int entityId)
    {
        _presentationBuffs.Remove(entityId);
        _pendingVehicleActions.Remove(entityId);
        _pendingKeyframeState.Remove(entityId);
    }
}
