using Avalonia;
using Avalonia.Input.TextInput;

namespace Vantrel.Engine;

/// <summary>Enables text input while a text field has the focus, and shows the text that an input method is composing.</summary>
internal sealed class UiTextInput
{
    private readonly UiHost _ui;
    private readonly IDisplay _display;
    private TextInputMethodClient? _field;

    public UiTextInput(UiHost ui, UiTopLevel topLevel, IDisplay display)
    {
        _ui = ui;
        _display = display;
        topLevel.TextFieldChanged += OnFieldChanged;
        topLevel.CaretMoved += OnCaretMoved;
    }

    public bool IsOn => _field is not null;

    public void ShowComposition(string text, int caret)
    {
        if (_field is { SupportsPreedit: true })
            _field.SetPreeditText(text.Length > 0 ? text : null, text.Length > 0 ? caret : null);
    }

    private void OnFieldChanged(TextInputMethodClient? field)
    {
        // Text input begins once the position of the caret is known, which the toolkit reports next.
        _field = field;
        if (field is null)
            _display.EndTextInput();
    }

    private void OnCaretMoved(Rect caret)
    {
        if (_field is null)
            return;

        Vector2 corner = _ui.ToScreen(caret.BottomLeft);
        _display.BeginTextInput(new RectF(corner.X, corner.Y, (float)caret.Width * _ui.Scale, (float)caret.Height * _ui.Scale));
    }
}
