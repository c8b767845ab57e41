namespace Vantrel.Core;

public struct VehicleRadarInputComponentConfig
{
    public VehicleInitSystem? vehicleInitSystem;
}

/// <summary>The player's keys for a vehicle's radar.</summary>
public sealed class VehicleRadarInputComponent : GameComponent<VehicleRadarInputComponentConfig>, IPawnInputBinding
{
    public void BindPlayerInput(PlayerInputBinder binder)
    {
        if (Config.vehicleInitSystem!.GetRadarSystem() is not { } radar)
            return;

        GameControl.RadarActions keys = InputActionManager.Instance.gameControl.Radar;
        binder.BindPerformed(keys.RadarToggle, _ => radar.Toggle());
        binder.BindPerformed(keys.RadarSwitchMode, _ => radar.SwitchWorkMode());
        binder.BindPerformed(keys.RadarSwitchSignal, _ => radar.SwitchSignalMode());
        binder.BindPerformed(keys.RadarLock, _ => radar.LockTarget());
        binder.BindPerformed(keys.RadarSelectTarget, _ => radar.CycleSelectTarget());
        binder.BindPerformed(keys.RadarCycleRange, _ => radar.CycleDisplayRange());
        binder.BindPerformed(keys.RadarACM, _ => radar.SetACM());
        binder.BindPerformed(keys.ChaffDeploy, _ => radar.DeployChaff());
    }
}
