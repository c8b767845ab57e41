/*
 * Connects the radar input actions to the methods of the radar that the configured vehicle has
 * when BindPlayerInput runs; KeysOf supplies the pairs.
 */
namespace Vantrel.Core;

public struct VehicleRadarInputComponentConfig
{
    /// <summary>
    /// Must be set before BindPlayerInput, which dereferences it.
    /// </summary>
    public VehicleInitSystem? vehicleInitSystem;
}

/// <summary>Binds the player's keys to a vehicle's radar.</summary>
public sealed class VehicleRadarInputComponent : GameComponent<VehicleRadarInputComponentConfig>, IPawnInputBinding
{
    public void BindPlayerInput(PlayerInputBinder binder)
    {
        // Looked up once per binding, so a radar created later gets no keys until this runs again.
        if (Config.vehicleInitSystem!.GetRadarSystem() is not { } radar)
            return;

        foreach ((InputAction key, Action work) in KeysOf(radar))
            binder.BindPerformed(key, _ => work());
    }

    /// <summary>The action of each key, for vehicles and aircraft.</summary>
    internal static (InputAction Key, Action Work)[] KeysOf(BaseRadarSystem radar)
    {
        GameControl.RadarActions keys = InputActionManager.Instance.gameControl.Radar;
        // Each delegate is bound to this radar instance, which the callbacks therefore keep
        // calling.
        return
        [
            (keys.RadarToggle, radar.Toggle), (keys.RadarSwitchMode, radar.SwitchWorkMode), (keys.RadarSwitchSignal, radar.SwitchSignalMode),
            (keys.RadarLock, radar.LockTarget), (keys.RadarSelectTarget, radar.CycleSelectTarget), (keys.RadarCycleRange, radar.CycleDisplayRange),
            (keys.RadarACM, radar.SetACM), (keys.ChaffDeploy, radar.DeployChaff)
        ];
    }
}
