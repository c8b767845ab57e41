namespace Vantrel.Core;

/// <summary>Stores the sizes and folded states of panels in the player's profile.</summary>
public static class UIPanelStorage
{
    public static void Bind(UIPanelResizer resizer, string group, string sizeKey, string collapsedKey)
    {
        resizer.BindStorage(() => StorageAPI.GetNumberValue(group, sizeKey, 0), size =>
        {
            StorageAPI.SetNumberValue(group, sizeKey, (float)size);
            StorageAPI.SaveStorage();
        });
        BindCollapse(resizer, group, collapsedKey);
    }

    public static void BindCollapse(UIPanelResizer resizer, string group, string collapsedKey) =>
        resizer.BindCollapse(() => StorageAPI.GetBooleanValue(group, collapsedKey, false), isCollapsed =>
        {
            StorageAPI.SetBooleanValue(group, collapsedKey, isCollapsed);
            StorageAPI.SaveStorage();
        });
}
