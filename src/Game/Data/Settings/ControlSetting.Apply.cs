namespace Vantrel.Core;

public sealed partial class ControlSetting
{
    /// <summary>Gives the actions of the game the devices and keys that the player chose for them.</summary>
    [NotForLua]
    public void ApplyControl()
    {
        // A gamepad with a worn stick may lie beside the keyboard.
        InputDevices devices = SceneHost.Current.Service<InputDevices>();
        InputActionManager.Instance.gameControl.asset.Devices = InputDeviceType == InputDeviceType.ForceKeyboardMouse ? [devices.Keyboard, devices.Mouse] : null;
        foreach (OverrideKey key in overrideKeyList)
        {
            // Keys of actions that another version of the game had.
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
