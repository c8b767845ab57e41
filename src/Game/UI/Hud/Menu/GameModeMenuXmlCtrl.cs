/*
 * Describes the battle menu to the UI framework through a layout path, an order and a view type,
 * and leaves the rest to a child component added on activation; the controller itself keeps no
 * state.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Screen of the battle's menu. It stays loaded, and is visible only on request.</summary>
public sealed class GameModeMenuXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "gamemodemenu_ui.udoc";
    public override int GetUIOrder() => 5;
    /// <summary>
    /// Hands over only the type: this class never creates the view itself.
    /// </summary>
    public override Type GetViewType() => typeof(GameModeMenu_ViewBinding);
    public override void OnActivate() => AddChild<GameModeMenuXmlComponent>();
}

/// <summary>
/// Holds references and no logic. The null! initialisers only silence the compiler, so a field is
/// really null until something assigns it, and using its members earlier throws a
/// NullReferenceException.
/// </summary>
public sealed class GameModeMenu_ViewBinding : UdocUIViewResource
{
    public Control MenuOverlay = null!;
    public Control MenuInfoBar = null!;
    public Panel CustomMenuContainer = null!;
    public TextBlock MenuTimeLabel = null!;
    public TextBlock MenuBatteryLabel = null!;
    public Toggle ScreenshotToggle = null!;
    public Toggle DebugLogToggle = null!;
    public TextBlock MenuMapLabel = null!;
    public TextBlock MenuDamageModeLabel = null!;
    public Control MenuObjective = null!;
    public TextBlock MenuObjectiveLabel = null!;
    public TextBlock MenuSettingsLabel = null!;
    public TextBlock MenuTitleLabel = null!;
    public Button ResumeButton = null!;
    public Button AbandonButton = null!;
    public Button GraphicsButton = null!;
    public Button PhotoModeButton = null!;
    public Button ExitBattleButton = null!;
}
