namespace Vantrel.Core;

// Scripts of an aircraft.
public sealed partial class FlightInitSystem
{
    private void BindLuaBehavior()
    {
        AttachLuaBehaviors(flightTextData!.vehicleLuaBehaviors);

        // Scripts of the aircraft's parts are attached when it is loaded.
        OnVehicleLoaded.AddListener(() =>
        {
            foreach (FlightFireSystem weapon in flightComponents.fireSystems)
                AttachLuaBehaviors(weapon.fireData.vehicleLuaBehaviors ?? [], "flightFire", weapon);
            foreach (TurretController turret in flightComponents.turretControllers)
                AttachLuaBehaviors(turret.turretParams.vehicleLuaBehaviors, "turretController", turret);
        });
    }
}
