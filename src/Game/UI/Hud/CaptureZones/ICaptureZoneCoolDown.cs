namespace Vantrel.Core;

/// <summary>Mode with a cooldown after the loss of a vehicle.</summary>
public interface ICaptureZoneCoolDown
{
    /// <summary>Seconds until the player may enter the battle with this vehicle; 0 if that is now.</summary>
    float GetVehicleCoolDownRemaining(VehicleInfo vehicle);
}
