namespace Vantrel.Core;

/// <summary>Mode with a cooldown before a lost vehicle can be used again.</summary>
public interface ICaptureZoneCoolDown
{
    /// <summary>Seconds until the player may enter the battle with this vehicle again; 0 if that is now.</summary>
    float GetVehicleCoolDownRemaining(VehicleInfo vehicle);
}
