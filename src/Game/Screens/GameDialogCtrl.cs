using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>The screen of <see cref="GameDialog"/>: a question on an overlay, and separately a notice.</summary>
public sealed class GameDialogCtrl : UIGameComponent
{
    /// <summary>With this many open questions, a script cannot ask another one. Without a limit, scripts could lock the player out.</summary>
    private const int MaxScriptQuestions = 20;

    /// <summary>Open questions. Only the newest is shown.</summary>
    private readonly List<Question> _questions = [];
    private GameDialog_ViewBinding _view = null!;
    private UiTimer? _toastHideSchedule;

    /// <summary>Whether a question is open.</summary>
    public bool IsAsking => _questions.Count > 0;

    /// <summary>True if the question has been visible long enough to be noticed.</summary>
    public bool IsSeen => UiHost.Of(_view.Overlay)?.Input.IsNew(_view.Overlay) != true;

    public string? Message => _questions.LastOrDefault()?.Message;

    public override string GetLoadPath() => "gamedialog_ui.udoc";
    public override int GetUIOrder() => 99;
    public override Type GetViewType() => typeof(GameDialog_ViewBinding);
    public override bool IsRecycle() => true;
    public override UiBand? GetPanelSettings() => UiBand.Top;

    public override void OnActivate()
    {
        _view = (GameDialog_ViewBinding)ViewResource;
        _view.Overlay.ClosesOnBack(() => Answer(null));
    }

    public override void AddListeners()
    {
        _view.Overlay.Tapped += OnOverlayClicked;
        _view.ConfirmButton.Click += OnConfirmClicked;
        _view.CancelButton.Click += OnCancelClicked;
        _view.InputField.KeyDown += OnKeyInField;
    }

    public override void RemoveListeners() => HideDialog();

    public void SetupInput(string message, Action<string?>? onCompleted, string text, bool isOptional)
    {
        Ask(new Question(message, HasInput: true, HasCancel: isOptional, onCompleted) { Text = text });
        if (isOptional)
            return;

        _view.InputField.SelectAll();

        // The Return key that answered the previous question also ends text
        // input, but later in this frame. Focus the field again after that.
        _view.InputField.After(0, () =>
        {
            if (_view.InputField.IsFocused)
                return;

            _view.InputField.Focus();
            _view.InputField.SelectAll();
        });
    }

    public void SetupConfirm(string message, Action<bool>? onCompleted, bool hasCancel, bool needsButton) =>
        Ask(new Question(message, HasInput: false, hasCancel, onCompleted is null ? null : text => onCompleted(text is not null)) { NeedsButton = needsButton });

    public void ShowToast(string message, float durationMs)
    {
        _toastHideSchedule?.Pause();
        _view.ToastLabel.Text = ScreenshotSaver.RedactUserName(message);
        _view.Toast.IsVisible = true;
        _toastHideSchedule = _view.Toast.After((int)durationMs, () => _view.Toast.IsVisible = false);
    }

    public void HideToast(string message)
    {
        if (_view.ToastLabel.Text == ScreenshotSaver.RedactUserName(message))
            _view.Toast.IsVisible = false;
    }

    /// <summary>Removes the questions whose text matches, although the player has not answered them. Their callers get "no".</summary>
    public void GiveUp(Predicate<string> isMeant)
    {
        List<Question> late = _questions.FindAll(question => isMeant(question.Message));
        if (late.Count == 0)
            return;

        _questions[^1].Text = _view.InputField.Value;
        CompleteAll(late, null);
    }

