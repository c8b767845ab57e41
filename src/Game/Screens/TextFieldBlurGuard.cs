using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.VisualTree;

namespace Vantrel.Core;

/// <summary>Ends text input when the player clicks elsewhere or presses Return or Escape, so that keys trigger actions again.</summary>
public sealed class TextFieldBlurGuard : IDisposable
{
    private readonly TopLevel _root;
    private readonly InputAction _click;

    /// <param name="ui">All screens.</param>
    /// <param name="click">Raised by clicks that no screen uses.</param>
    public TextFieldBlurGuard(UiHost ui, InputAction click)
    {
        _root = ui.Root;
        _click = click;
        _click.Performed += OnClickBesideScreens;
        _root.AddHandler(InputElement.PointerPressedEvent, OnPressed, RoutingStrategies.Tunnel, handledEventsToo: true);
        _root.AddHandler(InputElement.KeyDownEvent, OnKey, RoutingStrategies.Tunnel, handledEventsToo: true);
    }

    public void Dispose()
    {
        _click.Performed -= OnClickBesideScreens;
        _root.RemoveHandler(InputElement.PointerPressedEvent, OnPressed);
        _root.RemoveHandler(InputElement.KeyDownEvent, OnKey);
    }

    private void OnClickBesideScreens(InputActionContext context)
    {
        if (UDocUIManager.FocusedTextField(_root) is not null)
            Blur();
    }

    private void OnPressed(object? sender, PointerPressedEventArgs e)
    {
        if (UDocUIManager.FocusedTextField(_root) is { } field && !(e.Source is Visual target && (target == field || field.IsVisualAncestorOf(target))))
            Blur();
    }

    private void OnKey(object? sender, KeyEventArgs e)
    {
        if (e.Key is not (Avalonia.Input.Key.Return or Avalonia.Input.Key.Escape) || UDocUIManager.FocusedTextField(_root) is not { } field)
            return;

        // Let the field handle the key first: it may commit a number, and the focus may change then.
        field.After(0, () =>
        {
            if (UDocUIManager.FocusedTextField(_root) == field)
                Blur();
        });
    }

    private void Blur() => _root.FocusManager?.Focus(null);
}
