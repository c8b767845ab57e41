/*
 * Holds the controls of the battle HUD as plain fields, with no logic of its own. GameModeXmlCtrl
 * names this type in GetViewType, and its child components reach the fields through their `view`.
 * The fields start as null and must be assigned before a component is activated, because the
 * components use them without null checks. Several components share the one instance, so a
 * control's visibility or children should be changed by the component that manages it.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

public sealed class GameModePanel_ViewBinding : UdocUIViewResource
{
    // The bar at the top, and the minimap.
    public Control Main = null!;
    public Button MenuButton = null!;
    public Button TeamButton = null!;
    public TextBlock FpsLabel = null!;
    public TextBlock PingLabel = null!;
    public TextBlock BattleMetaLabel = null!;
    public Control ScoreBar = null!;
    /// <summary>
    /// Its width is a share of the team's goal, set through FractionPanel.SetW, not a pixel value.
    /// </summary>
    public Control FriendFill = null!;
    public Control EnemyFill = null!;
    public TextBlock FriendScoreLabel = null!;
    public TextBlock EnemyScoreLabel = null!;
    public TextBlock TimerLabel = null!;
    public Control MoonGravityIndicator = null!;
    public CompassTape CompassStrip = null!;
    public Button MinimapCollapseButton = null!;

    // Messages.
    public Panel InfoListContainer = null!;
    public TextBlock CenterInfoLabel = null!;
    public TextBlock RewardInfoLabel = null!;
    public Control CountdownOverlay = null!;
    public TextBlock CountdownTimerLabel = null!;
    public TextBlock CountdownTitleLabel = null!;
    public TextBlock CountdownDescLabel = null!;

    // The chat of online battles.
    public Control ChatArea = null!;
    public Panel ChatMessageContainer = null!;
    public Button ChatOpenButton = null!;
    public Button ChatCloseButton = null!;
    public Button ChatSendButton = null!;
    public Control ChatInputBar = null!;
    public TextField ChatInputField = null!;
    public Dropdown ChatTargetDropdown = null!;
    public Panel PopTextContainer = null!;

    // Tactical map and zone markers.
    public Button TacticalMapOpenButton = null!;
    public Control TacticalMapOverlay = null!;
    public Panel TacticalMapContainer = null!;
    public Button TacticalMapCloseButton = null!;
    public VirtualizedList TacticalMapVehicleList = null!;
    public GameSlider TacticalMapZoomSlider = null!;
    public Control TacticalMapSelectedCard = null!;
    public TextBlock TacticalMapSelectedRank = null!;
    public TextBlock TacticalMapSelectedName = null!;
    public Control TacticalMapCommandPanel = null!;
    public Button TacticalMapDefenceButton = null!;
    public Button TacticalMapFollowButton = null!;
    public Button TacticalMapCancelButton = null!;
    /// <summary>
    /// Hidden in each late update while there are no markers or markers should not show.
    /// </summary>
    public Panel ZoneMarkerLayer = null!;

    // Team list.
    public Control TeamOverlay = null!;
    public Button TeamCloseButton = null!;
    /// <summary>
    /// One row per player, reused between refreshes. The scoreboard adds and trims rows by count,
    /// so other children would be bound as players or removed.
    /// </summary>
    public Panel AllyPlayerList = null!;
    public Panel EnemyPlayerList = null!;
    public TextBlock AllyTitleLabel = null!;
    public TextBlock AllyAliveLabel = null!;
    public TextBlock EnemyAliveLabel = null!;
    /// <summary>
    /// Placed by its left and top margin, measured in the coordinates of TeamOverlay.
    /// </summary>
    public Control TeamActionPrompt = null!;
    public TextBlock TeamActionNickLabel = null!;
    public Button TeamActionCloseButton = null!;
    public Button TeamKickButton = null!;
    public Button TeamBanButton = null!;
    public Button TeamReportButton = null!;
    /// <summary>
    /// Its visibility is also state: while it shows, releasing the scoreboard key does not close
    /// the list.
    /// </summary>
    public Control TeamReportDialog = null!;
    public TextBlock TeamReportNickLabel = null!;
    public TextField TeamReportReasonField = null!;
    public Button TeamReportSubmitButton = null!;
    public Button TeamReportCancelButton = null!;

    // Box selection.
    public Control SelectionTouchArea = null!;
    public Control SelectionBox = null!;

    // The result.
    public Control ResultOverlay = null!;
    /// <summary>
    /// Carries either the victory or the defeat class, set together with the matching label.
    /// </summary>
    public Control ResultAccent = null!;
    public TextBlock VictoryLabel = null!;
    public TextBlock DefeatLabel = null!;
    public Button NextButton = null!;
}
