namespace Vantrel.Core;

/// <summary>
/// A drone with its guns and turrets, inactive until it is sent up. They belong to the vehicle's entity, but join its list of guns only
/// for a flight.
/// </summary>
public sealed class WeaponSupportVisualRig : IDisposable
{
    private readonly Lifetime _load = new();
    private BundlePoolRef _assetRef;

    /// <summary>The drone; null while none is loaded.</summary>
    public WeaponSupportMonoComponent? Component { get; private set; }
    /// <summary>Guns and turrets with their guids.</summary>
    public Dictionary<TankFire, string> FireMap { get; } = [];
    public Dictionary<TurretController, string> TurretMap { get; } = [];

    public async Task Load(WeaponSupportSkillConfig config, VehicleInitSystem vehicle)
    {
        Dispose();
        if (config.GetVisualAssetPath() is not { Length: > 0 } name)
            return;

        CancellationToken token = _load.Begin();
        BundlePoolRef model = await BundlePoolManager.Instance.LoadAsset(name, token);
        if (!model.IsValid())
            return;

        if (token.IsCancellationRequested)
        {
            BundlePoolManager.Instance.ReleaseAsset(model);
            return;
        }

        _assetRef = model;
        Component = model.go!.Get<WeaponSupportMonoComponent>();
        if (Component is { } drone)
            Arm(drone, vehicle);
        model.go.Active = false;
    }

    /// <summary>Adds the drone's guns and turrets to those of the vehicle.</summary>
    public void Join(VehicleInitSystem vehicle)
    {
        // Add the turrets first, so that the guns find them.
        foreach ((TurretController turret, string guid) in TurretMap)
            vehicle.RegisterTurretController(turret, guid);
        foreach ((TankFire gun, string guid) in FireMap)
        {
            gun.ResetAllStatus();
            gun.gunnerTransformProvider = () => Component?.customZoomPoint;
            vehicle.RegisterTankFire(gun, guid, isInitialStage: false);
        }
    }

    public void Leave(VehicleInitSystem vehicle)
    {
        foreach (TankFire gun in FireMap.Keys)
            vehicle.UnRegisterTankFire(gun);
        foreach (TurretController turret in TurretMap.Keys)
            vehicle.UnregisterTurretController(turret);
    }

    public void Dispose()
    {
        _load.End();
        foreach (TurretController turret in TurretMap.Keys)
        {
            // Restore the rest pose, since the next user of the pooled model assumes that the model is in this pose.
            if (turret.turretTransform is { Object.IsGone: false } pivot)
                pivot.LocalRotation = turret.InitialTrans.localRotation * Turn.Euler(0, -turret.turretParams.offset, 0);
            turret.baseInitSystem?.RemoveDynamicDataPatcher(turret);
        }

        foreach (GameComponent part in FireMap.Keys.Concat<GameComponent>(TurretMap.Keys))
        {
            if (part.Entity is { State: not EntityState.Destroyed } entity)
                entity.Remove(part);
        }

        if (_assetRef.IsValid())
            BundlePoolManager.Instance.ReleaseAsset(_assetRef);
        FireMap.Clear();
        TurretMap.Clear();
        (_assetRef, Component) = (BundlePoolRef.Empty, null);
    }

    private void Arm(WeaponSupportMonoComponent drone, VehicleInitSystem vehicle)
    {
        VehicleVfxWarmup.Warm(drone.fireSystemParameters);
        vehicle.ProcessSimpleFireSystem(drone.rigidBody, drone.fireSystemParameters, drone.fireSystemTransforms,
            drone.simpleFireTurretGuids, drone.simpleFireGunGuids, FireMap.Add, TurretMap.Add);

        foreach (TurretController turret in TurretMap.Keys)
            turret.IsOnDrone = true;
        foreach ((TankFire gun, string guid) in FireMap)
        {
            foreach (TankFireTransform barrel in drone.tankFireTransforms.Where(barrel => barrel.guid == guid))
                gun.fireTransforms.Add(new TankFireTransformInstance(barrel.ffPoint, barrel.fireEffectPoint, barrel.gunDym));
        }
    }
}
