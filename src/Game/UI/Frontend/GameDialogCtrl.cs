/*
 * Asks one question at a time, by text input or by confirmation, and shows short notices that run
 * independently of it. A setup method first cancels any pending question, then stores two
 * callbacks and shows the overlay. Buttons, a tap on the veil and the exit event all end in one of
 * these callbacks, which hides the dialog before it reports. IsAsking tells whether a question is
 * open and also pairs the adding and removing of the mouse unlock.
 */
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>The screen of <see cref="GameDialog"/>: a question on a veil over everything, and apart from it a notice.</summary>
public sealed class GameDialogCtrl : UIGameComponent
{
    private GameDialog_ViewBinding _view = null!;
    private Action? _onConfirm, _onCancel;
    private UiTimer? _toastHideSchedule;

    /// <summary>A question waits for its answer.</summary>
    public bool IsAsking { get; private set; }

    public override string GetLoadPath() => "gamedialog_ui.udoc";
    public override int GetUIOrder() => 99;
    public override Type GetViewType() => typeof(GameDialog_ViewBinding);
    public override bool IsRecycle() => true;
    public override UiBand? GetPanelSettings() => UiBand.Top;

    public override void OnActivate() => _view = (GameDialog_ViewBinding)ViewResource;

    public override void AddListeners()
    {
        ExitEvent.Instance.AddListener(OnHandleExitCallback);
        _view.Overlay.Tapped += OnOverlayClicked;
        _view.ConfirmButton.Click += OnConfirmClicked;
        _view.CancelButton.Click += OnCancelClicked;
    }

    public override void RemoveListeners()
    {
        ExitEvent.Instance.RemoveListener(OnHandleExitCallback);
        _view.Overlay.Tapped -= OnOverlayClicked;
        _view.ConfirmButton.Click -= OnConfirmClicked;
        _view.CancelButton.Click -= OnCancelClicked;
        // Drops a pending question without reporting an answer to whoever asked it.
        ClearCallbacks();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _view = null!;
        _toastHideSchedule = null;
        IsAsking = false;
        ClearCallbacks();
    }

    public void SetupInput(string message, Action<string?>? onCompleted)
    {
        // Has to come before the callbacks are set: it may run the previous _onCancel, whose
        // HideDialog clears both fields and would wipe the new ones.
        Prepare(message, hasInput: true, hasCancel: false);
        // The field is read only after the dialog is hidden. Confirming an empty field gives "",
        // while cancelling gives null, so the receiver can tell them apart.
        _onConfirm = () => Answer(() => onCompleted?.Invoke(_view.InputField.Value));
        _onCancel = () => Answer(() => onCompleted?.Invoke(null));
        _view.InputField.Value = "";
        ShowDialog();
        _view.InputField.Focus();
    }

    public void SetupConfirm(string message, Action<bool>? onCompleted, bool hasCancel)
    {
        Prepare(message, hasInput: false, hasCancel);
        _onConfirm = () => Answer(() => onCompleted?.Invoke(true));
        // Set even when hasCancel is false, because the veil and the exit event still cancel; such
        // a question then reports false.
        _onCancel = () => Answer(() => onCompleted?.Invoke(false));
        ShowDialog();
    }

    public void ShowToast(string message, float durationMs)
    {
        // Stops the timer of the previous notice, which would hide this one too early. With 3000
        // ms each and the second notice 2000 ms after the first, the second would vanish after
        // 1000 ms.
        _toastHideSchedule?.Pause();
        _view.ToastLabel.Text = message;
        _view.Toast.IsVisible = true;
        _toastHideSchedule = _view.Toast.After((int)durationMs, () => _view.Toast.IsVisible = false);
    }

    /// <summary>
    /// Closes the question without calling either callback; Answer reports separately afterwards.
    /// </summary>
    public void HideDialog()
    {
        _view.Overlay.IsVisible = false;
        if (IsAsking && MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
        // Reset only after the check above, which needs the old value to remove the unlock exactly
        // when ShowDialog has added one.
        IsAsking = false;
        ClearCallbacks();
    }

    private void Prepare(string message, bool hasInput, bool hasCancel)
    {
        // Whoever asked before must not wait for ever.
        _onCancel?.Invoke();
        _view.TitleLabel.IsVisible = false;
        _view.MessageLabel.Text = message;
        _view.InputField.IsVisible = hasInput;
        _view.ConfirmButton.Content = LocalizationManager.Get("Confirm");
        _view.CancelButton.Content = LocalizationManager.Get("Cancel");
        _view.CancelButton.IsVisible = hasCancel;
    }

    private void ShowDialog()
    {
        // What was opened last closes first, and that is the question, however old its screen is.
        ExitEvent.Instance.RemoveListener(OnHandleExitCallback);
        ExitEvent.Instance.AddListener(OnHandleExitCallback);
        _view.Overlay.IsVisible = true;
        if (!IsAsking && MouseLockManager.IsValid)
            MouseLockManager.Instance.AddUnLock(this);   // in battle there is no cursor to answer with
        IsAsking = true;
    }

    /// <summary>Hides first, so that the answer may lead to the next question.</summary>
    private void Answer(Action report)
    {
        HideDialog();
        report();
    }

    private void ClearCallbacks()
    {
        _onConfirm = null;
        _onCancel = null;
    }

    private void OnHandleExitCallback(ExitContext context)
    {
        // TryUse is reached only while a question is open, so otherwise the exit event stays
        // unused for other listeners.
        if (IsAsking && context.TryUse())
            _onCancel?.Invoke();
    }

    private void OnOverlayClicked(object? sender, TappedEventArgs e)
    {
        // Taps on elements inside the overlay bubble up to this handler as well; only a tap on the
        // veil itself cancels.
        if (e.Source == _view.Overlay)
            _onCancel?.Invoke();
    }

    private void OnConfirmClicked(object? sender, RoutedEventArgs e) => _onConfirm?.Invoke();
    private void OnCancelClicked(object? sender, RoutedEventArgs e) => _onCancel?.Invoke();
}

public sealed class GameDialog_ViewBinding : UdocUIViewResource
{
    public Control Overlay = null!;
    public TextBlock TitleLabel = null!;
    public TextBlock MessageLabel = null!;
    public TextField InputField = null!;
    public Button CancelButton = null!;
    public Button ConfirmButton = null!;
    public Control Toast = null!;
    public TextBlock ToastLabel = null!;
}
