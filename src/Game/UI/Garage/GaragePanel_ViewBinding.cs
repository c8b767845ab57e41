/*
 * Gives the garage's components typed access to the controls of their shared screen. GarageXmlCtrl
 * names this class as its view type, and its children reach the fields through view. Nothing here
 * assigns them: null! merely quiets the compiler, so a field is null until it has been bound.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

public sealed class GaragePanel_ViewBinding : UdocUIViewResource
{
    public Control DefaultBar = null!;
    public Control ProfileButton = null!;
    public Icon Avatar = null!;
    public TextBlock NickNameLabel = null!;
    public Button StartBattleButton = null!;
    public Border Shimmer = null!;
    public Button SettingButton = null!;
    public Button TechTreeButton = null!;
    public Button ModHubButton = null!;
    public Button ReplayButton = null!;
    public Button ShowcaseButton = null!;
    public Button ExitButton = null!;
    public TextBlock VehicleRankLabel = null!;
    public TextBlock VehicleNameLabel = null!;
    public Icon VehicleNationIcon = null!;
    public TextBlock VehicleLoadInfoLabel = null!;
    public Control MiscFlyout = null!;
    public Button AmmunitionButton = null!;
    public Panel AmmunitionSlots = null!;
    /// <summary>
    /// GarageVehicleDataXmlComponent sets the visibility of this dock at every Update, so a value
    /// set elsewhere does not last.
    /// </summary>
    public Control VehicleDataDock = null!;
    public Control VehicleDataDragHandle = null!;
    public Control VehicleDataPanel = null!;
    public TextBlock PerfTitleLabel = null!;
    public Button VehicleDataFoldButton = null!;
    public TextBlock TriangleLabel = null!;
    public TextBlock MaterialLabel = null!;
    public TextBlock RigidLabel = null!;
    public TextBlock VehicleDescLabel = null!;
    /// <summary>
    /// Emptied and refilled whenever the data sheet is rebuilt.
    /// </summary>
    public Panel VehicleDataContainer = null!;
    public Control VehicleStrip = null!;
    public Button CollapseStripButton = null!;
    public Toggle BotUsageToggle = null!;
    public TextBlock BotUsageLabel = null!;
    public ScrollViewer VehicleScroll = null!;
    public Panel VehicleGrid = null!;
    public Control HeroMask = null!;
}
