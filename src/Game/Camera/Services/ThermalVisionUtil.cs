namespace Vantrel.Core;

/// <summary>Switches the thermal vision of a camera.</summary>
public static class ThermalVisionUtil
{
    /// <summary>The profile last applied by <see cref="ToggleThermal"/>.</summary>
    public static ThermalVisionProfile? ActiveProfile { get; private set; }

    /// <summary>Compiles the shaders of thermal sights in advance, so that this does not happen in the middle of a duel.</summary>
    public static void Prepare()
    {
        RenderPipeline pipeline = SceneHost.Current.Service<RenderPipeline>();
        pipeline.Prewarm(RenderProfile.Thermal);
        pipeline.WarmAsync([new Material(Shaders.Get("Hidden/Nightvision"))]).Forget("Preparing the thermal sight");
    }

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
