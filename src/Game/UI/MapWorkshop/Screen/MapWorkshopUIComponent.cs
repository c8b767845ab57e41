using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.MapWorkshop;

/// <summary>A panel of the map workshop.</summary>
public abstract class MapWorkshopUIComponent : UIChildComponent<MapWorkshopUICtrl, MapWorkshopMainWindow_ViewBinding>
{
    protected const string SelectedClass = "g-selected";

    /// <summary>Group of the screen's settings in the profile.</summary>
    protected const string StorageGroup = "MAP_DIY";

    protected MapDIYGameMode gameMode => ctrl.gameMode;
    protected FreeCamera? freeCam => ctrl.freeCam;

    /// <summary>Whether the screen uses the touch layout.</summary>
    protected bool IsMobileMode => ctrl.IsMobileMode;

    protected static void SetVisible(Control? element, bool visible) => UDocUIUtil.SetVisible(element, visible);

    /// <summary>Stores the size of a dock in the profile, and whether the dock is folded.</summary>
    protected static void BindPanelStorage(UIPanelResizer resizer, string sizeKey, string collapsedKey) => UIPanelStorage.Bind(resizer, StorageGroup, sizeKey, collapsedKey);
}
