namespace Vantrel.Core;

/// <summary>What is left of the charge, if the main gun has one.</summary>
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
