/*
 * Opens the browser of shared designs for a category and leaves its content to
 * NetUgcMainXmlComponent. Open stores the category in a static field, since the call that shows
 * the panel does not carry it, and OnActivate moves it into Category.
 */
using Avalonia.Controls;
using Frontend.Runtime.Impl.WorkshopImpl.UI.UgcUdoc;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>The browser of designs that players share.</summary>
public sealed class UgcXmlCtrl : UIGameComponent
{
    /// <summary>
    /// Falls back to Any once taken, so a panel shown without Open is not limited to the previous
    /// category.
    /// </summary>
    private static UgcCategory s_pendingCategory;

    public UgcCategory Category { get; private set; }

    public static void Open(UgcCategory category)
    {
        s_pendingCategory = category;
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.UGC_PANEL);
    }

    public override string GetLoadPath() => "ugcpanel_ui.udoc";
    public override int GetUIOrder() => 11;   // below the loading screen for uploads and downloads
    public override Type GetViewType() => typeof(UgcPanel_ViewBinding);

    public override void OnActivate()
    {
        (Category, s_pendingCategory) = (s_pendingCategory, UgcCategory.Any);
        // Must follow the assignment of Category, which the child reads when it is activated.
        AddChild<NetUgcMainXmlComponent>();
    }
}

/// <summary>
/// Nothing here assigns these controls, and the component uses them without null checks, so they
/// must be filled before it is activated.
/// </summary>
public sealed class UgcPanel_ViewBinding : UdocUIViewResource
{
    public TextBlock TitleLabel = null!;
    public Button CloseButton = null!;
    public TextField SearchField = null!;
    public Button SearchButton = null!;
    public Button RefreshButton = null!;
    public Button HomeTabButton = null!;
    public Button NewestTabButton = null!;
    public Button TopLikesTabButton = null!;
    public Button MineTabButton = null!;
    public VirtualizedList UgcList = null!;
    public Control EmptyHintLabel = null!;
    public Control CurrentShareBar = null!;
    public TextBlock CurrentShareNameLabel = null!;
    public Button ShareCurrentButton = null!;
}
