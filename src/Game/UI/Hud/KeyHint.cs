using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Hints for buttons, such as their keys.</summary>
internal static class KeyHint
{
    /// <summary>Longest key name, like "F10", that leaves room for the button's icon.</summary>
    private const int MaxSignLength = 3;

    private static InputAction PointerKey => InputActionManager.Instance.gameControl.VehicleBase.UnlockMouse;

    public static bool IsEnabled => CommonDataManager.Instance.GetControlSetting().InputGuidance.ToBool();

    /// <summary>Hint for reaching buttons while the view captures the pointer.</summary>
    /// <param name="keyboardText">Text key of the text for keyboards, where a key is held down.</param>
    public static string ForPointer(string keyboardText) => InputActionManager.Instance.IsGamePadInHand.Get()
        ? LocalizationManager.Format("PadCursorHint", PointerKey.GetCertainDisplayString())
        : LocalizationManager.Format(keyboardText, PointerKey.DisplayText().Split(" | ")[0]);

    /// <summary>
    /// Name of the key for an action that also has a button on the screen. On a gamepad without a button for the action, returns the name
    /// of the one that shows the pointer, so that the player can click.
    /// </summary>
    public static string Of(InputAction action)
    {
        string key = action.GetCertainDisplayString();
        return key.Length == 0 && InputActionManager.Instance.IsGamePadInHand.Get() ? PointerKey.GetCertainDisplayString() : key;
    }

    /// <param name="action">The action whose key is shown. Null for a button without a key, whose hint is the text.</param>
    /// <param name="touchText">Text key of the text that touch screens show instead of the key. It is also the tooltip. Null for no text.</param>
    public static void Show(TextBlock label, InputAction? action, string? touchText)
    {
        KeyPrompts.Bind(label, () =>
        {
            label.IsVisible = IsEnabled;
            string word = touchText is null ? "" : LocalizationManager.Get(touchText);
            if (word.Length > 0)
                ToolTip.SetTip((Control)label.Parent!, word);
            label.Text = action is null || word.Length > 0 && InputActionManager.IsTouchScreen() ? word : Of(action);

            // The styles make room for a long text.
            ((Control)label.Parent!).Classes.Set("worded", IsEnabled && label.Text.Length > MaxSignLength);
        });
    }
}
