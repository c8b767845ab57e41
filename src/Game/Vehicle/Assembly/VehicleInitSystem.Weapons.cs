namespace Vantrel.Core;

// Where guns, turrets, armour and modules join the assembly.
public sealed partial class VehicleInitSystem
{
    private long _fireSystemIndex;

    public override IVehicleModule? GetVehicleModuleByGuid(string guid)
    {
        if (vehicleComponents.turretControllerGuids.TryGetBySecond(guid, out TurretController? turret))
            return turret;
        if (vehicleComponents.tankFireGuids.TryGetBySecond(guid, out TankFire? gun))
            return gun;

        GameLog.Error(LogModule.Vehicle, $"Failed to find module guid: {guid}");
        return null;
    }

    protected override IReadOnlyList<HitBox> GetHitBoxes() => vehicleComponents.HitBoxes;

    /// <summary>After the core components: guns and turrets. The main gun is the first, whatever else there is.</summary>
    private async Task CreateFireSystems(CancellationToken token)
    {
        VehicleComponentsReferenceManager parts = referenceManager!;
        TankModuleGuid guids = vehicleTextData!.tankModuleGuid;
        RegisterTankFire(CreateTankFire(vehicleTextData, new TankFireConfig
        {
            ffPoint = parts.FFPoint?.Transform,
            fireEffectPoint = parts.EffectStart?.Transform,
            gunDym = parts.GunDymSceneNode?.Transform,
            fireRecoilPoint = parts.FireForceFeedbackPoint?.Transform,
            attachedRigidbody = parts.mainTFAttachedRigdody
        }), guids.mainFireGunGuid.guid);
        CreateTurret(vehicleTextData, parts.TurretSceneNode?.Transform, parts.GunSceneNode?.Transform, parts.GunDymSceneNode?.Transform, guids.mainTurretGuid.guid);

        for (int i = 0; i < parts.mutiTurretTrans.Count; i++)
        {
            FireSystemTransform place = parts.mutiTurretTrans[i];
            FireSystemData data = vehicleTextData.MultiFireSystemData[i];
            CreateTurret(data, place.turret, place.gun, place.dym, GuidAt(guids.multiFireTurretGuids, i));
            RegisterTankFire(CreateTankFire(data, place.ffPoint, place.fireEffectPoint, place.dym), GuidAt(guids.multiFireGunGuids, i));
        }

        CreateSimpleFireSystems(guids);
        AddEngineSmoke();
        await FrameBudget.ThrottleAsync(token);
        token.ThrowIfCancellationRequested();
    }

    /// <summary>Groups of guns and turrets that share their numbers. One that does not fit the model is left out, by name.</summary>
    private void CreateSimpleFireSystems(TankModuleGuid guids)
    {
        List<SimpleVehicleFireSystemParameter> groups = vehicleTextData!.simpleVehicleFireSystemParameters;
        List<SimpleFireSystemTransform> places = referenceManager!.simpleFireSystemTransforms;
        if (places.Count < groups.Count)
        {
            GameLog.Error(LogModule.Vehicle, $"[{VehicleName}] SimpleFireSystem config mismatch: simpleVehicleFireSystemParameters has {groups.Count} group(s) but referenceManager.simpleFireSystemTransforms only has {places.Count}. Please add the matching Transform containers.");
            return;
        }

        int turrets = 0, guns = 0;
        for (int i = 0; i < groups.Count; i++)
        {
            SimpleVehicleFireSystemParameter group = groups[i];
            if (Fits(i, "simpleTurrets", "turret", group.simpleTurrets.Count, places[i].simpleTurretTransforms.Count))
            {
                foreach (SimpleTurretTransform place in places[i].simpleTurretTransforms)
                    CreateTurret(group, place.turret, place.gun, place.dym, GuidAt(guids.simpleFireTurretGuids, turrets++));
            }

            if (Fits(i, "simpleFirePoints", "fire point", group.simpleFirePoints.Count, places[i].simpleFirePointTransforms.Count))
            {
                foreach (SimpleFirePointTransform place in places[i].simpleFirePointTransforms)
                    RegisterTankFire(CreateTankFire(group, place.ffPoint, place.fireEffectPoint, place.fireDym), GuidAt(guids.simpleFireGunGuids, guns++));
            }
        }

        bool Fits(int group, string list, string kind, int wanted, int found)
        {
            if (wanted == found)
                return true;

            GameLog.Error(LogModule.Vehicle, $"[{VehicleName}] SimpleFireSystem[{group}] {list} count mismatch: parameter.{list}={wanted}, transform.{list.TrimEnd('s')}Transforms={found}. Skipping this {kind} group.");
            return false;
        }
    }

    private TankFire CreateTankFire(ITankFireParamProvider provider, Transform? ffPoint, Transform? fireEffectPoint, Transform? gunDym) =>
        CreateTankFire(provider, new TankFireConfig { ffPoint = ffPoint, fireEffectPoint = fireEffectPoint, gunDym = gunDym, fireRecoilPoint = ffPoint });

