/*
 * Follows gameMode.isApplyingRuleChanges, at each change of which RefreshApplying restarts the
 * wait and sets the mask. For a full rebuild the mask blocks clicks at once, but the dimming waits
 * for ShowDelay, as does the notice for any change. Update counts that time and then turns the
 * spinner.
 */
namespace Vantrel.Core.VehicleWorkshop;

/// <summary>
/// Blocks clicks during a full rebuild of the vehicle, and shows a notice during slow changes. Most changes are immediate and must not
/// cause flicker.
/// </summary>
public sealed class VehicleWorkshopLoadingUIComponent : VehicleWorkshopUIComponent, IUpdatable
{
    private const float ShowDelay = 0.35f;
    private const string MaskDimClass = "vw-loading-mask--dim";

    private Spinner _spinner = null!;
    private bool _applying;
    private float _waited;

    public override void OnActivate()
    {
        _spinner = new Spinner(view.LoadingSpinner);
        SetVisible(view.LoadingToast, false);
        RefreshApplying();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(gameMode.isApplyingRuleChanges, (_, _) => RefreshApplying());
    }

    public override void BindL10n() => view.LoadingLabel.Text = LocalizationManager.Get("LoadingDIY");

    public void Update(float dt)
    {
        if (!_applying)
            return;

        // With a dt of 0.1, the fourth update reaches 0.4 and shows the notice, and the spinner
        // turns from the fifth on.
        if (_waited < ShowDelay)
        {
            _waited += dt;
            if (_waited < ShowDelay)
                return;

            SetVisible(view.LoadingToast, true);
            view.LoadingMask.Classes.Set(MaskDimClass, gameMode.isFullRebuilding.Get());
            return;
        }

        _spinner.Update();
    }

    private void RefreshApplying()
    {
        (_applying, _waited) = (gameMode.isApplyingRuleChanges.Get(), 0);
        SetVisible(view.LoadingMask, _applying && gameMode.isFullRebuilding.Get());
        if (_applying)
            return;

        // The dimming goes as well, so the next rebuild starts with a clear mask.
        view.LoadingMask.Classes.Remove(MaskDimClass);
        SetVisible(view.LoadingToast, false);
    }
}
