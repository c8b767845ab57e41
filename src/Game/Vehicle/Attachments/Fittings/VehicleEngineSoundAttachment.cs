namespace Vantrel.Core;

/// <summary>Sound of a second engine besides that of the drive, such as a turbine or a fan.</summary>
[StoredName("VehicleEngineSoundAttachment")]
public sealed class VehicleEngineSoundAttachment : UniversalVehicleAttachment
{
    public VehicleEngineSndxSoundData? soundData;

    public override string GetPackageName() => "com.Velmora.EngineSound";

    public override void Initialize(VehicleInitSystem owner)
    {
        base.Initialize(owner);
        if (soundData is not null)
        {
            owner.Entity!.Add<EngineSndxSoundModule, EngineSndxSoundModuleConfig>(
                new() { soundData = soundData, vehicle = owner, controller = owner.vehicleComponents.vehicleController });
        }
    }
}
