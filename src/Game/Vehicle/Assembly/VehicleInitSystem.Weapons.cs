/*
 * Builds the vehicle's guns, turrets and explosive charges, and keeps them in the lists and GUID
 * maps of vehicleComponents. CreateFireSystems creates and registers them, the main gun first,
 * because creation order sets their index. The wiring then adds armour, muzzles and sights by
 * GUID, so it needs the registered guns. LinkFireSystems comes last: it finds the turret of each
 * gun in the hierarchy and then connects modules through that turret. Guns that arrive during
 * battle go through RegisterTankFire too, which links them at once.
 */
namespace Vantrel.Core;

// Guns, turrets, armour and modules in the assembly.
public sealed partial class VehicleInitSystem
{
    /// <summary>
    /// Index for the next gun or explosive charge, which share one count. The code here only raises
    /// it, so the number of a removed gun is not given out again.
    /// </summary>
    private long _fireSystemIndex;
    private long _artilleryShells;

    /// <summary>Null unless the hull tilts to aim.</summary>
    public ISuspensionModeAction? SuspensionModeAction => Entity?.Get<HydraulicSuspensionComponent>();

    /// <summary>
    /// Number for the next shell of an artillery strike that the vehicle requests. All its strikes share one count, so that no two shells
    /// have the same id.
    /// </summary>
    public long CountArtilleryShell() => ++_artilleryShells;

    /// <summary>
    /// Searches turrets first, then guns. Modules registered with an empty GUID are in neither map
    /// and cannot be found this way.
    /// </summary>
    public override IVehicleModule? GetVehicleModuleByGuid(string guid)
    {
        if (vehicleComponents.turretControllerGuids.TryGetBySecond(guid, out TurretController? turret))
            return turret;
        if (vehicleComponents.tankFireGuids.TryGetBySecond(guid, out TankFire? gun))
            return gun;

        GameLog.Error(LogModule.Vehicle, $"Failed to find module guid: {guid}");
        return null;
    }

    /// <summary>
    /// Hands out the list itself, so plates that CreateTrackWheelHitBox adds later appear in it.
    /// </summary>
    public override IReadOnlyList<HitBox> GetHitBoxes() => vehicleComponents.HitBoxes;

    /// <summary>Called after the core components: creates guns and turrets, the main gun first.</summary>
    private async Task CreateFireSystems(CancellationToken token)
    {
        VehicleComponentsReferenceManager parts = referenceManager!;
        TankModuleGuid guids = vehicleTextData!.tankModuleGuid;
        // Has to stay the first gun created: index 0 marks it as the main gun, and each later one
        // is flagged as extra.
        RegisterTankFire(CreateTankFire(vehicleTextData, new TankFireConfig
        {
            ffPoint = parts.FFPoint?.Transform,
            fireEffectPoint = parts.EffectStart?.Transform,
            gunDym = parts.GunDymSceneNode?.Transform,
            fireRecoilPoint = parts.FireForceFeedbackPoint?.Transform,
            attachedRigidbody = parts.mainTFAttachedRigdody,
            attachments = diyReferenceManager?.mainGunAttachments
        }), guids.mainFireGunGuid.guid);
        CreateTurret(vehicleTextData, parts.TurretSceneNode?.Transform, parts.GunSceneNode?.Transform, parts.GunDymSceneNode?.Transform, guids.mainTurretGuid.guid);

        // The model sets the number of turns, and the data is read at the same index, so
        // MultiFireSystemData needs at least one entry for each mount. GUIDs may be fewer; GuidAt
        // then returns an empty one.
        for (int i = 0; i < parts.mutiTurretTrans.Count; i++)
        {
            FireSystemTransform mount = parts.mutiTurretTrans[i];
            FireSystemData data = vehicleTextData.MultiFireSystemData[i];
            CreateTurret(data, mount.turret, mount.gun, mount.dym, GuidAt(guids.multiFireTurretGuids, i));
            RegisterTankFire(CreateTankFire(data, mount.ffPoint, mount.fireEffectPoint, mount.dym), GuidAt(guids.multiFireGunGuids, i));
        }

        // These guns get no rigid body of their own. The lambda is needed because RegisterTankFire
        // has an optional third parameter, which a method group cannot leave out.
        ProcessSimpleFireSystem(null, vehicleTextData.simpleVehicleFireSystemParameters, parts.simpleFireSystemTransforms,
            guids.simpleFireTurretGuids, guids.simpleFireGunGuids, (gun, guid) => RegisterTankFire(gun, guid), RegisterTurretController);
        CreateDesignedWeapons();
        // Here the parameters set the number, so the model needs a point for each of them.
        for (int i = 0; i < vehicleTextData.vehicleSelfExplosionParams.Length; i++)
            AddSelfExplosion(vehicleTextData.vehicleSelfExplosionParams[i].explosionParam, parts.selfExplosionPoints[i]);

        AddEngineSmoke();
        await FrameBudget.ThrottleAsync(token);
        // The vehicle may have been cancelled during the wait; the exception then ends the
        // assembly before the next step.
        token.ThrowIfCancellationRequested();
    }

