using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Switches HUD elements when the player looks through the sight or the binoculars.</summary>
public sealed class TankUICameraComponent : TankUIComponent, ILateUpdatable
{
    public override void OnActivate()
    {
        base.OnActivate();
        var tip = (TextBlock)((Border)view.elevationTip).Child!;
        KeyPrompts.Bind(tip, () => tip.Text = DescribeKeys());
    }

    public override void AddListeners()
    {
        base.AddListeners();
        OnZoom(HandleZoomStateChanged);
    }

    /// <summary>Keeps the readouts beside the sight's marks, which follow the gun.</summary>
    public void LateUpdate(float dt)
    {
        if (view.sight.IsVisible && VehicleComponents.vehicleFireCrossEffect is { } sight)
            CanvasMark.Place(view.sight, sight.LastSightScreenPos.Z < 0 ? CanvasMark.Parked : sight.LastSightScreenPos.AsVector2());
    }

    private static string DescribeKeys()
    {
        GameControl.GroundActions keys = InputActionManager.Instance.gameControl.Ground;
        return InputActionManager.Instance.IsGamePadInHand.Get()
            ? LocalizationManager.Format("ChangeFOV", keys.NextZoom.GetCertainDisplayString())
            : LocalizationManager.Format("ElevationTip", keys.AutoChangeFireAngle.GetCertainDisplayString(),
                keys.GunElevation.PartText("negative"), keys.GunElevation.PartText("positive"), keys.GunElevationReset.GetCertainDisplayString());
    }

    private void HandleZoomStateChanged(CameraState state)
    {
        view.elevationTip.IsVisible = state.isInZoom && !GameDataManager.DispersionMode && !IsMobile && KeyHint.IsEnabled;
        view.sight.IsVisible = state.IsInSight;
        view.pixelMatch.Classes.Set("sight", state.IsInSight);
        view.fFCenter.IsVisible = view.commonReloading.IsVisible = !state.isInZoom;

        // Keep the target's distance visible in the binoculars, which can measure it, too.
        view.commonFireState.IsVisible = !state.IsInSight;
        view.binocular.IsVisible = state.IsInBinocular;
        view.binocular.Hole = view.icons.GetSpriteRes(
            vehicleInitSystem.CurPlayerStateParam.binocularProfile.binocularType == EBinocularType.Rectangle ? "SquareBinocular" : "Binocular");
    }
}