    private TankFire CreateTankFire(ITankFireParamProvider provider, TankFireConfig config)
    {
        config.initSystem = this;
        config.fireIndex = _fireSystemIndex;
        config.tankFireParamProvider = provider;
        config.isExtraTurret = _fireSystemIndex != 0;
        config.isAutoCalculateGravity = CurPlayerStateParam.vehicleType == VehicleType.SPG;
        _fireSystemIndex++;
        TankFire gun = RecycleClassManager.Get<TankFire>();
        gun.Init(config);
        return Entity!.Add(gun);
    }

    private void RegisterTankFire(TankFire gun, string guid)
    {
        if (guid.Length > 0)
            vehicleComponents.tankFireGuids.Add(gun, guid);
        vehicleComponents.tankfireList.Add(gun);
        vehicleComponents.indexTankFireMap[gun.GetIndex()] = gun;
    }

    private void CreateTurret(ITurretParamProvider provider, Transform? turretNode, Transform? gun, Transform? dym, string guid)
    {
        TurretController turret = RecycleClassManager.Get<TurretController>();
        turret.Init(new TurretControllerConfig
        {
            turretTransform = turretNode,
            gunTransform = gun,
            dymTransform = dym,
            turretParamProvider = provider,
            baseInitSystem = this
        });
        Entity!.Add(turret);
        if (guid.Length > 0)
            vehicleComponents.turretControllerGuids.Add(turret, guid);
        vehicleComponents.turretControllerList.Add(turret);
    }

    /// <summary>First thing in the wiring: plates and modules learn whose they are.</summary>
    private void WireArmour()
    {
        vehicleComponents.damageStickManager = Entity!.Add<VehicleDamageStickManager>();
        for (int i = 0; i < vehicleComponents.HitBoxes.Count; i++)
        {
            vehicleComponents.HitBoxes[i].Initialized(this, resetTags: true);
            vehicleComponents.HitBoxes[i].SetIndex(i);
        }

        for (int i = 0; i < referenceManager!.InternalModules.Count; i++)
        {
            referenceManager.InternalModules[i].Initialize(this);
            referenceManager.InternalModules[i].SetIndex(i);
        }
    }

    /// <summary>Last thing in the wiring: further muzzles and the gunners' points of view.</summary>
    private void WireFireSystems()
    {
        foreach (TankFireTransform place in referenceManager!.tankFireTransforms)
        {
            if (GetVehicleModuleByGuid(place.guid) is TankFire gun)
                gun.fireTransforms.Add(new TankFireTransformInstance(place.ffPoint, place.fireEffectPoint, place.gunDym));
            else
                GameLog.Error(LogModule.Vehicle, $"Failed to bind fire transform to {place.guid} due to mis-match module type");
        }

        foreach (SubZoomPointTransform place in referenceManager.subZoomPointTransforms)
        {
            if (GetVehicleModuleByGuid(place.guid) is TankFire gun)
                gun.gunnerTransformProvider = () => place.zoomPointType == ESubZoomPointType.CustomPoint ? place.customZoomPoint : gun.GetFFPoint();
        }
    }

    /// <summary>After the wiring, just before the body is free.</summary>
    private void CreateTurretActions()
    {
        foreach (TurretController turret in vehicleComponents.turretControllerList)
            turret.CreateActionComponents();
    }

    /// <summary>Everything ticks by now: guns find their turrets, and modules what they drive.</summary>
    private void LinkFireSystems()
    {
        foreach (TankFire gun in vehicleComponents.tankfireList)
            gun.turretController = TurretAbove(gun.GetFFPoint()) ?? gun.turretController;
        vehicleComponents.tankFireFireGroupManager.Refresh(vehicleComponents.tankfireList);
        if (!CanEnableModule())
            return;

        VehicleModuleDefaultBinding.BindVehicle(this);
        VehicleModuleManager manager = RecycleClassManager.Get<VehicleModuleManager>();
        manager.Init(new VehicleModuleManagerConfig { Vehicle = this });
        ModuleManager = manager;
        Entity!.Add(manager);
    }

    /// <summary>The nearest turret that carries a point.</summary>
    private TurretController? TurretAbove(Transform? point)
    {
        for (Transform? at = point; at is not null && at != InstanceMesh!.Transform; at = at.Parent)
        {
            if (vehicleComponents.turretControllerList.LastOrDefault(turret => turret.turretTransform == at) is { } turret)
                return turret;
        }

        return null;
    }

    /// <summary>What the guns, the crew and the vehicle itself keep doing as long as it lives.</summary>
    private void AddStandingBuffs()
    {
        if (ModuleManager is { } modules && modules.TryGetAmmoManager(out VehicleModuleAmmoManager? racks))
        {
            racks.RefreshTankFiresAmmo();
            foreach (VehicleModuleAmmoHolder holder in racks.ammoHolderMap.Values.Where(static holder => holder.maxReadyAmmoCapacity > 0))
                VehicleBuffContainer!.AddBuff(new VehicleAutoCheckSupplyRackBuff(holder));
        }

        if (groundType == EGroundControlType.TrackController && (IsLocalPlayer() || GameDataManager.OfflineMode.Get()))
            VehicleBuffContainer!.AddBuff(RecycleClassManager.Get<VehicleAntiRollBuff>());
    }

    private static string GuidAt(VehicleModuleGuid[] guids, int index) => index < guids.Length ? guids[index].guid : "";
}
