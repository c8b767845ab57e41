namespace Vantrel.Core;

/// <summary>Switches the views through armour: one's own modules, and the picture of a shell's way through a vehicle.</summary>
public static class XRayLayerVisibility
{
    static XRayLayerVisibility() => CameraCullingMaskComponent.LayerFlagsChanged += static () =>
    {
        if (RPNQualityManager.IsValid)
            RPNQualityManager.Instance.SetXRayAfterPostActive(IsAfterPostPassNeeded);
    };

    public static bool IsAfterPostPassNeeded => IsXRayLayerVisible || CameraCullingMaskComponent.IsLayerForcedOnAnyCamera(SceneLayers.InternalReplay);
    public static bool IsXRayLayerVisible => CameraCullingMaskComponent.IsLayerForcedOnAnyCamera(SceneLayers.XRay);

    public static void Set(Camera? camera, int layer, bool visible)
    {
        if (camera.Exists())
            CameraCullingMaskComponent.Of(camera).SetLayerForced(layer, visible);
    }

    public static void Release(Camera? camera)
    {
        Set(camera, SceneLayers.XRay, visible: false);
        Set(camera, SceneLayers.InternalReplay, visible: false);
    }
}
