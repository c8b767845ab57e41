namespace Vantrel.Core;

public sealed partial class ControlSetting
{
    /// <summary>Gives the actions of the game the keys that the player chose for them.</summary>
    [NotForLua]
    public void ApplyControl()
    {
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
