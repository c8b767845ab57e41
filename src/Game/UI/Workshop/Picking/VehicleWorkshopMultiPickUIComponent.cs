/*
 * Combines the Shift key and an on-screen button into the shared flag gameMode.isMultiSelectHeld,
 * which other components read when the player picks something. Each input changes its own field,
 * then RefreshHeld writes the result to the flag, and a listener on the flag updates the button's
 * highlight.
 */
using Avalonia.Input;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Multiple selection: while Shift is held or the button is on, each pick adds or removes an element.</summary>
public sealed class VehicleWorkshopMultiPickUIComponent : VehicleWorkshopUIComponent
{
    /// <summary>
    /// Kept apart so that one input does not cancel the other: with the button on, pressing and
    /// releasing Shift leaves multiple selection on.
    /// </summary>
    private bool _shiftHeld, _toggled;

    private static InputAction Shift => InputActionManager.Instance.menuControl.Menu.LeftShift;

    public override void OnActivate()
    {
        view.MultiPickButton.PointerPressed += OnPressed;
        view.MultiPickButton.PointerReleased += static (_, e) => e.Handled = true;
        RefreshLayout();
        RefreshActive();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        ListenToKey(Shift, _ => SetShift(true));
        Listen(() => Shift.Canceled += OnShiftUp, () => Shift.Canceled -= OnShiftUp);
        Listen(gameMode.CurEditType, (_, _) => RefreshLayout());
        Listen(gameMode.isMultiSelectHeld, (_, _) => RefreshActive());
        Listen<MobileLayoutChangedEvent>(_ => RefreshLayout());
    }

    public override void BindL10n() => view.MultiPickLabel.Text = LocalizationManager.Get("MultiplePick");

    public override void OnDeactivate()
    {
        (_shiftHeld, _toggled) = (false, false);
        // The flag belongs to gameMode and outlives this component's activation, so it must be
        // cleared here.
        gameMode.isMultiSelectHeld.Set(false);
        base.OnDeactivate();
    }

    private void OnPressed(object? sender, PointerPressedEventArgs e)
    {
        e.Handled = true;
        _toggled = !_toggled;
        RefreshHeld();
    }

    private void OnShiftUp(InputActionContext context) => SetShift(false);

    private void SetShift(bool isHeld)
    {
        _shiftHeld = isHeld;
        RefreshHeld();
    }

    private void RefreshLayout()
    {
        bool isSeen = IsMobileMode || gameMode.CurEditType.Get() == EEditType.Plyform;
        SetVisible(view.MultiPickButton, isSeen);
        if (isSeen || !_toggled)
            return;

        // A hidden button could not be switched off by the player, so its state is dropped with
        // it. Shift, if held, still counts.
        _toggled = false;
        RefreshHeld();
    }

    private void RefreshHeld() => gameMode.isMultiSelectHeld.Set(_shiftHeld || _toggled);
    private void RefreshActive() => view.MultiPickButton.Classes.Set(SelectedClass, gameMode.isMultiSelectHeld.Get());
}