    public void HideDialog()
    {
        _view.Overlay.IsVisible = false;
        if (IsAsking && MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
        _questions.Clear();
    }

    private void Ask(Question question)
    {
        if (_questions.Count >= MaxScriptQuestions && LuaOwner.Current is not null)
            throw new LuaException("too many questions wait for the player's answer");
        if (IsAsking)
            _questions[^1].Text = _view.InputField.Value;
        else if (MouseLockManager.IsValid)
            MouseLockManager.Instance.AddUnLock(this);   // in battle the cursor is locked otherwise

        // A question without a callback is only a message: do not show the same message twice.
        if (question.OnAnswered is null)
            _questions.RemoveAll(other => other.OnAnswered is null && other.Message == question.Message);
        _questions.Add(question);
        ShowNewest();
    }

    private void ShowNewest()
    {
        Question question = _questions[^1];
        _view.TitleLabel.IsVisible = false;
        _view.MessageLabel.Text = ScreenshotSaver.RedactUserName(question.Message);
        _view.MessageScroll.ScrollToHome();
        _view.InputField.IsVisible = question.HasInput;
        _view.InputField.Value = question.Text;
        _view.ConfirmButton.Content = LocalizationManager.Get("Confirm");
        _view.CancelButton.Content = LocalizationManager.Get("Cancel");
        _view.CancelButton.IsVisible = question.HasCancel;
        _view.Overlay.IsVisible = true;
        if (question is { HasInput: true, HasCancel: true })
            TopLevel.GetTopLevel(_view.InputField)?.FocusManager?.Focus(null);   // another question may have focused the field
        else if (question.HasInput)
            _view.InputField.Focus();

        // Ignore clicks until the player can have seen the question: they were meant for something else.
        UDocUIManager.ShowsNew(_view.Overlay);
    }

    /// <param name="text">What was typed; null if the player gave up.</param>
    private void Answer(string? text)
    {
        if (!IsAsking)
            return;

        // A "no" to a mod's question also answers its other open questions that have a cancel button.
        Question newest = _questions[^1];
        CompleteAll(text is null && newest is { HasCancel: true, Mod: not null }
            ? _questions.FindAll(question => question.HasCancel && question.Mod == newest.Mod)
            : [newest], text);
    }

    /// <summary>Removes the questions before calling their callbacks, which may ask the next question.</summary>
    private void CompleteAll(List<Question> answered, string? text)
    {
        if (_questions.Count == answered.Count)
        {
            HideDialog();
        }
        else
        {
            _questions.RemoveAll(answered.Contains);
            ShowNewest();
        }

        answered.ForEach(question => question.OnAnswered?.Invoke(text));
    }

    private void OnOverlayClicked(object? sender, TappedEventArgs e)
    {
        if (e.Source == _view.Overlay && _questions is [.., { NeedsButton: false }])
            Answer(null);
    }

    private void OnKeyInField(object? sender, KeyEventArgs e)
    {
        if (e.Key == Avalonia.Input.Key.Enter)
            Answer(_view.InputField.Value);
        else if (e.Key == Avalonia.Input.Key.Escape)
            Answer(null);
    }

    private void OnConfirmClicked(object? sender, RoutedEventArgs e) => Answer(_view.InputField.Value);
    private void OnCancelClicked(object? sender, RoutedEventArgs e) => Answer(null);

    /// <param name="OnAnswered">Gets the text, an empty string for "yes", or else null.</param>
    private sealed record Question(string Message, bool HasInput, bool HasCancel, Action<string?>? OnAnswered)
    {
        /// <summary>The mod whose script asks; null for the game itself.</summary>
        public string? Mod { get; } = LuaOwner.Current?.Mod;

        /// <summary>Text of the input field, kept while another question is shown.</summary>
        public string Text { get; set; } = "";

        public bool NeedsButton { get; init; }
    }
}

public sealed class GameDialog_ViewBinding : UdocUIViewResource
{
    public Control Overlay = null!;
    public TextBlock TitleLabel = null!;
    public ScrollViewer MessageScroll = null!;
    public TextBlock MessageLabel = null!;
    public TextField InputField = null!;
    public Button CancelButton = null!;
    public Button ConfirmButton = null!;
    public Control Toast = null!;
    public TextBlock ToastLabel = null!;
}