    /// <summary>
    /// Builds groups of guns and turrets that share their data, and passes each one to its handler with its GUID. What does not fit the
    /// model is left out, which is logged.
    /// </summary>
    public void ProcessSimpleFireSystem(RigidBody? attachedRigid, IReadOnlyList<SimpleVehicleFireSystemParameter> groups,
        IReadOnlyList<SimpleFireSystemTransform> places, VehicleModuleGuid[] turretGuids, VehicleModuleGuid[] gunGuids,
        Action<TankFire, string> handleRegisterTankFire, Action<TurretController, string> handleRegisterTurretController)
    {
        // Groups and containers are matched by index. With too few containers nothing is built,
        // whereas surplus ones are ignored.
        if (places.Count < groups.Count)
        {
            GameLog.Error(LogModule.Vehicle, $"[{VehicleName}] SimpleFireSystem config mismatch: simpleVehicleFireSystemParameters has {groups.Count} group(s) but referenceManager.simpleFireSystemTransforms only has {places.Count}. Please add the matching Transform containers.");
            return;
        }

        // The GUID arrays are flat, so these counters run on across groups. If two groups fit with
        // 2 and 3 turrets, they take GUIDs 0 to 1 and 2 to 4.
        int turrets = 0, guns = 0;
        for (int i = 0; i < groups.Count; i++)
        {
            SimpleVehicleFireSystemParameter group = groups[i];
            // Turrets and fire points are checked separately, so a group can lose one kind and
            // keep the other.
            if (Fits(i, "simpleTurrets", "turret", group.simpleTurrets.Count, places[i].simpleTurretTransforms.Count))
            {
                foreach (SimpleTurretTransform mount in places[i].simpleTurretTransforms)
                    handleRegisterTurretController(CreateTurretController(group, mount.turret, mount.gun, mount.dym), GuidAt(turretGuids, turrets++));
            }

            if (Fits(i, "simpleFirePoints", "fire point", group.simpleFirePoints.Count, places[i].simpleFirePointTransforms.Count))
            {
                foreach (SimpleFirePointTransform mount in places[i].simpleFirePointTransforms)
                    handleRegisterTankFire(CreateTankFire(group, mount.ffPoint, mount.fireEffectPoint, mount.fireDym, attachedRigid), GuidAt(gunGuids, guns++));
            }
        }

        bool Fits(int group, string list, string kind, int wanted, int found)
        {
            if (wanted == found)
                return true;

            // Cutting the final "s" yields the name of the list in the model: simpleFirePoints
            // becomes simpleFirePointTransforms.
            GameLog.Error(LogModule.Vehicle, $"[{VehicleName}] SimpleFireSystem[{group}] {list} count mismatch: parameter.{list}={wanted}, transform.{list.TrimEnd('s')}Transforms={found}. Skipping this {kind} group.");
            return false;
        }
    }

