/*
 * Keeps a vehicle's buffs in step between the client that controls it, which runs them, and the
 * others, which show NetworkPresentationBuff placeholders. Local changes go out through
 * ReportBuffAdded and ReportBuffRemoved, and TrySendActiveBuffChanged gives each reported buff a
 * network id. Incoming changes arrive in SetActiveBuffChanged and ShowActiveBuffs, which record
 * the type of each id and add or remove placeholders. When control moves,
 * OnControlAuthorityChanged turns running buffs into placeholders, or lets running buffs take over
 * known ids. Fires and broken tracks bypass the ids and use SetPlayerBuffChanged.
 */
using Network.Battle;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

// Synchronization of buffs. Most buffs run only on the client that controls the vehicle, and other clients show them.
public abstract partial class AbstractClientBattleVehicleEntity
{
    /// <summary>The buffs that this client reports, with their network ids.</summary>
    private readonly Dictionary<IBuffCaster, int> _syncedBuffInstanceIds = new(ReferenceEqualityComparer.Instance);

    /// <summary>Buffs that this client only shows, by their network ids.</summary>
    private readonly Dictionary<int, NetworkPresentationBuff> _remoteBuffs = [];

    /// <summary>All known network ids of the vehicle's buffs.</summary>
    private readonly Dictionary<int, EBuffTypeId> _networkBuffTypes = [];
    /// <summary>
    /// The next unused id. It only grows, and is raised above the known ids when this client takes
    /// control.
    /// </summary>
    private int _nextSyncedBuffInstanceId;

    /// <summary>
    /// Null checks are suppressed here, so the public methods test IsVehicleValid before they reach
    /// it.
    /// </summary>
    private BuffContainer Buffs => Vehicle!.VehicleBuffContainer!;

    /// <summary>Applies a change of a fire or a broken track, which have their own messages.</summary>
    public void SetPlayerBuffChanged(BuffInfo info)
    {
        if (!IsVehicleValid())
            return;

        // Only two combinations have an effect: a broken track that is added and a fire that is
        // removed.
        if (info is { PlayerBuffType: EPlayerBuffType.EPlayerBuffTypeTrackDamaged, PlayerBuffOperation: EPlayerBuffOperation.EPlayerBuffOperationAdd })
        {
            // Prolongs a track buff that is already there instead of adding a second one.
            if (Buffs.GetBuff<VehicleTrackDamagedBuff>() is { } known)
                known.RefreshDuration(info.Duration);
            else
                Buffs.AddBuff(new VehicleTrackDamagedBuff(info.Duration));
        }
        else if (info is { PlayerBuffType: EPlayerBuffType.EPlayerBuffTypeOilFire, PlayerBuffOperation: EPlayerBuffOperation.EPlayerBuffOperationRemove, OilFireBuff: { } fire })
            ExtinguishFire(fire.ModuleId);
    }

    /// <summary>Handles a change of any buff except fires and broken tracks.</summary>
    public void SetActiveBuffChanged(EPlayerBuffOperation operation, ActiveBuff? buff)
    {
        if (buff is null)
            return;

        if (!IsVehicleValid())
        {
            // The buff cannot be shown without a valid vehicle, so the change goes into the stored
            // damage state.
            UpsertActiveBuff(operation, buff);
            return;
        }

        if (IsLocalControl())
        {
            // The controlling client runs its own buffs and ignores messages about them, except
            // resupply, where InstanceId holds the skill kind and not a network id. With an expiry
            // of 110, a message handled at 100.5 gives 9.5 seconds; one handled after 110 gives a
            // negative duration, which ApplyResupply rejects.
            if (operation == EPlayerBuffOperation.EPlayerBuffOperationAdd && buff.BuffTypeId == (int)EBuffTypeId.Resupply)
                ApplyResupply((EResupplySkillType)buff.InstanceId, (float)(buff.ExpireAtNetworkTime - NetworkTime));
            return;
        }

        if (operation is EPlayerBuffOperation.EPlayerBuffOperationAdd or EPlayerBuffOperation.EPlayerBuffOperationUpdate)
        {
            // Recorded even if AddRemoteBuff then shows nothing, so that the id can still be
            // adopted after a change of control.
            _networkBuffTypes[buff.InstanceId] = (EBuffTypeId)buff.BuffTypeId;
            AddRemoteBuff(buff.InstanceId, (EBuffTypeId)buff.BuffTypeId, buff.ExpireAtNetworkTime);
        }
        else if (operation == EPlayerBuffOperation.EPlayerBuffOperationRemove)
        {
            _networkBuffTypes.Remove(buff.InstanceId);
            RemoveRemoteBuff(buff.InstanceId);
        }
    }

