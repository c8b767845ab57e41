namespace Vantrel.Core;

// What scripts add to an aircraft.
public sealed partial class FlightInitSystem
{
    private void BindLuaBehavior()
    {
        AttachLuaBehaviors(flightTextData!.vehicleLuaBehaviors);

        // Those of its parts find it ready.
        OnVehicleLoaded.AddListener(() =>
        {
            foreach (FlightFireSystem weapon in flightComponents.fireSystems)
                AttachLuaBehaviors(weapon.fireData.vehicleLuaBehaviors ?? [], "flightFire", weapon);
            foreach (TurretController turret in flightComponents.turretControllers)
                AttachLuaBehaviors(turret.turretParams.vehicleLuaBehaviors, "turretController", turret);
        });
    }
}
