namespace Vantrel.Core;

// Adds the exhaust smoke of a vehicle.
public sealed partial class VehicleInitSystem
{
    private void AddEngineSmoke()
    {
        if (vehicleTextData!.isEngineSmokeHidden)
            return;

        Entity!.Add<VehicleEngineSmokeComponent, VehicleEngineSmokeConfig>(new() { vehicle = this });
    }
}
