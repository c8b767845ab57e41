/*
 * Passes touch input to the player's camera and shows its state on the sliders. Input goes
 * straight to the camera, while QuarterTick and zoom changes bring its values back. The distance
 * slider holds nearness from 0 to 1, so it runs opposite to the distance itself. One slider is
 * visible at a time: zoom in the sight, distance outside it.
 */
namespace Vantrel.Core;

/// <summary>Camera controls on a touch screen: sight on or off, zoom and camera distance. Up is nearer on both sliders.</summary>
public sealed class TankUIMobileCameraComponent : TankUIComponent, IQuarterTickable
{
    public override void OnActivate()
    {
        base.OnActivate();
        view.cameraToggle.IsVisible = playerCamera?.HasExtraCameraController() == true;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        // The setting chooses whether the sight reacts when the finger goes down or when it lifts.
        // One event is connected, as both would toggle twice in one tap.
        if (CommonDataManager.Instance.GetControlSetting().zoomPressType == EPressOption.press_down)
            view.openFireCross.OnPressUI += OnOpenFireCrossPressed;
        else
            view.openFireCross.OnLifted += OnOpenFireCrossClicked;

        view.zoomSlider.Changed += level => playerCamera?.Zoom!.ZoomChange((int)level);
        view.camDistanceSlider.Changed += OnCameraDistanceChanged;
        OnClick(view.thermalVision, () => playerCamera?.ToggleThermalVision());
        OnClick(view.cameraToggle, () => playerCamera?.ToggleCameraController());
        OnZoom(OnZoomStateChanged);
    }

    /// <summary>Updates the sliders, as other views and the settings can also change the camera distance.</summary>
    public void QuarterTick(float interval) => RefreshSliders();

    private void RefreshSliders()
    {
        if (playerCamera is not { } camera || !view.android.IsVisible)
            return;

        float range = camera.maxDistance - camera.minDistance;
        // With limits of 5 and 25, a distance of 10 gives (25 - 10) / 20 = 0.75. Equal limits give
        // 0 instead of a division by zero. SetQuietly is used because the slider follows the
        // camera here, whereas Changed writes to it.
        view.camDistanceSlider.SetQuietly(range > 0 ? (camera.maxDistance - camera.commonInput.distance) / range : 0);
        view.zoomSlider.SetQuietly(camera.Input!.zoomInput.zoom);
    }

    private void OnOpenFireCrossPressed(PressUIController button, bool isPressed)
    {
        // The event also reports the release, which would toggle the sight straight back.
        if (isPressed)
            OnOpenFireCrossClicked();
    }

    private void OnOpenFireCrossClicked() => playerCamera?.ToggleZoomState();

    private void OnCameraDistanceChanged(float nearness)
    {
        // The inverse of RefreshSliders: with limits of 5 and 25, a nearness of 0.75 gives a
        // distance of 10.
        if (playerCamera is { } camera)
            camera.commonInput.distance = float.Lerp(camera.maxDistance, camera.minDistance, nearness);
    }

    private void OnZoomStateChanged(CameraState state)
    {
        view.zoomSlider.IsVisible = view.elevation.IsVisible = state.isInZoom;
        view.camDistanceSlider.IsVisible = !state.isInZoom;
        view.openFireCross.Classes.Set("g-selected", state.isInZoom);
        // Depends on the sight in use, so it is worked out again at each zoom change.
        view.thermalVision.IsVisible = GameDataManager.isRPN && PawnPlayerController?.HasThermalVision(state.zoomType) == true;
        // Updates the slider that has just appeared now, not at the next QuarterTick.
        RefreshSliders();
    }
}
