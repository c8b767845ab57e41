/*
 * Gives the commander components typed access to the controls of their shared panel, which they
 * reach through view. It has no logic: the fields start as null despite their non-nullable types,
 * so they must be assigned before OnActivate, where several components already attach handlers to
 * them. Visibility is driven by the components, with the two layers switched by stage and by
 * whether the player drives a unit.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

public sealed class CommanderRtsPanel_ViewBinding : UdocUIViewResource
{
    // Elements of both stages, deployment and battle.
    public Control Root = null!;
    /// <summary>
    /// Source of the battlefield's pointer events. It is taken out of hit testing while the player
    /// drives a unit or draws a selection box.
    /// </summary>
    public Control SceneView = null!;
    public Control TeamTabs = null!;
    public Control DirectControlBar = null!;
    public Control MobileCameraCluster = null!;
    public Control RotateCluster = null!;
    public Control RotateLeftButton = null!;
    public Control RotateRightButton = null!;
    /// <summary>
    /// Shared parent of the order lines and the name markers, and the layer for which both project
    /// world positions.
    /// </summary>
    public Panel MarkerLayer = null!;
    public TextBlock BlueCountLabel = null!;
    public TextBlock StageLabel = null!;
    public TextBlock RedCountLabel = null!;
    public TextBlock CursorKeyLabel = null!;
    public Button BlueTeamButton = null!;
    public Button RedTeamButton = null!;
    public Button StopControlButton = null!;
    public Toggle MobileModeToggle = null!;

    // Deployment stage.
    public Control DeploymentLayer = null!;
    public Control VehicleStripRoot = null!;
    public Control PresetMenu = null!;
    public Panel DeploymentUnitGrid = null!;
    public Panel VehicleGrid = null!;
    public ScrollViewer VehicleScroll = null!;
    public TextBlock DeploymentUnitCountLabel = null!;
    public TextBlock SelectedVehicleLabel = null!;
    public TextBlock PresetSaveSectionLabel = null!;
    public TextBlock PresetEmptyLabel = null!;
    public TextBlock PresetCountLabel = null!;
    public Button ExitButton = null!;
    public Button StartBattleButton = null!;
    public Button RemoveDeploymentButton = null!;
    public Button PresetMenuButton = null!;
    public Button SavePresetButton = null!;
    public TextField PresetNameField = null!;
    public ListBox PresetList = null!;

    // Battle stage.
    public Control BattleHudLayer = null!;
    /// <summary>
    /// Must contain the "mm-root" control, which the minimap looks up on activation.
    /// </summary>
    public Control RtsMinimapPanel = null!;
    public Control SelectedUnitInfoPanel = null!;
    public Control SelectionPanel = null!;
    public Panel UnitGrid = null!;
    public TextBlock SelectedUnitTeamLabel = null!;
    public TextBlock SelectedUnitNameLabel = null!;
    public TextBlock SelectedUnitsLabel = null!;
    public Button BoxSelectButton = null!;
    public Button SelectAllButton = null!;
    public Button FocusButton = null!;
    public Button MoveButton = null!;
    public Button AttackButton = null!;
    public Button DefenceButton = null!;
    public Button HoldButton = null!;
    public Button TakeControlButton = null!;
    public Button ClearSelectionButton = null!;
    public Button CancelCommandButton = null!;
}
