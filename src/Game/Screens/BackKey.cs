using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Interactivity;
using Avalonia.VisualTree;

namespace Vantrel.Core;

/// <summary>
/// Handles the back key for screens. Of all visible elements that react to the key, only the topmost one handles a press. An open drop-down
/// is closed. A button with the class <see cref="AnswerClass"/> is pressed, so most screens only need this class in their markup.
/// </summary>
public static class BackKey
{
    /// <summary>
    /// Style class of the button that the back key presses. On any other element, or
    /// on a disabled button, the class blocks the key for everything below.
    /// </summary>
    public const string AnswerClass = "g-back";

    private static readonly AttachedProperty<BackHandler?> AnswerProperty = AvaloniaProperty.RegisterAttached<BackHandler, Control, BackHandler?>("Answer");

    /// <summary>Sets what the back key does for an element. Removed with the element.</summary>
    /// <param name="element">Gets the press if it is visible and nothing above it reacts to the back key.</param>
    /// <param name="isOpen">Additional condition besides visibility.</param>
    public static void ClosesOnBack(this Control element, Action close, Func<bool>? isOpen = null) => element.SetValue(AnswerProperty, new BackHandler(close, isOpen));

    /// <summary>The action for a press of the back key; null if it is left to the listeners of <see cref="ExitEvent"/>.</summary>
    internal static Action? FindHandler(UiHost ui) => Find(ui.Root, ui.Input);

    private static Action? Find(Visual element, UiInput input)
    {
        if (!element.IsVisible)
            return null;

        // Among children with the same order, the last one is drawn on top.
        foreach (Visual child in element.GetVisualChildren().Reverse().OrderByDescending(static child => child.ZIndex))
        {
            if (Find(child, input) is { } answer)
                return answer;
        }

        // Ignore the press if the element has only just appeared: the player did not mean to close it.
        return GetHandler(element) is { } own ? input.IsNew(element) ? static () => { } : own : null;
    }

    private static Action? GetHandler(Visual element)
    {
        if (element is OverlayPopupHost { Parent: Popup { IsLightDismissEnabled: true } popup })
            return popup.Close;
        if (element.GetValue(AnswerProperty) is { } own && own.IsOpen?.Invoke() != false)
            return own.Close;
        if (!element.Classes.Contains(AnswerClass))
            return null;
        return element is Button { IsEffectivelyEnabled: true } button ? () => button.RaiseEvent(new RoutedEventArgs(Button.ClickEvent)) : static () => { };
    }

    private sealed record BackHandler(Action Close, Func<bool>? IsOpen);
}
