using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>What a button says of itself, if the player wants to be told: its key, or on a touch screen a word.</summary>
internal static class KeyHint
{
    /// <summary>As "F10". What is longer fills the foot of a button.</summary>
    private const int MaxSignLength = 3;

    private static InputAction PointerKey => InputActionManager.Instance.gameControl.VehicleBase.UnlockMouse;

    public static bool IsEnabled => CommonDataManager.Instance.GetControlSetting().InputGuidance.ToBool();

    /// <summary>How to reach buttons while the view holds the pointer.</summary>
    /// <param name="keyboardText">Key of the text for those who hold a key down.</param>
    public static string ForPointer(string keyboardText) => InputActionManager.Instance.IsGamePadInHand.Get()
        ? LocalizationManager.Format("PadCursorHint", PointerKey.GetCertainDisplayString())
        : LocalizationManager.Format(keyboardText, PointerKey.DisplayText().Split(" | ")[0]);

    /// <summary>What to press for a button that can also be clicked: where a gamepad has none for it, the one that brings the pointer.</summary>
    public static string Of(InputAction action)
    {
        string key = action.GetCertainDisplayString();
        return key.Length == 0 && InputActionManager.Instance.IsGamePadInHand.Get() ? PointerKey.GetCertainDisplayString() : key;
    }

    /// <param name="action">Null for what has no key of its own: it says its word, if there is one.</param>
    /// <param name="touchText">Key of the word, which others read under the cursor.</param>
    public static void Show(TextBlock label, InputAction? action, string? touchText)
    {
        KeyPrompts.Bind(label, () =>
        {
            label.IsVisible = IsEnabled;
            string word = touchText is null ? "" : LocalizationManager.Get(touchText);
            if (word.Length > 0)
                ToolTip.SetTip((Control)label.Parent!, word);
            label.Text = action is null || word.Length > 0 && InputActionManager.IsTouchScreen() ? word : Of(action);

            // A picture or a count makes way for a word.
            ((Control)label.Parent!).Classes.Set("worded", IsEnabled && label.Text.Length > MaxSignLength);
        });
    }
}
