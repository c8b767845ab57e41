using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Interactivity;
using Avalonia.VisualTree;

namespace Vantrel.Core;

/// <summary>
/// What the back key does to the screens: whatever lies on top for the eye is asked first, however it came there. An open drop-down
/// closes. A button of the class <see cref="AnswerClass"/> is pressed, so most sheets need no more than that word in their markup.
/// </summary>
public static class BackKey
{
    /// <summary>Whatever else has it, or a button that cannot be pressed now, keeps the key from all that lies below.</summary>
    public const string AnswerClass = "g-back";

    private static readonly AttachedProperty<BackHandler?> AnswerProperty = AvaloniaProperty.RegisterAttached<BackHandler, Control, BackHandler?>("Answer");

    /// <summary>For what has no button to close it. It ends with the element.</summary>
    /// <param name="element">The key finds it where this is drawn, while this is visible.</param>
    /// <param name="isOpen">If there is more to it than being visible.</param>
    public static void ClosesOnBack(this Control element, Action close, Func<bool>? isOpen = null) => element.SetValue(AnswerProperty, new BackHandler(close, isOpen));

    /// <summary>What a press closes now; null if that is for those who listen to <see cref="ExitEvent"/>.</summary>
    internal static Action? FindHandler(UiHost ui) => Find(ui.Root, ui.Input);

    private static Action? Find(Visual element, UiInput input)
    {
        if (!element.IsVisible)
            return null;

        // Of those with the same order the last one is drawn on top.
        foreach (Visual child in element.GetVisualChildren().Reverse().OrderByDescending(static child => child.ZIndex))
        {
            if (Find(child, input) is { } answer)
                return answer;
        }

        // What has just come up is not what the player wants to close.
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
