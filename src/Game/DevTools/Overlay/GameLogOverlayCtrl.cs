/*
 * Sets up the developer overlay and connects its parts. SetDebugLog shows or removes it through
 * the UI manager; on activation it creates one child for the button and panel and one for each
 * tab. The children share a single view binding and don't look each other up: the references and
 * the console's callback are handed over here.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The overlay for developers and modders, above all other screens: the log, the console, and the current state of the game.</summary>
public sealed class GameLogOverlayCtrl : UIGameComponent
{
    public override string GetLoadPath() => "gamelogoverlay_ui.udoc";
    public override int GetUIOrder() => 1000;
    public override Type GetViewType() => typeof(GameLogOverlay_ViewBinding);
    public override bool IsInSafeArea() => false;
    public override bool IsRecycle() => true;
    public override UiBand? GetPanelSettings() => UiBand.Top;

    /// <summary>Enables or disables log entries of level Info, together with the overlay.</summary>
    public static void SetDebugLog(bool isOn)
    {
        GameLog.Enabled = isOn;
        if (isOn)
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GAME_LOG_OVERLAY);
        else
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.GAME_LOG_OVERLAY);
    }

    public override void OnActivate()
    {
        GameLogOverlayComponent overlay = AddChild<GameLogOverlayComponent>();
        GameLogLogComponent log = AddChild<GameLogLogComponent>();
        GameLogConsoleComponent console = AddChild<GameLogConsoleComponent>();
        // The overlay child is created first but gets its tabs only now. This has to happen before
        // anything opens the panel, since SwitchToTab uses these references without a null check.
        overlay.SetChildren(log, console, AddChild<GameLogEntityComponent>(), AddChild<GameLogLuaApiComponent>(), AddChild<GameLogAssetsComponent>());
        // Lets the console lead to the log without knowing the other components. ShowInfo runs
        // before the tab is switched.
        console.SetOnSwitchToLog(() =>
        {
            log.ShowInfo();
            overlay.SwitchToLogTab();
        });
    }
}

/// <summary>
/// The fields start as null in spite of their types, so they must be filled before the children's
/// OnActivate, which already uses them.
/// </summary>
public sealed class GameLogOverlay_ViewBinding : UdocUIViewResource
{
    public Control PanelRoot = null!;
    public TextBlock TitleLabel = null!, StatusLabel = null!;
    public Button ClearButton = null!, CloseButton = null!;
    /// <summary>
    /// Each button belongs to the content with the same name below; GameLogOverlayComponent.Tabs
    /// pairs them.
    /// </summary>
    public Button LogTabButton = null!, ConsoleTabButton = null!, EntityTabButton = null!, LuaApiTabButton = null!, AssetsTabButton = null!;
    public Control LogTabContent = null!, ConsoleTabContent = null!, EntityTabContent = null!, LuaApiTabContent = null!, AssetsTabContent = null!;

    public Button FilterInfoButton = null!, FilterErrorButton = null!;
    public Dropdown ModuleDropdown = null!;
    public Toggle AutoScrollToggle = null!;
    public VirtualizedList LogListView = null!;

    public VirtualizedList CommandListView = null!;
    public TextField CommandInput = null!;
    public Button ExecuteButton = null!;

    public TextField EntitySearchField = null!;
    public VirtualizedList EntityListView = null!, EntityComponentTree = null!;
    public TextBlock EntityDetailHeader = null!;
    public Panel BreadcrumbBar = null!;
    public ScrollViewer EntityDetailContainer = null!;

    public TextField ApiSearchField = null!;
    public VirtualizedList ApiClassList = null!;
    public TextBlock ApiDetailHeader = null!, ApiDetailDesc = null!;
    /// <summary>
    /// Its content must be a Panel, because GameLogLuaApiComponent casts it and adds the method
    /// items there.
    /// </summary>
    public ScrollViewer ApiDetailContainer = null!;

    public TextBlock AssetSummaryBundlesLabel = null!, AssetSummaryHandlesLabel = null!, AssetSummaryInFlightLabel = null!;
    public TextBlock AssetSummaryQueuedLabel = null!, AssetSummaryBytesLabel = null!, AssetLatencyLoadLabel = null!;
    public TextField AssetSearchField = null!;
    public Dropdown AssetSortDropdown = null!;
    public Button AssetFlushButton = null!;
    public VirtualizedList AssetBundleListView = null!;

    /// <summary>
    /// The button is positioned through Canvas.Left and Canvas.Top, so these take effect only if
    /// its parent is a Canvas.
    /// </summary>
    public Control FloatingButton = null!, BadgeContainer = null!;
    public TextBlock BadgeLabel = null!;
}