    /// <param name="gun">A gun of this vehicle's entity.</param>
    /// <param name="guid">GUID by which modules find the gun; may be empty.</param>
    /// <param name="isInitialStage">False for a gun that comes in the middle of a battle.</param>
    public void RegisterTankFire(TankFire gun, string guid, bool isInitialStage = true)
    {
        // Several guns may come without a GUID, and the map is also searched by GUID, so empty
        // ones stay out of it.
        if (guid.Length > 0)
            vehicleComponents.tankFireGuids.Add(gun, guid);
        vehicleComponents.indexTankFireMap[gun.GetIndex()] = gun;
        vehicleComponents.tankfireList.Add(gun);
        // Attachments that control a gun learn here which one they sit on.
        foreach (VehicleAttachmentMonoComponent mount in gun.Config.attachments ?? [])
        {
            if (mount.Exists() && mount.attachmentSlot.GetAttachment() is IAutoConnectGunGuid attachment)
                attachment.SetGunGuid(guid);
        }

        // During the assembly LinkFireSystems does this once for all guns. A later gun needs its
        // turret and its place in the fire groups at once.
        if (!isInitialStage)
            LinkTankFiresToTurretController();
    }

    /// <summary>
    /// Removes a gun that was added later. If the main gun was this one or one after it in the list, the gun before it becomes the main
    /// gun.
    /// </summary>
    public void UnRegisterTankFire(TankFire gun)
    {
        VehicleComponents parts = vehicleComponents;
        int index = parts.tankfireList.IndexOf(gun);
        // Leaves out guns that are not in the list (-1) and the first gun (0), which cannot be
        // removed this way.
        if (index < 1)
            return;

        // With main index 2, removing gun 2 gives 1, removing gun 1 gives 0, and removing gun 3
        // leaves 2. The result is valid both before and after the list shrinks, so it can be set
        // first.
        parts.mainTankFireIndex.Set(Math.Min(parts.mainTankFireIndex.Get(), index - 1));
        // Guns registered with an empty GUID are not in the map.
        if (parts.tankFireGuids.ContainsByFirst(gun))
            parts.tankFireGuids.Remove(gun);
        parts.indexTankFireMap.Remove(gun.GetIndex());
        parts.tankfireList.Remove(gun);
        // Comes after the removal, as the groups are built from the remaining guns.
        parts.tankFireFireGroupManager.Refresh(parts.tankfireList);
    }

    public void RegisterTurretController(TurretController turret, string guid)
    {
        if (guid.Length > 0)
            vehicleComponents.turretControllerGuids.Add(turret, guid);
        // The order of this list counts: if two controllers share a node, TurretAbove takes the
        // one registered last.
        vehicleComponents.turretControllerList.Add(turret);
    }

    public void UnregisterTurretController(TurretController turret)
    {
        if (vehicleComponents.turretControllerGuids.ContainsByFirst(turret))
            vehicleComponents.turretControllerGuids.Remove(turret);
        vehicleComponents.turretControllerList.Remove(turret);
    }

    /// <summary>
    /// For guns whose mount names no separate recoil point: the recoil acts at the muzzle point.
    /// </summary>
    private TankFire CreateTankFire(ITankFireParamProvider provider, Transform? ffPoint, Transform? fireEffectPoint, Transform? gunDym, RigidBody? body = null) =>
        CreateTankFire(provider, new TankFireConfig
        {
            ffPoint = ffPoint,
            fireEffectPoint = fireEffectPoint,
            gunDym = gunDym,
            fireRecoilPoint = ffPoint,
            attachedRigidbody = body
        });

    private TankFire CreateTankFire(ITankFireParamProvider provider, TankFireConfig config)
    {
        config.initSystem = this;
        config.fireIndex = _fireSystemIndex;
        config.tankFireParamProvider = provider;
        // Read before the count is raised, so it is false just for the fire system with index 0.
        config.isExtraTurret = _fireSystemIndex != 0;
        config.isAutoCalculateGravity = CurPlayerStateParam.vehicleType == VehicleType.SPG;
        _fireSystemIndex++;

        return Entity!.Add<TankFire, TankFireConfig>(config);
    }

