namespace Vantrel.Core;

// Scripts of an aircraft.
public sealed partial class FlightInitSystem
{
    private void BindLuaBehavior()
    {
        AttachLuaBehaviors(flightTextData!.vehicleLuaBehaviors);

        // Attach the scripts of the parts when the aircraft is loaded, since the parts do not exist before.
        OnVehicleLoaded.AddListener(() =>
        {
            foreach (FlightFireSystem weapon in flightComponents.fireSystems)
                AttachLuaBehaviors(weapon.fireData.vehicleLuaBehaviors ?? [], "flightFire", weapon);
            foreach (TurretController turret in flightComponents.turretControllers)
                AttachLuaBehaviors(turret.turretParams.vehicleLuaBehaviors, "turretController", turret);
        });
    }
}
