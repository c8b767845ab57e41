using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>What a button says of itself, if the player wants to be told: its key, or on a touch screen a word.</summary>
internal static class KeyHint
{
    public static bool IsWanted => CommonDataManager.Instance.GetControlSetting().InputGuidance.ToBool();

    /// <summary>How to reach buttons while the view holds the pointer.</summary>
    /// <param name="keyboardText">Key of the text for those who hold a key down.</param>
    public static string ForPointer(string keyboardText)
    {
        InputAction action = InputActionManager.Instance.gameControl.VehicleBase.UnlockMouse;
        return InputActionManager.Instance.IsGamePadConnected()
            ? LocalizationManager.Format("PadCursorHint", action.GetCertainDisplayString())
            : LocalizationManager.Format(keyboardText, action.DisplayText().Split(" | ")[0]);
    }

    /// <param name="touchText">Key of the word, which others read under the cursor.</param>
    public static void Show(TextBlock label, InputAction action, string? touchText)
    {
        if (touchText is not null)
            ToolTip.SetTip((Control)label.Parent!, LocalizationManager.Get(touchText));
        label.IsVisible = IsWanted;
        label.Text = touchText is not null && InputActionManager.IsTouchScreen() ? LocalizationManager.Get(touchText) : action.GetCertainDisplayString();
    }
}
