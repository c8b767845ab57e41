namespace Vantrel.Core;

/// <summary>Units that belong to no participant of the battle.</summary>
public static class SpawnVehicleAPI
{
    /// <summary>Lets the player fly around and watch, beginning here.</summary>
    public static FreeCameraInitSystem CreateFreeCamera(Vector3 position, Quaternion rotation) => CreateVehicleUtility.CreateFreeCamera(position, rotation);
}
