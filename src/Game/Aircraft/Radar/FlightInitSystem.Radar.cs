/*
 * Gives an aircraft its optional radar: CreateRadar stores it in the flight components, and
 * OnFrame advances it from there while the aircraft is alive.
 */
namespace Vantrel.Core;

public sealed partial class FlightComponents
{
    public FlightRadarSystem? radarSystem;
}

// The radar of an aircraft.
public sealed partial class FlightInitSystem
{
    public override BaseRadarSystem? GetRadarSystem() => flightComponents.radarSystem;

    protected override void OnFrame(float dt)
    {
        if (IsAlive)
            flightComponents.radarSystem?.Tick(dt);
    }

    private void CreateRadar(FlightRadarData data)
    {
        // The field then stays null, so OnFrame skips it and GetRadarSystem returns null.
        if (!data.hasRadar)
            return;

        flightComponents.radarSystem = new FlightRadarSystem(this, data);
        flightComponents.radarSystem.Activate();
    }

    private void AddRadarKeys() => Entity!.Add<FlightRadarInputComponent, FlightRadarInputComponentConfig>(new() { flightInitSystem = this });
}
