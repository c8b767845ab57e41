namespace Vantrel.Core;

public struct VehicleLightInputComponentConfig
{
    public VehicleInitSystem? vehicleInitSystem;
}

/// <summary>Switches a vehicle's lights, by key or menu. Without lights it does nothing.</summary>
public sealed class VehicleLightInputComponent : GameComponent<VehicleLightInputComponentConfig>, IPawnInputBinding
{
    private VehicleLightManagementAttachment? Lights => Entity.Get<VehicleLightManagementAttachment>();

    public void BindPlayerInput(PlayerInputBinder binder)
    {
        GameControl.GroundActions keys = InputActionManager.Instance.gameControl.Ground;
        binder.BindPerformed(keys.ToggleLeftBlinker, _ => ToggleOneSideBlinker(isLeft: true));
        binder.BindPerformed(keys.ToggleRightBlinker, _ => ToggleOneSideBlinker(isLeft: false));
        binder.BindPerformed(keys.ToggleBeam, _ => ToggleBeam());
    }

    /// <summary>Toggles a blinker. Switching it on switches the other side off.</summary>
    public void ToggleOneSideBlinker(bool isLeft)
    {
        if (Lights is not { } lights)
            return;

        if (!lights.GetBlinkerManualOn(isLeft) && lights.GetBlinkerManualOn(!isLeft))
            lights.ToggleBlinkerManualOn(!isLeft);
        lights.ToggleBlinkerManualOn(isLeft);
    }

    /// <summary>Cycles through off and the beams that the vehicle has. The crew only reports on and off.</summary>
    public void ToggleBeam()
    {
        if (Lights is not { } lights)
            return;

        bool wasOn = lights.IsBeamOn;
        lights.ToggleBeam();
        if (lights.IsBeamOn != wasOn)
            CrewVoiceManager.Instance.PlayVoice(CrewVoiceManager.CrewVoiceType.BeamState, CrewVoiceParameters.OnOff(lights.IsBeamOn));
    }
}
