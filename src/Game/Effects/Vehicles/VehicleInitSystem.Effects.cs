namespace Vantrel.Core;

// What a vehicle leaves behind as it drives.
public sealed partial class VehicleInitSystem
{
    private void AddEngineSmoke()
    {
        if (vehicleTextData!.isEngineSmokeHidden)
            return;

        VehicleEngineSmokeComponent smoke = RecycleClassManager.Get<VehicleEngineSmokeComponent>();
        smoke.Init(new VehicleEngineSmokeConfig { vehicle = this });
        Entity!.Add(smoke);
    }
}
