/*
 * Groups the ammo racks of a vehicle by gun on activation and gives each gun a
 * VehicleModuleAmmoHolder, which does the actual distribution. AddListeners walks the map that
 * OnActivate fills, so it has to run afterwards; from then on, shots and changed shell counts
 * reach the holders through events. The Refresh methods start the same distribution by hand.
 */
namespace Vantrel.Core;

public struct VehicleModuleAmmoManagerConfig
{
    public VehicleInitSystem? Vehicle;
    public IReadOnlyList<InternalModule>? Modules;
}

/// <summary>Distributes the shells of the guns to the racks of the vehicle, and keeps the visible shells up to date.</summary>
public sealed class VehicleModuleAmmoManager : GameComponent<VehicleModuleAmmoManagerConfig>
{
    /// <summary>The racks of each gun.</summary>
    public Dictionary<TankFire, VehicleModuleAmmoHolder> ammoHolderMap { get; } = [];

    public void RefreshTankFireAmmo(TankFire tankFire)
    {
        if (ammoHolderMap.TryGetValue(tankFire, out VehicleModuleAmmoHolder? holder))
            holder.SpreadShells();
    }

    public void RefreshTankFiresAmmo()
    {
        foreach (VehicleModuleAmmoHolder holder in ammoHolderMap.Values)
            holder.SpreadShells();
    }

    public override void OnActivate()
    {
        base.OnActivate();
        foreach (IGrouping<TankFire?, InternalModule> racks in (Config.Modules ?? []).Where(static module => module._isAmmoShell).GroupBy(GunOf))
        {
            // GroupBy accepts a null key, which collects the racks of a vehicle without guns; a
            // dictionary does not, so they are left out.
            if (racks.Key is { } gun)
                ammoHolderMap.Add(gun, new VehicleModuleAmmoHolder(gun, racks));
        }
    }

    public override void AddListeners()
    {
        base.AddListeners();
        foreach ((TankFire gun, VehicleModuleAmmoHolder holder) in ammoHolderMap)
        {
            Listen(gun.OnFired, holder.OnFired);
            Listen(gun.OnBulletCountChanged, holder.OnBulletCountChanged);
        }
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        ammoHolderMap.Clear();
    }

    /// <summary>
    /// A rack belongs to the first gun among its controlled systems, or else to the vehicle's first
    /// gun, so bind the modules before activation.
    /// </summary>
    private TankFire? GunOf(InternalModule rack) =>
        rack.Component?.ControlledVehicleModule.OfType<TankFire>().FirstOrDefault() ?? Config.Vehicle!.vehicleComponents.tankfireList.FirstOrDefault();
}