    private void CreateTurret(ITurretParamProvider provider, Transform? turretNode, Transform? gun, Transform? dym, string guid) =>
        RegisterTurretController(CreateTurretController(provider, turretNode, gun, dym), guid);

    private TurretController CreateTurretController(ITurretParamProvider provider, Transform? turretNode, Transform? gun, Transform? dym) =>
        CreateTurretController(new TurretControllerConfig { turretTransform = turretNode, gunTransform = gun, dymTransform = dym, turretParamProvider = provider });

    private TurretController CreateTurretController(TurretControllerConfig config)
    {
        config.baseInitSystem = this;
        return Entity!.Add<TurretController, TurretControllerConfig>(config);
    }

    private void AddSelfExplosion(VehicleSelfExplosionParameter load, Transform point)
    {
        VehicleVfxWarmup.Warm(load.explosionData?.bulletVFX);
        // A charge takes the next index of the guns' count: after three guns with 0 to 2, the
        // first charge gets 3.
        vehicleComponents.selfExplosionList.Add(Entity!.Add<VehicleSelfExplosionFireSystem, VehicleSelfExplosionConfig>(
            new() { initSystem = this, fireIndex = _fireSystemIndex++, explosionParam = load, explosionPoint = point }));
    }

    /// <summary>First step of the wiring: plates and modules.</summary>
    private void WireArmour()
    {
        // Stored first, so that it is in place while plates and modules are wired.
        vehicleComponents.damageStickManager = Entity!.Add<VehicleDamageStickManager>();
        WireArmour(vehicleComponents.HitBoxes, referenceManager!.InternalModules);
    }

    /// <summary>Last step of the wiring: additional muzzles and the gunners' points of view.</summary>
    private void WireFireSystems()
    {
        foreach (TankFireTransform mount in referenceManager!.tankFireTransforms)
        {
            // A GUID that belongs to a turret, or to nothing, does not match. In the second case
            // the lookup has already logged an error of its own.
            if (GetVehicleModuleByGuid(mount.guid) is TankFire gun)
                gun.fireTransforms.Add(new TankFireTransformInstance(mount.ffPoint, mount.fireEffectPoint, mount.gunDym));
            else
                GameLog.Error(LogModule.Vehicle, $"Failed to bind fire transform to {mount.guid} due to mis-match module type");
        }

        foreach (SubZoomPointTransform mount in referenceManager.subZoomPointTransforms)
        {
            // The function reads the mount whenever it is called, so later changes to the zoom
            // point take effect. If two mounts name the same gun, the last one wins.
            if (GetVehicleModuleByGuid(mount.guid) is TankFire gun)
                gun.gunnerTransformProvider = () => mount.zoomPointType == ESubZoomPointType.CustomPoint ? mount.customZoomPoint : gun.GetSightPoint();
        }
    }

    /// <summary>Adds the turrets' additional actions. Called after the wiring, just before the body is released.</summary>
    private void CreateTurretActions()
    {
        foreach (TurretController turret in vehicleComponents.turretControllerList)
            turret.CreateActionComponents();
    }

    /// <summary>Called after activation: connects guns to their turrets, and modules to their systems.</summary>
    private void LinkFireSystems()
    {
        // Must precede ConnectGunModules, which reaches the modules through the turret of each
        // gun. Guns are linked even if modules are disabled.
        LinkTankFiresToTurretController();
        if (!CanEnableModule())
            return;

        ConnectGunModules();
        AddModuleManager();
    }

    private void LinkTankFiresToTurretController()
    {
        // A gun with no turret above its muzzle keeps the turret it already had, if any.
        foreach (TankFire gun in vehicleComponents.tankfireList)
            gun.turretController = TurretAbove(gun.GetFFPoint()) ?? gun.turretController;
        vehicleComponents.tankFireFireGroupManager.Refresh(vehicleComponents.tankfireList);
    }

