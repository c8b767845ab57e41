using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>What a button says of itself, if the player wants to be told: its key, or on a touch screen a word.</summary>
internal static class KeyHint
{
    public static bool IsWanted => CommonDataManager.Instance.GetControlSetting().InputGuidance.ToBool();

    public static void Show(TextBlock label, InputAction action, string? touchText)
    {
        label.IsVisible = IsWanted;
        label.Text = touchText is not null && InputActionManager.IsTouchScreen() ? LocalizationManager.Get(touchText) : action.GetCertainDisplayString();
    }
}