    /// <summary>Called when the control of the vehicle may have changed. Its buffs stay, with the same network ids.</summary>
    public virtual void OnControlAuthorityChanged()
    {
        if (!Vehicle.Exists())
            ReportFailed();
        if (!IsVehicleValid())
            return;

        if (!IsLocalControl())
        {
            // Must run before the ids are cleared, since it walks through them to keep each buff's
            // id.
            DemoteSynchronizedBuffs();
            _syncedBuffInstanceIds.Clear();
            return;
        }

        // TryAdoptNetworkBuff skips ids that are in this map, so old entries would block their own
        // reuse.
        _syncedBuffInstanceIds.Clear();
        // New ids must not collide with known ones: with ids 0 and 3 in use, the next is at least
        // 4.
        foreach (int id in _networkBuffTypes.Keys)
            _nextSyncedBuffInstanceId = Math.Max(_nextSyncedBuffInstanceId, id + 1);
        // Iterates over a copy, because adopting an id can remove a placeholder from the same
        // container.
        foreach (IBuffCaster buff in Buffs.GetAllBuffs().ToArray())
        {
            if (buff is not NetworkPresentationBuff && BuffCatalog.Classify(buff) is not EBuffTypeId.Unknown and var type && TryAdoptNetworkBuff(type, out int id))
                _syncedBuffInstanceIds[buff] = id;
        }
    }

    /// <summary>
    /// Remove deletes the entry with this InstanceId; any other operation stores a separate copy of
    /// the message's values under it.
    /// </summary>
    private void UpsertActiveBuff(EPlayerBuffOperation operation, ActiveBuff buff)
    {
        List<ActiveBuff> known = GetVehicleDamageState().ActiveBuffs;
        if (operation == EPlayerBuffOperation.EPlayerBuffOperationRemove)
            known.RemoveAll(other => other.InstanceId == buff.InstanceId);
        else
            Upsert(known, new ActiveBuff { BuffTypeId = buff.BuffTypeId, InstanceId = buff.InstanceId, ExpireAtNetworkTime = buff.ExpireAtNetworkTime }, static one => one.InstanceId);
    }

    private void ShowActiveBuffs(List<ActiveBuff> buffs)
    {
        foreach (ActiveBuff buff in buffs)
        {
            // An expiry of 0 means no time limit, so only positive times can be over. A buff that
            // expires at 110 is skipped from 110 on.
            if (buff.ExpireAtNetworkTime > 0 && NetworkTime >= buff.ExpireAtNetworkTime)
                continue;

            _networkBuffTypes[buff.InstanceId] = (EBuffTypeId)buff.BuffTypeId;
            AddRemoteBuff(buff.InstanceId, (EBuffTypeId)buff.BuffTypeId, buff.ExpireAtNetworkTime);
        }
    }

    /// <summary>Applies a friend's skill to this vehicle. Its effect is then reported like any buff.</summary>
    private void ApplyResupply(EResupplySkillType kind, float duration)
    {
        if (Enum.IsDefined(kind) && duration > 0)
            Buffs.AddBuff(new PositiveResupplyBuff(new PositiveResupplySkillConfig { resupplySkillType = kind, resupplyDuration = duration }));
    }

    /// <summary>
    /// Sends the effect of the player's skill on this vehicle to the client that controls it, since only that client can fill its racks and
    /// assign network ids.
    /// </summary>
    private void SendResupply(PositiveResupplyBuff supply) => SendBattleMessageHelper.CmdControllerActiveBuffChanged(
        GetVehicleId(),
        EPlayerBuffOperation.EPlayerBuffOperationAdd,
        new ActiveBuff { BuffTypeId = (int)EBuffTypeId.Resupply, InstanceId = (int)supply.Kind, ExpireAtNetworkTime = NetworkTime + supply.Duration });

