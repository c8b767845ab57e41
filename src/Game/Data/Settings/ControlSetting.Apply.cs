namespace Vantrel.Core;

public sealed partial class ControlSetting
{
    /// <summary>Applies the player's devices and key bindings to the game's actions.</summary>
    [NotForLua]
    public void ApplyControl()
    {
        // Ignore gamepads if the player has chosen so: one with a worn stick may be connected.
        InputDevices devices = SceneHost.Current.Service<InputDevices>();
        InputActionManager.Instance.gameControl.asset.Devices = InputDeviceType == InputDeviceType.ForceKeyboardMouse ? [devices.Keyboard, devices.Mouse] : null;
        foreach (OverrideKey key in overrideKeyList)
        {
            // Skip bindings for actions that only another version of the game has.
            if (InputActionManager.Instance.gameControl.asset.FindAction(key.actionId) is not { } action)
                continue;

            try
            {
                action.OverrideBinding(key.bindId, key.overridePath);
            }
            catch (Exception e) when (e is ArgumentException or FormatException)
            {
                GameLog.Error(LogModule.System, "Encounter an exception with message", e);
            }
        }
    }
}