    /// <summary>Connects the modules of a turret that can affect guns with the guns in that turret.</summary>
    private void ConnectGunModules()
    {
        foreach (TankFire gun in vehicleComponents.tankfireList)
        {
            // Modules know guns by GUID, so a gun without one cannot be connected.
            if (!vehicleComponents.tankFireGuids.TryGetByFirst(gun, out string? guid))
                continue;

            foreach (InternalModule module in gun.GetTurretController()?.modules ?? [])
            {
                if (module.CanConnectToGun())
                    module.TryConnect(guid);
            }
        }
    }

    /// <summary>Creates the buffs in the parameters of the guns. Each gun gets its own instances.</summary>
    private void InitTankFireBuffs()
    {
        foreach (TankFire gun in vehicleComponents.tankfireList)
        {
            foreach (AbstractTankFireBuffCasterSafeRef reference in gun.tankFireParam!.buffRefs)
            {
                if (!reference.TryGetInstance(out AbstractTankFireBuffCaster? buff))
                    continue;

                // Set before the buff is added, so that it already knows its gun when the
                // container receives it.
                buff.tankFire = gun;
                VehicleBuffContainer!.AddBuff(buff);
            }
        }
    }

    /// <summary>The nearest turret above a point in the hierarchy.</summary>
    private TurretController? TurretAbove(Transform? point)
    {
        // Climbs from the point towards the model's root, which is not tested itself. For a muzzle
        // in turret B that sits on turret A, B is met first and returned. A null point gives null.
        for (Transform? at = point; at is not null && at != InstanceMesh!.Transform; at = at.Parent)
        {
            if (vehicleComponents.turretControllerList.LastOrDefault(turret => turret.turretTransform == at) is { } turret)
                return turret;
        }

        return null;
    }

    /// <summary>Adds the permanent buffs that refill ready racks and right the vehicle.</summary>
    private void AddStandingBuffs()
    {
        if (ModuleManager is { } modules && modules.TryGetAmmoManager(out VehicleModuleAmmoManager? racks))
        {
            // The ammunition of the guns is brought up to date before the rack buffs are added.
            // Holders without room for ready rounds get none.
            racks.RefreshTankFiresAmmo();
            foreach (VehicleModuleAmmoHolder holder in racks.ammoHolderMap.Values.Where(static holder => holder.maxReadyAmmoCapacity > 0))
                VehicleBuffContainer!.AddBuff(new VehicleAutoCheckSupplyRackBuff(holder));
        }

        // Tracked vehicles only, and not in replays. Online just the local player's vehicle gets
        // the buff; in offline mode the others do too.
        if (!IsReplayed && groundType == EGroundControlType.TrackController && (IsLocalPlayer() || GameDataManager.OfflineMode.Get()))
            VehicleBuffContainer!.AddBuff(RecycleClassManager.Get<VehicleAntiRollBuff>());
    }

    /// <summary>
    /// With two GUIDs, index 2 yields an empty one, which the register methods take to mean that
    /// the module has none.
    /// </summary>
    private static string GuidAt(VehicleModuleGuid[] guids, int index) => index < guids.Length ? guids[index].guid : "";

    /// <summary>Lets shells hit an upper wheel of a track. For scripts.</summary>
    public HitBox CreateTrackWheelHitBox(Transform upperWheel)
    {
        SceneObject box = Scene.Create("TrackWheelHitBox");
        box.Layer = SceneLayers.HitBoxLayer;
        box.Transform.SetPose(upperWheel.Position, upperWheel.Rotation);
        box.Transform.SetParent(upperWheel);
        // A trigger registers hits without pushing other bodies. The cube has sides of 0.5 before
        // the wheel's scale.
        box.Add<BoxCollider>(static collider => (collider.Size, collider.IsTrigger) = (new Vector3(0.5f), true));
        HitBox plate = box.Add<HitBox>(static added => (added.hitBoxType, added.Armor) = (HitBox.EHitBoxType.TrackWheel, 10));
        plate.Initialized(this, resetTags: false);
        // The index is the plate's position in the list, so it is taken before the plate is added:
        // with 12 plates present, the new one gets 12.
        plate.SetIndex(vehicleComponents.HitBoxes.Count);
        vehicleComponents.HitBoxes.Add(plate);
        return plate;
    }
}