    private void ReportBuffAdded(IBuffCaster buff)
    {
        // A client without control sends the resupply here, and TrySendActiveBuffChanged then
        // returns without sending it a second time.
        if (buff is PositiveResupplyBuff supply && !IsLocalControl())
            SendResupply(supply);
        if (IsLogicHost && buff is VehicleTrackDamagedBuff)
            SendBattleMessageHelper.CmdHostPlayerBuffChanged(ImplGetBuffInfo(buff, EPlayerBuffOperation.EPlayerBuffOperationAdd));
        TrySendActiveBuffChanged(buff, EPlayerBuffOperation.EPlayerBuffOperationAdd);
    }

    private void ReportBuffRemoved(IBuffCaster buff)
    {
        // Once the vehicle is destroyed, the removal of its buffs is not reported.
        if (_isVehicleDestroyed)
            return;

        if (buff is VehicleOilFireBuff && IsLocalControl())
            SendBattleMessageHelper.CmdControllerPlayerBuffChanged(ImplGetBuffInfo(buff, EPlayerBuffOperation.EPlayerBuffOperationRemove));
        TrySendActiveBuffChanged(buff, EPlayerBuffOperation.EPlayerBuffOperationRemove);
    }

    /// <summary>
    /// Duration is 0 for a buff without one, and OilFireBuff is set only for a fire that has a
    /// module.
    /// </summary>
    private BuffInfo ImplGetBuffInfo(IBuffCaster buff, EPlayerBuffOperation operation) => new()
    {
        VehicleId = GetVehicleId(),
        PlayerBuffOperation = operation,
        Duration = (buff as IDurationBuffCaster)?.Duration ?? 0,
        PlayerBuffType = buff switch
        {
            VehicleOilFireBuff => EPlayerBuffType.EPlayerBuffTypeOilFire,
            VehicleTrackDamagedBuff => EPlayerBuffType.EPlayerBuffTypeTrackDamaged,
            _ => EPlayerBuffType.EPlayerBuffTypeUnspecified
        },
        OilFireBuff = buff is VehicleOilFireBuff { CurrentModule: { } module } ? new OilFireBuff { ModuleId = (int)module.GetIndex() } : null
    };

    private void TrySendActiveBuffChanged(IBuffCaster buff, EPlayerBuffOperation operation)
    {
        // A placeholder without a synchronized id only mirrors another client's buff, so reporting
        // it would echo the message. Fires and broken tracks have their own messages.
        if (!IsLocalControl() || buff is NetworkPresentationBuff && !_syncedBuffInstanceIds.ContainsKey(buff) ||
            BuffCatalog.Classify(buff) is EBuffTypeId.Unknown or EBuffTypeId.OilFire or EBuffTypeId.TrackDamaged)
        {
            return;
        }

        EBuffTypeId type = BuffCatalog.Classify(buff);
        int id;
        double expiry = 0;
        if (operation == EPlayerBuffOperation.EPlayerBuffOperationRemove)
        {
            // A buff without an id was not announced under one, so there is nothing to withdraw.
            if (!_syncedBuffInstanceIds.Remove(buff, out id))
                return;

            _networkBuffTypes.Remove(id);
        }
        else
        {
            if (_syncedBuffInstanceIds.ContainsKey(buff))
                return;

            // An adopted id is already known to the other clients, so the change goes out as an
            // update. Otherwise the buff takes the next number: if that is 4, it gets 4 and the
            // counter moves to 5.
            if (TryAdoptNetworkBuff(type, out id))
                operation = EPlayerBuffOperation.EPlayerBuffOperationUpdate;
            else
                _networkBuffTypes[id = _nextSyncedBuffInstanceId++] = type;
            _syncedBuffInstanceIds[buff] = id;
            // Buffs with no duration, or with float.MaxValue, keep the expiry 0, which receivers
            // read as unlimited.
            if (buff is IDurationBuffCaster { Duration: > 0 and < float.MaxValue } timed)
                expiry = NetworkTime + timed.Duration;
        }

        SendBattleMessageHelper.CmdControllerActiveBuffChanged(
            GetVehicleId(), operation, new ActiveBuff { BuffTypeId = (int)type, InstanceId = id, ExpireAtNetworkTime = expiry });
    }

