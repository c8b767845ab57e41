using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>
/// Decides when typed text is committed. With a hardware keyboard, the field itself knows when the player has finished. An on-screen
/// keyboard commits every letter, so there the text is committed once, when the field loses focus.
/// </summary>
public sealed class TextFieldCommitRelay
{
    private readonly TextField _field;
    private readonly bool _sessionMode;
    private bool _inSession;
    private string _sessionStartText = "";
    private string? _pendingText;

    public TextFieldCommitRelay(TextField field)
    {
        _field = field;
        _sessionMode = UsesTouchKeyboard;
        field.IsDelayed = !_sessionMode;
    }

    public static bool UsesTouchKeyboard => GameDataManager.isMobile;

    public Action<string>? onCommit { get; set; }

    public void Attach()
    {
        _field.Changed += OnChanged;
        if (!_sessionMode)
            return;

        _field.GotFocus += OnFocusIn;
        _field.LostFocus += OnFocusOut;
    }

    public void Detach()
    {
        _field.Changed -= OnChanged;
        _field.GotFocus -= OnFocusIn;
        _field.LostFocus -= OnFocusOut;
        (_inSession, _pendingText, onCommit) = (false, null, null);
    }

    private void OnChanged(string text)
    {
        if (_inSession)
            _pendingText = text;
        else
            onCommit?.Invoke(text);
    }

    private void OnFocusIn(object? sender, RoutedEventArgs e) => (_inSession, _sessionStartText, _pendingText) = (true, _field.Value, null);

    private void OnFocusOut(object? sender, RoutedEventArgs e)
    {
        string? typed = _pendingText;
        (_inSession, _pendingText) = (false, null);
        if (typed is not null && typed != _sessionStartText)
            onCommit?.Invoke(typed);
    }
}
