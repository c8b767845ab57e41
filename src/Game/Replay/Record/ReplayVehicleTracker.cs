/*
 * Follows one vehicle for the length of a recording. After SetupTracker, activation registers it
 * with the manager and AddListeners attaches the events. Changes of buffs and modules are
 * published at once, while a hit waits in _damage until the resulting hit points are known.
 * FixedUpdate publishes a hit still waiting and samples poses. The manager asks for full states
 * through BuildSpawnDescriptor and FillKeyframe, and OnRecycled clears the state for the next
 * vehicle.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using GServerSharedLibs.Message.Recycle;
using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Base of the trackers. Records what all vehicles have: hit points, modules, buffs. Derived trackers add poses and weapons.</summary>
/// <typeparam name="T">The tracker's config.</typeparam>
public abstract class ReplayVehicleTracker<T> : GameComponent<T>, IReplayVehicleTracker, IFixedUpdatable where T : struct
{
    /// <summary>
    /// Instance ids of the buffs now recorded as active. Compared by reference, so two equal buffs
    /// on one vehicle keep separate ids.
    /// </summary>
    private readonly Dictionary<IBuffCaster, int> _buffInstanceIds = new(ReferenceEqualityComparer.Instance);
    private IPawn? _pawn;
    private BuffContainer? _buffContainer;
    private IReadOnlyList<InternalModule> _modules = [];
    /// <summary>
    /// The hit not yet published. This tracker owns the pooled record until PublishDamage hands it
    /// over.
    /// </summary>
    private ReplayDamageEvent? _damage;
    private float _poseTimer;
    private int _nextBuffInstanceId;
    private int _designNumber;

    public int EntityId { get; private set; }
    public bool IsAlive => Vehicle is { IsAlive: true };
    public abstract ReplayVehicleKind Kind { get; }

    protected ReplayRecordManager Manager { get; private set; } = null!;
    protected BaseInitSystem Vehicle { get; private set; } = null!;
    protected virtual float PoseIntervalSeconds => Manager.PoseIntervalSeconds;

    public override void OnActivate()
    {
        base.OnActivate();
        // Needs Manager, so SetupTracker must have run before.
        Manager.RegisterTracker(this);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        if (_pawn is not null)
        {
            Listen(_pawn.OnDamaged, OnPawnDamaged);
            Listen(_pawn.hp, OnHitPointsChanged);
        }

        // Kept in a field because CaptureInitialBuffs goes through the same container later.
        _buffContainer = Vehicle.VehicleBuffContainer;
        Listen(_buffContainer?.OnBuffAdded, OnBuffAdded);
        Listen(_buffContainer?.OnBuffRemoved, OnBuffRemoved);
        _modules = VehicleModuleUtil.GetModules(Vehicle);
        foreach (InternalModule module in _modules)
            Listen(module.Component?.OnStateChanged, PublishModuleState);

        SubscribeInternal();
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        // Publishes a hit still waiting, which would otherwise be lost. It needs Manager and
        // _pawn, so it must come before OnRecycled clears them.
        PublishDamage();
        _buffContainer = null;
        _modules = [];
        UnsubscribeInternal();
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        Manager.UnregisterTracker(this);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        Manager = null!;
        Vehicle = null!;
        _pawn = null;
        EntityId = 0;
        _poseTimer = 0;
        // The next vehicle counts its buffs from 0 again. This belongs together with clearing the
        // dictionary, or ids could collide.
        _nextBuffInstanceId = 0;
        _designNumber = 0;
        _buffInstanceIds.Clear();
    }

    public void FixedUpdate(float step)
    {
        // Reached with a waiting hit if the hit points did not change, for example when only
        // modules were damaged.
        PublishDamage();
        _poseTimer += step;
        if (_poseTimer < PoseIntervalSeconds)
            return;

        // Subtracting keeps the remainder, so the average rate stays right. With an interval of
        // 0.15 s and steps of 0.02 s, the eighth step reaches 0.16, takes a pose and carries 0.01
        // over.
        _poseTimer -= PoseIntervalSeconds;
        SamplePose();
    }

    /// <summary>
    /// EndRecord walks its list backwards, so a tracker may unregister itself during that loop.
    /// </summary>
    public void Detach() => Entity?.Remove(this);

    /// <summary>
    /// Sends buffs that are already active through the normal handler. Those known by then are
    /// skipped there, and before AddListeners there is no container and nothing happens.
    /// </summary>
    public void CaptureInitialBuffs() => _buffContainer?.IterateBuffs<IBuffCaster>(OnBuffAdded);

    public ReplayVehicleSpawned BuildSpawnDescriptor()
    {
        var descriptor = new ReplayVehicleSpawned
        {
            EntityId = EntityId,
            VehicleGuid = Vehicle.VehicleName,
            LoadGuid = Vehicle.VehicleInfo?.GetLoadGUID() ?? "",
            Kind = Kind,
            Team = (int)Vehicle.OwnerTeam,
            IsPlayer = Vehicle.IsLocalPlayer(),
            PlayerName = Vehicle.PlayerName,
            IsKeepWreckage = Vehicle.IsKeepWreckage,
            DesignNumber = _designNumber,
            CamoData = Vehicle.vehicleCamoData is { } paint ? RecordJson.WriteBytes(paint) : null,
            GunMark = Vehicle.vehicleGunMarkData?.ToBattle(),
            Skin = Path.GetFileName(Vehicle.SkinFolder),
            SkinGuid = VehicleCustomTextureManager.Instance.GetSkinGuid(Vehicle.SkinFolder)
        };
        if (Vehicle.vehicleDecalPlacementData is { } decals)
            descriptor.DecalSlots.AddRange(decals.ToBattle());
        foreach (EquipmentBuffData? equipment in Vehicle.equipmentBuffDataList)
        {
            // Empty slots are left out, so a guid's position does not tell its slot.
            if (equipment is not null)
                descriptor.EquipmentGuids.Add(equipment.GetGuid());
        }

        FillSpawnDescriptor(descriptor);
        return descriptor;
    }

    public void FillKeyframe(ReplayKeyframeVehicle keyframe)
    {
        keyframe.CurrentHitPoint = Math.Max(0, _pawn?.hp.Get() ?? 0);
        // Seeks start at keyframes, so each one carries the full descriptor and does not rely on
        // the earlier spawn record.
        keyframe.Spawn = BuildSpawnDescriptor();
        // Without a rigid body, FillKeyframePose is skipped too, and with it the data of the
        // derived tracker.
        if (Vehicle.GetRigidbody() is { } body)
        {
            keyframe.Position = BattleExtension.ToBattle(body.Position);
            keyframe.Rotation = BattleExtension.ToBattle(body.Rotation);
            keyframe.Velocity = BattleExtension.ToBattle(body.Velocity);
            keyframe.AngularVelocity = BattleExtension.ToBattle(body.AngularVelocity);
            FillKeyframePose(keyframe);
        }

        foreach ((IBuffCaster buff, int id) in _buffInstanceIds)
        {
            // Uses the id from the buff's applied record, so a later removal record matches after
            // a seek.
            keyframe.Buffs.Add(new ReplayKeyframeBuff
            {
                BuffTypeId = (int)BuffCatalog.Classify(buff),
                InstanceId = id,
                RemainingMs = BuffCatalog.GetFiniteDurationMs(buff)
            });
        }

        foreach (InternalModule module in _modules)
        {
            // Only modules that are not in the Good state are listed; a missing entry means Good
            // or no component.
            if (module.Component is { } part && part.GetModuleState() != InternalModuleState.Good)
                keyframe.Modules.Add(new ReplayKeyframeModule { ModuleIndex = (int)module.GetIndex(), State = (int)part.GetModuleState(), HpRatio = HpRatioOf(part) });
        }
    }

    /// <summary>Sets the recorded unit. Must be called from <see cref="GameComponent{T}.OnInit"/>.</summary>
    protected void SetupTracker(ReplayRecordManager manager, BaseInitSystem vehicle)
    {
        Manager = manager;
        Vehicle = vehicle;
        EntityId = (int)vehicle.GetIndex();
        _pawn = vehicle.basePawn;
        // The number that the manager gives this vehicle's design; the spawn descriptor refers to
        // it.
        _designNumber = manager.RecordDesign(vehicle);
    }

    protected abstract void SubscribeInternal();
    protected abstract void UnsubscribeInternal();
    protected abstract void SamplePose();

    /// <summary>Adds the data of this type of vehicle besides its position.</summary>
    protected abstract void FillKeyframePose(ReplayKeyframeVehicle keyframe);
    protected abstract void FillSpawnDescriptor(ReplayVehicleSpawned descriptor);

    protected void PublishFired(int fireId, ReplayWeaponState state)
    {
        ReplayFireEvent shot = RecycleMessageManager.Get<ReplayFireEvent>();
        (shot.EntityId, shot.FireId, shot.WeaponState) = (EntityId, fireId, state);
        Manager.PublishPooled(ReplayMsgType.ReplayMsgTypeFire, shot);
    }

    /// <summary>
    /// Begins the record of a hit. Called before the hit points change, and also if only modules were damaged. Completed when the hit
    /// points change, or one step later at the latest.
    /// </summary>
    private void OnPawnDamaged(OnDamagedCallback eventRef)
    {
        // A second hit before the first is complete must not overwrite it, so the first is
        // published now.
        PublishDamage();
        _damage = RecycleMessageManager.Get<ReplayDamageEvent>();
        // An attacker of -1 means that no vehicle is known as the source.
        _damage.AttackerEntityId = (int)(eventRef.fireOwner?.baseInitSystem?.GetIndex() ?? -1);
        _damage.VictimEntityId = EntityId;
        _damage.Damage = eventRef.damage;
        _damage.HitPoint = ReplayConvert.Fill(_damage.HitPoint, eventRef.hitPosition);
    }

    /// <summary>Records a change of the hit points; without a hit, as a hit without damage. A death is recorded with the unit's removal.</summary>
    private void OnHitPointsChanged(int before, int now)
    {
        // With a waiting hit, this is skipped and that hit is completed: a hit of 120 on 500 hit
        // points is published with HpAfter 380. At 0 without a waiting hit, nothing is published.
        if (_damage is null && now > 0)
        {
            _damage = RecycleMessageManager.Get<ReplayDamageEvent>();
            (_damage.AttackerEntityId, _damage.VictimEntityId) = (-1, EntityId);
            // No point of impact is known here, so the vehicle's position stands in.
            _damage.HitPoint = ReplayConvert.Fill(_damage.HitPoint, Vehicle.GetPosition());
        }

        PublishDamage();
    }

    private void PublishDamage()
    {
        if (_damage is not { } damage)
            return;

        // Cleared first, because the record belongs to the manager once it is published.
        _damage = null;
        // _pawn cannot be null here: _damage is only set by handlers that are attached when there
        // is a pawn.
        damage.HpAfter = Math.Max(0, _pawn!.hp.Get());
        Manager.PublishPooled(ReplayMsgType.ReplayMsgTypeDamage, damage);
    }

    private void PublishModuleState(InternalModule module) => Manager.Publish(ReplayMsgType.ReplayMsgTypeModuleStateChanged, new ReplayModuleStateChanged
    {
        EntityId = EntityId,
        ModuleIndex = (int)module.GetIndex(),
        State = (int)module.Component!.GetModuleState(),
        HpRatio = HpRatioOf(module.Component)
    });

    /// <summary>
    /// A maximum below 1 gives 0 and avoids a division by zero; 30 of 120 gives 0.25.
    /// </summary>
    private static float HpRatioOf(InternalModuleComponent module) => module.MaxHitPoint < 1 ? 0 : (float)module.CurrentHitPoint / module.MaxHitPoint;

    private void OnBuffAdded(IBuffCaster buff)
    {
        // Buffs that the catalog does not present and buffs already known end here without using
        // up an id. The counter only advances below, when the record is built.
        if (!BuffCatalog.TryGetPresentationState(buff, out EBuffTypeId type, out uint durationMs) || !_buffInstanceIds.TryAdd(buff, _nextBuffInstanceId))
            return;

        Manager.Publish(ReplayMsgType.ReplayMsgTypeBuffApplied, new ReplayBuffApplied
        {
            EntityId = EntityId,
            BuffTypeId = (int)type,
            InstanceId = _nextBuffInstanceId++,
            ExpireAtMs = durationMs == 0 ? 0 : Manager.ClockMs + durationMs
        });
    }

    private void OnBuffRemoved(IBuffCaster buff)
    {
        // A buff that was never recorded as applied has no id, so its removal is not recorded
        // either.
        if (_buffInstanceIds.Remove(buff, out int id))
            Manager.Publish(ReplayMsgType.ReplayMsgTypeBuffRemoved, new ReplayBuffRemoved { EntityId = EntityId, BuffTypeId = (int)BuffCatalog.Classify(buff), InstanceId = id });
    }
}
