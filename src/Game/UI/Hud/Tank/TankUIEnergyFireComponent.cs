namespace Vantrel.Core;

/// <summary>Remaining energy of the main gun, if it uses any.</summary>
public sealed class TankUIEnergyFireComponent : TankUIComponent, IUpdatable
{
    public void Update(float dt)
    {
        var energy = VehicleComponents.mainTankFire?.ReloadPlugin as EnergyReloadPlugin;
        view.fireEnergyBar.IsVisible = energy is not null;
        if (energy is { FireConfig.totalEnergy: > 0 })
            view.fireEnergy.Value = energy.CurTotalEnergy / energy.FireConfig.totalEnergy;
    }
}
