/*
 * Ties the X-ray toggle to the game mode's xRayMode and narrows what the camera draws while it is
 * on. A click only sets xRayMode; the listener on that value then updates the toggle and the
 * culling mask, so changes made elsewhere have the same effect. Deactivation removes the override,
 * as the camera may outlive this panel.
 */
namespace Vantrel.Core.VehicleWorkshop;

/// <summary>X-ray view: shows only plates, modules and gizmos.</summary>
public sealed class VehicleWorkshopXrayUIComponent : VehicleWorkshopUIComponent
{
    /// <summary>
    /// One bit for each visible layer: shifts bind tighter than the bitwise or, so layers 3 and 5,
    /// for instance, would give 8 | 32 = 40.
    /// </summary>
    private const int XRayViewMask = 1 << SceneLayers.HitBoxLayer | 1 << SceneLayers.InternalHitBoxLayer | 1 << SceneLayers.GizmoLayer;

    /// <summary>
    /// Looked up at each use, and null without a living camera, in which case the callers do
    /// nothing.
    /// </summary>
    private CameraCullingMaskComponent? Mask => gameMode.FreeCamSystem?.RenderCamera is { } camera && camera.Exists() ? CameraCullingMaskComponent.Of(camera) : null;

    public override void OnActivate()
    {
        view.XRayToggle.SetQuietly(gameMode.xRayMode.Get());
        view.XRayToggle.Changed += gameMode.xRayMode.Set;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(gameMode.xRayMode, OnXRayModeChanged);
    }

    public override void BindL10n() => view.XRayToggle.Content = LocalizationManager.Get("XRay");

    public override void OnDeactivate()
    {
        Mask?.ClearOverride();
        base.OnDeactivate();
    }

    private void OnXRayModeChanged(bool before, bool isOn)
    {
        view.XRayToggle.SetQuietly(isOn);
        if (isOn)
            Mask?.SetOverride(XRayViewMask);
        else
            Mask?.ClearOverride();
    }
}
