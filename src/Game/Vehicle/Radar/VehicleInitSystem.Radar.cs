/*
 * Creates a vehicle's radar from its data, ticks it each frame while the vehicle is alive, and
 * attaches the component that binds its keys.
 */
namespace Vantrel.Core;

// The radar of a vehicle.
public sealed partial class VehicleInitSystem
{
    public override BaseRadarSystem? GetRadarSystem() => vehicleComponents.groundAARadarSystem;

    protected override void OnFrame(float dt)
    {
        if (IsAlive)
            vehicleComponents.groundAARadarSystem?.Tick(dt);
    }

    private void CreateRadar(GroundAARadarData data)
    {
        // Returning here assigns no radar; while that field is null, OnFrame skips the tick and
        // BindPlayerInput binds nothing.
        if (!data.hasRadar)
            return;

        vehicleComponents.groundAARadarSystem = new GroundAARadarSystem(this, data);
        vehicleComponents.groundAARadarSystem.Activate();
    }

    private void AddRadarKeys() => Entity!.Add<VehicleRadarInputComponent, VehicleRadarInputComponentConfig>(new() { vehicleInitSystem = this });
}
