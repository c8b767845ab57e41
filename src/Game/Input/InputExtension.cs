namespace Vantrel.Core;

public static class InputExtension
{
    /// <summary>What the player presses for this action, as in "W/A/S/D", for the device in their hands. Empty on a touchscreen.</summary>
    public static string GetCertainDisplayString(this InputAction action)
    {
        if (InputActionManager.Instance.IsGamePadInHand.Get())
            return action.DisplayText("GamePad");
        return InputActionManager.Instance.IsKeyboardMouseConnected() ? action.DisplayText("Keyboard") : "";
    }
}