    /// <summary>Reuses the network id of a remote buff of this type, after this client has taken control of the vehicle.</summary>
    private bool TryAdoptNetworkBuff(EBuffTypeId type, out int instanceId)
    {
        instanceId = 0;
        // Free ids have the same type and belong to no buff that this client reports.
        int[] free = [.. _networkBuffTypes.Where(known => known.Value == type && !_syncedBuffInstanceIds.ContainsValue(known.Key)).Select(static known => known.Key)];
        if (free.Length == 0)
            return false;

        // Takes the lowest free id, for example 2 out of 2 and 5, and removes its placeholder,
        // since the real buff now stands for it.
        instanceId = free.Min();
        RemoveRemoteBuff(instanceId);
        return true;
    }

    private void AddRemoteBuff(int instanceId, EBuffTypeId type, double expireAtNetworkTime)
    {
        if (instanceId < 0 || type == EBuffTypeId.Unknown)
            return;

        // The same id and type only gets a new expiry, so the placeholder stays in the container.
        if (_remoteBuffs.TryGetValue(instanceId, out NetworkPresentationBuff? shown) && shown.BuffType == type)
        {
            shown.Refresh(expireAtNetworkTime, NetworkTime);
            return;
        }

        // The id may still belong to a placeholder of another type. Its entry must be gone before
        // Add below, which throws on a duplicate key.
        RemoveRemoteBuff(instanceId);
        // A real buff of this type already shows the effect, so a placeholder would double it.
        if (Buffs.GetAllBuffs().Any(buff => buff is not NetworkPresentationBuff && BuffCatalog.Classify(buff) == type))
            return;

        NetworkPresentationBuff placeholder = RecycleClassManager.Get<NetworkPresentationBuff>();
        placeholder.Configure(instanceId, type, expireAtNetworkTime, NetworkTime, OnRemoteBuffRemoved);
        _remoteBuffs.Add(instanceId, placeholder);
        Buffs.AddBuff(placeholder);
    }

    /// <summary>
    /// Does not touch the map itself: the entry is dropped by OnRemoteBuffRemoved, the callback
    /// passed to Configure.
    /// </summary>
    private void RemoveRemoteBuff(int instanceId)
    {
        if (_remoteBuffs.TryGetValue(instanceId, out NetworkPresentationBuff? shown))
            Buffs.RemoveBuff(shown, interrupted: true);
    }

    private void OnRemoteBuffRemoved(NetworkPresentationBuff placeholder) => _remoteBuffs.Remove(placeholder.InstanceId);

    /// <summary>Replaces the buffs that this client has run by ones that are only shown, since another client runs them now.</summary>
    private void DemoteSynchronizedBuffs()
    {
        foreach ((IBuffCaster buff, int id) in _syncedBuffInstanceIds.ToArray())
        {
            // Placeholders need no replacement, and buffs that have left the container must not
            // come back.
            if (buff is NetworkPresentationBuff || !Buffs.Contains(buff))
                continue;

            EBuffTypeId type = BuffCatalog.Classify(buff);
            // Read before the buff is removed. 2500 ms left becomes an expiry 2.5 seconds from
            // now; 0 becomes an expiry of 0, without a limit.
            uint left = BuffCatalog.GetFiniteDurationMs(buff);
            _networkBuffTypes[id] = type;
            // Must come before AddRemoteBuff, which adds no placeholder while a real buff of the
            // type is present.
            Buffs.RemoveBuff(buff, interrupted: true);
            AddRemoteBuff(id, type, left > 0 ? NetworkTime + left / 1000d : 0);
        }
    }

    private void ClearRemoteBuffs()
    {
        if (IsVehicleValid())
        {
            // Iterates over a copy, because OnRemoteBuffRemoved deletes entries from this map.
            foreach (NetworkPresentationBuff placeholder in _remoteBuffs.Values.ToArray())
                Buffs.RemoveBuff(placeholder, interrupted: true);
        }

        _remoteBuffs.Clear();
        _networkBuffTypes.Clear();
        _syncedBuffInstanceIds.Clear();
    }

    /// <summary>
    /// Matches by module index, the value that ImplGetBuffInfo puts into ModuleId. A fire without a
    /// module matches no index and stays.
    /// </summary>
    private void ExtinguishFire(int moduleId) => Buffs.IterateBuffs<VehicleOilFireBuff>(fire =>
    {
        if (fire.CurrentModule?.GetIndex() == moduleId)
            Buffs.RemoveBuff(fire, interrupted: true);
    });
}
