/*
 * Gives the campaign's components typed access to the elements of the screen's document.
 * HistoricalGameModeUICtrl names this type in GetViewType, and its child components share the
 * instance as their view. Nothing here assigns the fields, so they must be filled before a
 * component's OnActivate, which already attaches handlers to buttons.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The named elements of the campaign's screen.</summary>
public sealed class HistoricalGameMode_ViewBinding : UdocUIViewResource
{
    // General, and the top bar.
    public Panel Root = null!;
    public Toggle MobileModeToggle = null!;
    public TextBlock HeaderTitleLabel = null!;
    /// <summary>
    /// HistoricalGameModeLoadSaveHandler attaches the load and save buttons to the overlay's panels
    /// and sets their texts.
    /// </summary>
    public Button ExitButton = null!, LoadPresetButton = null!, SavePresetButton = null!, StartBattleButton = null!;
    public Button CampaignSimpleModeButton = null!, CampaignAdvancedModeButton = null!;

    // Tools for the map.
    public Control SceneView = null!;
    /// <summary>
    /// Enabled according to the command history, through RefreshUndoRedo.
    /// </summary>
    public Button CampaignUndoButton = null!, CampaignRedoButton = null!;
    /// <summary>
    /// Each stands for one gizmo mode in the scene component's Tools list, which also controls its
    /// highlight and whether it is enabled.
    /// </summary>
    public Button CampaignSelectToolButton = null!, CampaignMoveToolButton = null!, CampaignRotateToolButton = null!, CampaignScaleToolButton = null!;
    /// <summary>
    /// Each starts the placement of one object type and takes that type's name as its text, so a
    /// text set in the document is replaced.
    /// </summary>
    public Button CampaignPlaceSpawnButton = null!, CampaignPlaceAreaButton = null!, CampaignPlaceObjectiveButton = null!;
    /// <summary>
    /// Names the object to place during a placement, and otherwise shows the general hint.
    /// </summary>
    public TextBlock CampaignSceneHintLabel = null!;

    // Hierarchy.
    public Control CampaignHierarchyPanel = null!, CampaignHierarchyDragHandle = null!;
    /// <summary>
    /// The add button opens a menu with all object types and reinforcements.
    /// </summary>
    public Button CampaignHierarchyFoldButton = null!, AddCampaignObjectButton = null!;

    // Inspector.
    public Control CampaignInspectorPanel = null!, CampaignInspectorDragHandle = null!, CampaignInspectorHeader = null!, CampaignInspectorEmpty = null!;
    public Button CampaignInspectorFoldButton = null!;
    public TextBlock CampaignInspectorTitleLabel = null!, CampaignInspectorTypeLabel = null!, CampaignInspectorEmptyLabel = null!;
    public ScrollViewer CampaignInspectorScrollView = null!;
    public Panel CampaignInspectorContent = null!;

    // The bottom dock: initial forces and stages.
    public Control CampaignBottomDock = null!, CampaignBottomDockDragHandle = null!, CampaignTimelinePanel = null!;
    public Button CampaignInitialForcesTabButton = null!, CampaignTimelineTabButton = null!, CampaignBottomDockFoldButton = null!;
    public Button AddCampaignStageButton = null!, CampaignValidateButton = null!;
    public TextBlock CampaignTimelineSummaryLabel = null!, CampaignValidationStatusLabel = null!, CampaignValidationHintLabel = null!;
    public ScrollViewer CampaignTimelineScrollList = null!;
    public Control CampaignTeamSetupRoot = null!;
    public Panel RedTeamContent = null!, BlueTeamContent = null!;
    public TextBlock RedTeamLabel = null!, RedTeamCountLabel = null!, RedTeamPlayerIndicator = null!;
    public TextBlock BlueTeamLabel = null!, BlueTeamCountLabel = null!, BlueTeamPlayerIndicator = null!;
    public Button AddRedVehicleButton = null!, JoinRedTeamButton = null!, AddBlueVehicleButton = null!, JoinBlueTeamButton = null!;

    // Taking over a friend's vehicle.
    public TextBlock TakeOverTitleLabel = null!;
    public ScrollViewer TakeOverList = null!;
    public Button TakeOverConfirmButton = null!;
}
