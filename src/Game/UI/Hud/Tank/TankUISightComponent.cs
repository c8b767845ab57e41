/*
 * Turns touch input on the sight into events and calls on the controller and camera. The elevate
 * and depress controls both end in ElevateGun, which scales their speed by the player's typed
 * ratio and dispatches a GunElevationChangeEvent. Zoom changes decide which of the sight buttons
 * are visible.
 */
namespace Vantrel.Core;

/// <summary>Touch controls of the sight: setting the range, by hand or by the crew, and switching between sight and binoculars.</summary>
public sealed class TankUISightComponent : TankUIComponent
{
    /// <summary>Change per second, as a fraction of the shell's drop at 500 m.</summary>
    private const float ElevationSpeed = 0.015f * 60;

    /// <summary>
    /// Multiplier for ElevateGun; stays 1 until a readable number is typed.
    /// </summary>
    private float ratio = 1;

    public override void OnActivate()
    {
        base.OnActivate();
        view.autoChangeFireAngle.IsVisible = !GameDataManager.DispersionMode;
        ShowKey(view.setSightDirectionShortKey, InputActionManager.Instance.gameControl.Ground.MainGunFire);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        view.gunElevate.OnValueChanged += ElevateGun;
        view.gunDepress.OnValueChanged += speed => ElevateGun(-speed);
        view.gunElvateRatio.Changed += OnRatioInputChanged;
        OnClick(view.gunReset, VtrEventManager.FastDispatchEvent<GunElevationResetEvent>);
        OnClick(view.autoChangeFireAngle, () => controller?.AutoChangeFireAngle());
        OnClick(view.setSightDirection, () => (playerCamera?.GetCurrentCameraModule() as ISetSightDirection)?.SetSightDirection());
        OnClick(view.toggleZoomType, () => playerCamera?.Zoom!.ToggleCameraZoomType());
        OnZoom(HandleZoomStateChanged);
    }

    private void ElevateGun(float speed)
    {
        GunElevationChangeEvent change = RecyclableVtrEvent.Get<GunElevationChangeEvent>();
        // The frame time makes the change independent of frame rate: ratio 1, speed 1 and 0.02 s
        // give 0.9 * 0.02 = 0.018.
        change.Delta = ratio * speed * ElevationSpeed * GameTime.Delta;
        VtrEventManager.DispatchEvent(change);
    }

    private void OnRatioInputChanged(string text)
    {
        // Unreadable text keeps the last valid ratio.
        if (NumberScrubControl.TryRead(text, out float typed))
            ratio = typed;
    }

    private void HandleZoomStateChanged(CameraState state)
    {
        view.toggleZoomType.IsVisible = state.isInZoom;
        // Comparing with false also hides the button when there is no player controller.
        view.setSightDirection.IsVisible = state.isInZoom && PawnPlayerController?.CanUserControlGun() == false;
    }
}
