namespace Vantrel.Core;

public static class InputExtension
{
    /// <summary>The bound keys for display, as in "W/A/S/D", for the device in use. May be empty, as on a touchscreen.</summary>
    public static string GetCertainDisplayString(this InputAction action)
    {
        if (InputActionManager.Instance.IsGamePadInHand.Get())
            return action.DisplayText("GamePad");
        return InputActionManager.Instance.IsKeyboardMouseConnected() ? action.DisplayText("Keyboard") : "";
    }
}
