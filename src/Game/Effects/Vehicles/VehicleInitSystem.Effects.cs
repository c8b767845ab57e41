namespace Vantrel.Core;

// What a vehicle leaves behind as it drives.
public sealed partial class VehicleInitSystem
{
    private void AddEngineSmoke()
    {
        if (vehicleTextData!.isEngineSmokeHidden)
            return;

        Entity!.Add<VehicleEngineSmokeComponent, VehicleEngineSmokeConfig>(new() { vehicle = this });
    }
}
