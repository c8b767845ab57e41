/*
 * Forces layers on a camera through its CameraCullingMaskComponent, and reports a layer as visible
 * while at least one live camera forces it.
 */
namespace Vantrel.Core;

/// <summary>Switches the x-ray views: the player's own modules, and a shell's path through a unit.</summary>
public static class XRayLayerVisibility
{
    /// <summary>
    /// Subscribes once, on first use of the class; later changes of forced layers then update the
    /// quality manager.
    /// </summary>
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
        // A layer that is not forced is left alone and raises no event.
        Set(camera, SceneLayers.XRay, visible: false);
        Set(camera, SceneLayers.InternalReplay, visible: false);
    }
}
