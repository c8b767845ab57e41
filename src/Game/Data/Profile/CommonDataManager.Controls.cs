namespace Vantrel.Core;

// Where the player has put the movable buttons.
public sealed partial class CommonDataManager
{
    public UICustom? GetUICustom(string buttonName) => GetControlSetting().uiCustomList_v3.Find(custom => custom.buttonName == buttonName);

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

    public void ResetUICustom()
    {
        GetControlSetting().uiCustomList_v3 = [];
        SaveStorage();
    }
}
