namespace Vantrel.Core;

public struct VehicleLightInputComponentConfig
{
    public VehicleInitSystem? vehicleInitSystem;
}

/// <summary>The switches of a vehicle's lights, for keys and for the menu. Without lights they do nothing.</summary>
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

    /// <summary>At most one side blinks.</summary>
    public void ToggleOneSideBlinker(bool isLeft)
    {
        if (Lights is not { } lights)
            return;

        if (!lights.GetBlinkerManualOn(isLeft) && lights.GetBlinkerManualOn(!isLeft))
            lights.ToggleBlinkerManualOn(!isLeft);
        lights.ToggleBlinkerManualOn(isLeft);
    }

    /// <summary>Off, low, high. The crew only mentions on and off.</summary>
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
