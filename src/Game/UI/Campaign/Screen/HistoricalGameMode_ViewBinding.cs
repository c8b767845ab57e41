using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The named elements of the campaign's screen, in the order of the panels that use them.</summary>
public sealed class HistoricalGameMode_ViewBinding : UdocUIViewResource
{
    // The screen itself, and its upper bar.
    public Panel Root = null!;
    public Toggle MobileModeToggle = null!;
    public TextBlock HeaderTitleLabel = null!;
    public Button ExitButton = null!, LoadPresetButton = null!, SavePresetButton = null!, StartBattleButton = null!;
    public Button CampaignSimpleModeButton = null!, CampaignAdvancedModeButton = null!;

    // The forces that begin.
    public Control CampaignBottomDock = null!, CampaignTeamSetupRoot = null!;
    public Panel RedTeamContent = null!, BlueTeamContent = null!;
    public TextBlock RedTeamLabel = null!, RedTeamCountLabel = null!, RedTeamPlayerIndicator = null!;
    public TextBlock BlueTeamLabel = null!, BlueTeamCountLabel = null!, BlueTeamPlayerIndicator = null!;
    public Button AddRedVehicleButton = null!, JoinRedTeamButton = null!, AddBlueVehicleButton = null!, JoinBlueTeamButton = null!;

    // The vehicles of friends.
    public TextBlock TakeOverTitleLabel = null!;
    public ScrollViewer TakeOverList = null!;
    public Button TakeOverConfirmButton = null!;
}
