namespace Vantrel.Core;

/// <summary>Lets a camera see warmth in place of light.</summary>
public static class ThermalVisionUtil
{
    /// <summary>How the last picture of this kind is coloured.</summary>
    public static ThermalVisionProfile? ActiveProfile { get; private set; }

    public static void ToggleThermal(Camera? camera, bool state, ThermalVisionProfile? profile)
    {
        if (!camera.Exists())
            return;

        ActiveProfile = profile;
        if (state)
            CameraRendererSlotComponent.Of(camera).SetOverride(ECameraRendererSlot.Thermal);
        else
            CameraRendererSlotComponent.Of(camera).ClearOverride();
        CameraPipelineBinder.SetRenderShadows(camera, !state);
    }
}
