namespace Vantrel.Core;

// The player's key bindings, and the positions of movable buttons.
public sealed partial class CommonDataManager
{
    public UICustom? GetUICustom(string buttonName) => GetControlSetting().uiCustomList_v3.Find(custom => custom.buttonName == buttonName);

    [AsksPlayer("HudLayout")]
    public void SetUICustom(UICustom layout)
    {
        if (GetUICustom(layout.buttonName) is { } known)
        {
            known.pos = layout.pos;
            known.scale = layout.scale;
            known.alpha = layout.alpha;
        }
        else
        {
            GetControlSetting().uiCustomList_v3.Add(layout);
        }

        SaveStorage();
    }

    /// <summary>Puts the buttons on the screen back where they were. If a script calls this, the player is asked first.</summary>
    public void ResetUICustom() => PlayerConfirmation.Ask(LocalizationManager.Get("HudLayoutReset"), ResetLayout);

    /// <summary>The question before a reset. It mentions keys and buttons, since <see cref="ResetBinding"/> resets both.</summary>
    internal static string KeyResetQuestion => $"{LocalizationManager.Get("ResetKeys")}\n{LocalizationManager.Get("HudLayoutReset")}";

    /// <summary>
    /// Restores the game's own keys. If any key was changed, the buttons on the screen also return to their places. If a script calls this,
    /// the player is asked first.
    /// </summary>
    public void ResetBinding() => PlayerConfirmation.Ask(KeyResetQuestion, ResetKeys);

    private void ResetLayout()
    {
        GetControlSetting().uiCustomList_v3 = [];
        DragCustom.OnPlayerModifyPos?.Invoke();
        SaveStorage();
    }

    private void ResetKeys()
    {
        foreach (OverrideKey key in GetControlSetting().overrideKeyList)
        {
            ResetLayout();
            InputActionManager.Instance.gameControl.asset.FindAction(key.actionId)?.RemoveOverrides();
        }

        GetControlSetting().overrideKeyList = [];
        SaveStorage();
    }
}
