/*
 * Scales the shared radar's detection probability for lower targets, and binds the pilot's keys to
 * the configured aircraft's radar.
 */
namespace Vantrel.Core;

/// <summary>Radar of an aircraft. In pulse mode, lower targets are hard to separate from the ground behind them.</summary>
public sealed class FlightRadarSystem(FlightInitSystem initSystem, FlightRadarData data) : BaseRadarSystem
{
    /// <summary>
    /// Read once at construction, so the aircraft's mesh must exist by then.
    /// </summary>
    public override Transform RadarTransform { get; } = initSystem.InstanceMesh!.Transform;
    public override BaseInitSystem InitSystem => initSystem;
    public override IRadarData Data => data;

    protected override float ComputeDetectionProbability(BaseInitSystem target, float distance)
    {
        // Compares world heights only: with a penalty of 0.8, a base probability of 0.5 becomes
        // 0.1 for a lower target.
        bool looksDown = SignalMode == ERadarSignalMode.Pulse && target.GetPosition().Y < RadarTransform.Position.Y;
        return base.ComputeDetectionProbability(target, distance) * (looksDown ? 1 - data.lookDownPenalty : 1);
    }
}

public struct FlightRadarInputComponentConfig
{
    public FlightInitSystem? flightInitSystem;
}

/// <summary>Binds the pilot's keys to the radar.</summary>
public sealed class FlightRadarInputComponent : GameComponent<FlightRadarInputComponentConfig>, IPawnInputBinding
{
    public void BindPlayerInput(PlayerInputBinder binder)
    {
        // The radar is looked up only here, so one created after binding gets no keys.
        if (Config.flightInitSystem!.GetRadarSystem() is not { } radar)
            return;

        foreach ((InputAction key, Action work) in VehicleRadarInputComponent.KeysOf(radar))
            FlightControlInputComponent.BindKey(binder, key, work);
    }
}
