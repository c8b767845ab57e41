namespace Vantrel.Core;

/// <summary>A mode in which a lost vehicle cannot be used again at once.</summary>
public interface ICaptureZoneCoolDown
{
    /// <summary>Seconds until the player may enter the battle with this vehicle again; 0 if that is now.</summary>
    float GetVehicleCoolDownRemaining(VehicleInfo vehicle);
}
