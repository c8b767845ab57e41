/*
 * Restores the vehicles when a replay jumps, and shows or ends their buffs in both seeking and
 * normal playback. RebuildFromKeyframe has to run first, because it sets the target time and the
 * keyframe's distance from it, which the later steps calculate with. Each recorded vehicle is then
 * either updated in place or spawned anew, with its state parked in _pendingKeyframeState until
 * ApplyPendingKeyframeState collects it. The records between keyframe and target follow through
 * ApplyStateEvent, which moves _seekPositionMs along. What they do to a unit that is still being
 * assembled waits in _pendingVehicleActions.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

// State that a seek restores: the vehicles of a keyframe with their buffs and modules.
public sealed partial class ReplayPlaybackVehicleManager
{
    /// <summary>Remaining time of buffs that should have ended by now. Their records will end them.</summary>
    private const float MinBuffTime = 0.1f;

    /// <summary>The visible buffs, by unit, then by the buff's id in the recording.</summary>
    private readonly Dictionary<int, Dictionary<int, ReplayPresentationBuff>> _presentationBuffs = [];

    /// <summary>Keyframe states for units that are being assembled.</summary>
    private readonly Dictionary<int, ReplayKeyframeVehicle> _pendingKeyframeState = [];

    /// <summary>Time from the keyframe to the target of the seek.</summary>
    private uint _keyframeDeltaMs;

    /// <summary>Time of the record that the seek has reached.</summary>
    private uint _seekPositionMs;

    /// <summary>Brings the vehicles into the state of a keyframe. Without a keyframe, removes all vehicles.</summary>
    public void RebuildFromKeyframe(ReplayKeyframe? keyframe, uint keyframeMs, uint targetMs)
    {
        _pendingKeyframeState.Clear();
        _justRemovedVehicles.Clear();
        // Empties the queues but keeps their keys: a key marks a unit as still being assembled,
        // both for Rebuild and for RunWhenReady. Without it, new actions would not be queued.
        foreach (List<Action<IReplayPawnDriver>> waiting in _pendingVehicleActions.Values)
            waiting.Clear();
        // Set to the target before any record is applied, so that ApplyBuff and
        // ApplyRemovalDuringSeek measure from the end of the seek and not from the time of the
        // record.
        _playbackMs = targetMs;
        // The difference is unsigned, so the keyframe must not be later than the target.
        _keyframeDeltaMs = targetMs - keyframeMs;

        HashSet<int> known = [.. keyframe?.Vehicles.Select(static vehicle => vehicle.EntityId) ?? []];
        // Copied to an array because DestroyVehicle removes entries from _drivers.
        foreach (int entityId in _drivers.Keys.Where(id => !known.Contains(id)).ToArray())
            DestroyVehicle(entityId);

        // These wrecks have already been forgotten and have no driver, so the loop above does not
        // reach them.
        foreach (BaseInitSystem wreck in _wrecks.Where(static wreck => wreck.Exists()))
            wreck.ManualDestroy();
        _wrecks.Clear();

        foreach (ReplayKeyframeVehicle state in keyframe?.Vehicles ?? [])
            RunGuarded($"a keyframe's vehicle {state.EntityId}", () => Rebuild(state));
    }

    private void Rebuild(ReplayKeyframeVehicle state)
    {
        int entityId = state.EntityId;

        // A unit that is still being assembled can be used like a new one.
        bool isOnItsWay = _pendingVehicleActions.ContainsKey(entityId) && _spawnedVehicles[entityId].Exists();
        if (isOnItsWay)
        {
            _pendingKeyframeState[entityId] = state;
        }
        else if (TryGetVehicle(entityId, out BaseInitSystem? vehicle) && vehicle.IsDestroyed == state.IsDestroyed)
        {
            // A unit is reused only if it is as alive or as destroyed as in the keyframe.
            // Otherwise a new one takes its place.
            ApplyKeyframeState(vehicle, state);
        }
        else if (state.Spawn is { } record)
        {
            /// <summary>
            /// The order matters: DestroyVehicle also drops the pending state of this id, so the
            /// new state is stored after it, and before the spawn that will need it.
            /// </summary>
            DestroyVehicle(entityId);
            _pendingKeyframeState[entityId] = state;
            SpawnVehicle(record);
        }
    }

    /// <summary>Removes a vehicle during a seek: its death is not shown, but a remaining wreck has to be in its place.</summary>
    private void ApplyRemovalDuringSeek(ReplayVehicleRemoved gone)
    {
        int entityId = gone.EntityId;
        int seconds = _drivers.GetValueOrDefault(entityId) is IReplayFlightPawnDriver ? BattleFlightPawn.WreckSeconds : BattleVehiclePawn.WreckSeconds;
        // A wreck is still there if it is kept for good or if its time has not run out at the
        // target. If WreckSeconds were 10, a death at 5000 ms would leave a wreck at 12000 ms,
        // since 7000 is less than 10000.
        bool isStillThere = gone.KeepWreckage || _playbackMs - _seekPositionMs < seconds * 1000;
        if (!gone.IsDestroyed || !isStillThere)
        {
            DestroyVehicle(entityId);
            return;
        }

        // Copied now because the action below may wait in the queue while _seekPositionMs moves on
        // to later records.
        uint diedMs = _seekPositionMs;
        _cameraManager.Detach(entityId);
        RunWhenReady(entityId, driver =>
        {
            driver.Teardown();
            if (driver.PlaceWreck(diedMs, _playbackMs))
            {
                // LeaveWreck does its own forgetting. For a wreck that is kept, the driver and
                // unit must stay registered, so the full Forget below must not run.
                LeaveWreck(driver, gone, isSeen: false);
                return;
            }

            // Has to precede Forget, which drops the entry through which the unit is found.
            RemoveUnit(entityId);
            Forget(entityId);
        });
    }

    /// <summary>
    /// Only reads the state, which stays pending for ApplyPendingKeyframeState. Without a state or
    /// a plausible pose, the result is the origin without rotation.
    /// </summary>
    private (Vector3, Quaternion) KeyframePoseOf(int entityId) =>
        _pendingKeyframeState.GetValueOrDefault(entityId) is { } state && Plausible.IsPose(state.Position, state.Rotation)
            ? (BattleExtension.ToQuelt(state.Position!), BattleExtension.ToQuelt(state.Rotation!))
            : (Vector3.Zero, Quaternion.Identity);

    private void ApplyPendingKeyframeState(int entityId, BaseInitSystem vehicle)
    {
        // Taking the state out ensures that it is applied only once.
        if (!_pendingKeyframeState.Remove(entityId, out ReplayKeyframeVehicle? state))
            return;

        // Moves the unit first, as applying the state can end with its death.
        _drivers.GetValueOrDefault(entityId)?.Teleport(state);
        ApplyKeyframeState(vehicle, state);
    }

    private void ApplyKeyframeState(BaseInitSystem vehicle, ReplayKeyframeVehicle state)
    {
        vehicle.RestoreHitPoints(state.CurrentHitPoint);
        if (!_drivers.TryGetValue(state.EntityId, out IReplayPawnDriver? driver))
            return;

        ReconcileBuffs(driver, state);
        RestoreModules(vehicle, state.Modules);
        if (driver is IReplayGroundPawnDriver ground)
        {
            ground.OnAmmoSwitched(state.CurrentBulletIndex);
            ground.OnSuspension(state.SuspensionActive);
            ground.OnTrailerSnapshot(state.AttachedTrailerIds);
        }

        (driver as IReplayFlightPawnDriver)?.OnFlightState(state.EngineRunning, state.FlapType, state.GearDown);
        state.WeaponStates.ForEach(driver.ApplyWeaponState);
        if (!state.IsDestroyed || vehicle.IsDestroyed)
            return;

        // Reached by a unit that was assembled alive for a destroyed state. It dies last, after
        // everything else has been restored.
        Kill(driver, state.Death, state.KeepWreckage, isSeen: false);
    }

    private void ReconcileBuffs(IReplayPawnDriver driver, ReplayKeyframeVehicle state)
    {
        if (driver.Vehicle!.VehicleBuffContainer is not { } container)
            return;

        Dictionary<int, ReplayPresentationBuff> shown = ShownBuffsOf(state.EntityId);
        // Copied to an array because EndBuff removes entries from the same dictionary.
        foreach ((int instanceId, ReplayPresentationBuff buff) in shown.Where(pair => !state.Buffs.Exists(kept => kept.InstanceId == pair.Key)).ToArray())
            EndBuff(driver, container, shown, instanceId, buff, isInterrupt: false);

        foreach (ReplayKeyframeBuff buff in state.Buffs)
        {
            // Remaining time counts from the keyframe, so the way to the target is deducted. With
            // 2000 ms to go, 5000 ms become 3 seconds and 1500 ms become MinBuffTime, while 0
            // stands for no time limit. The comparison also keeps the unsigned subtraction from
            // wrapping.
            float seconds = buff.RemainingMs > _keyframeDeltaMs ? (buff.RemainingMs - _keyframeDeltaMs) / 1000f :
                buff.RemainingMs == 0 ? ReplayPresentationBuff.NoExpiry : MinBuffTime;
            ShowBuff(driver, container, shown, buff.InstanceId, (EBuffTypeId)buff.BuffTypeId, seconds);
        }
    }

    private void ApplyBuff(IReplayPawnDriver driver, ReplayBuffApplied buff)
    {
        // Expiry is a point in replay time here, not a duration. At 10000 ms, an expiry of 12000
        // gives 2 seconds, and one of 9000 gives -1, which is raised to MinBuffTime.
        float seconds = buff.ExpireAtMs == 0 ? ReplayPresentationBuff.NoExpiry : MathF.Max(MinBuffTime, (float)(buff.ExpireAtMs - _playbackMs) / 1000);
        if (driver.Vehicle!.VehicleBuffContainer is { } container)
            ShowBuff(driver, container, ShownBuffsOf(buff.EntityId), buff.InstanceId, (EBuffTypeId)buff.BuffTypeId, seconds);
    }

    private void RemoveBuff(IReplayPawnDriver driver, ReplayBuffRemoved buff)
    {
        Dictionary<int, ReplayPresentationBuff> shown = ShownBuffsOf(buff.EntityId);
        // A removal is ignored if its buff is not shown.
        if (shown.TryGetValue(buff.InstanceId, out ReplayPresentationBuff? known) && driver.Vehicle!.VehicleBuffContainer is { } container)
            EndBuff(driver, container, shown, buff.InstanceId, known, buff.IsInterrupt);
    }

    private Dictionary<int, ReplayPresentationBuff> ShownBuffsOf(int entityId)
    {
        // Callers change the returned dictionary directly, so a new one is registered at once.
        // ForgetState drops it together with the unit's other state.
        if (!_presentationBuffs.TryGetValue(entityId, out Dictionary<int, ReplayPresentationBuff>? shown))
            _presentationBuffs.Add(entityId, shown = []);
        return shown;
    }

    private static void ShowBuff(
        IReplayPawnDriver driver, BuffContainer container, Dictionary<int, ReplayPresentationBuff> shown, int instanceId, EBuffTypeId type, float seconds)
    {
        // Keeps a buff from being added twice when both a keyframe and a record contain it.
        if (shown.ContainsKey(instanceId))
            return;

        ReplayPresentationBuff buff = RecycleClassManager.Get<ReplayPresentationBuff>();
        // The instance comes from a pool, so it gets its id, type and duration before the
        // container sees it.
        buff.Configure(instanceId, type, seconds);
        shown.Add(instanceId, buff);
        container.AddBuff(buff);
        driver.OnBuffState(type, isActive: true);
    }

    private static void EndBuff(
        IReplayPawnDriver driver, BuffContainer container, Dictionary<int, ReplayPresentationBuff> shown, int instanceId, ReplayPresentationBuff buff, bool isInterrupt)
    {
        // Read before the removal, with which the container returns the buff to its pool.
        EBuffTypeId type = buff.BuffType;
        shown.Remove(instanceId);
        // The container may no longer hold the buff. The driver is still told that it ended.
        if (container.Contains(buff))
            container.RemoveBuff(buff, isInterrupt);
        driver.OnBuffState(type, isActive: false);
    }

    /// <summary>
    /// Null if the unit has no module with this index or the module has no component. The routes
    /// then skip the change.
    /// </summary>
    private static InternalModuleComponent? ModuleOf(IReplayPawnDriver driver, ReplayModuleStateChanged change) =>
        VehicleModuleUtil.GetModules(driver.Vehicle).FirstOrDefault(module => module.GetIndex() == change.ModuleIndex)?.Component;

    /// <summary>Restores the states of all modules. Those that the keyframe does not contain are intact.</summary>
    private static void RestoreModules(BaseInitSystem vehicle, List<ReplayKeyframeModule> damaged)
    {
        foreach (InternalModule module in VehicleModuleUtil.GetModules(vehicle))
        {
            // A listed module is set to its recorded state. An unlisted one is touched only if it
            // is not Good, and then gets its full ratio of 1 back.
            if (damaged.Find(state => state.ModuleIndex == module.GetIndex()) is { } known)
                module.Component?.RestoreState(known.HpRatio, (InternalModuleState)known.State);
            else if (module.Component is { } component && component.GetModuleState() != InternalModuleState.Good)
                component.RestoreState(1, InternalModuleState.Good);
        }
    }
}
