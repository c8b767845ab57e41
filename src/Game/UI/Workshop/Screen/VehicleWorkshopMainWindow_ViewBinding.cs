/*
 * Holds the references through which the workshop's components reach their elements, as their
 * view. The fields start as null, and null! keeps the compiler from warning about it, so a read
 * before assignment fails only at run time. Several components read their fields in OnActivate,
 * which means that the assignment has to come before activation. The declared type decides what a
 * component can do with an element, such as listen to Click on a Button.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The named elements of the vehicle workshop, grouped by panel.</summary>
public sealed class VehicleWorkshopMainWindow_ViewBinding : UdocUIViewResource
{
    // General.
    public Control WorkshopBar = null!, SceneView = null!;
    /// <summary>
    /// VehicleWorkshopMenuUIComponent sets this text in BindL10n.
    /// </summary>
    public TextBlock TitleLabel = null!;
    public Toggle MobileModeToggle = null!;
    /// <summary>
    /// A click on ExitButton asks GameModeManager to leave the game mode.
    /// </summary>
    public Button ExitButton = null!, FileButton = null!;
    /// <summary>
    /// WorldLayer is both the parent of the floating labels and the layer for which their positions
    /// are projected, so the two uses have to stay on the same element.
    /// </summary>
    public Panel WorldLayer = null!, MobileCameraCluster = null!;

    // Hierarchy.
    public Control HierarchyPanel = null!, HierarchyDragHandle = null!;
    public Button HierarchyFoldButton = null!, HierExpandAllButton = null!, HierCollapseAllButton = null!;

    // The parts under a tap.
    public Control DragPickPanel = null!;
    public TextBlock DragPickTitleLabel = null!;
    public Button DragPickCloseButton = null!;
    public ScrollViewer DragPickList = null!;

    // Undo and redo, and the test drive.
    public Control CommandBar = null!;
    public Button UndoButton = null!, RedoButton = null!, TestDriveButton = null!;

    // Actions on the selected parts.
    public Control PickOpsBar = null!, PickActionsBar = null!, MultiPickButton = null!;
    public Button CopyButton = null!, PasteButton = null!, CutButton = null!, CancelPickOpButton = null!, FocusPickButton = null!, DeletePickButton = null!;
    /// <summary>
    /// MultiPickLabel goes with MultiPickButton, which is declared as a plain Control and so does
    /// not offer the Click event of the other buttons here.
    /// </summary>
    public TextBlock CopyPickLabel = null!, PastePickLabel = null!, CutPickLabel = null!, CancelPickLabel = null!, FocusPickLabel = null!, DeletePickLabel = null!, MultiPickLabel = null!;

    // Snapping, gizmos, camera and view.
    public Panel SnapBar = null!;
    public Control TransformBar = null!, TransformSpaceIcon = null!;
    public Button TransformMoveButton = null!, TransformRotateButton = null!, TransformScaleButton = null!, TransformNoneButton = null!, TransformSpaceButton = null!, CameraOptionButton = null!;
    public Toggle XRayToggle = null!;

    // Inspector.
    public Control InspectorDragHandle = null!, InspectorPanel = null!, InspectorEmpty = null!, InspectorFields = null!, RuleInfo = null!, RuleSymmetry = null!;
    public Button InspectorBackButton = null!, InspectorFoldButton = null!, InspectorCloseButton = null!, InspectorSearchClearButton = null!, SymmetryXButton = null!, SymmetryYButton = null!, SymmetryZButton = null!;
    public TextBlock InspectorPathLabel = null!, InspectorSearchHintLabel = null!, InspectorNoMatchLabel = null!, InspectorEmptyLabel = null!;
    public TextBlock RuleNameLabel = null!, RuleTypeLabel = null!, RuleDescriptionLabel = null!, SymmetryTitleLabel = null!;
    public TextField InspectorSearchField = null!;
    /// <summary>
    /// The running gear component sets the offset to the Y of a section title, measured within
    /// InspectorFields. This fits only while InspectorFields starts at the top of the scrolled
    /// content.
    /// </summary>
    public ScrollViewer InspectorScroll = null!;
    public Icon RuleIcon = null!;

    // Schematics of running gear and turret, and the filters for running gear.
    public Panel InspectorSchematic = null!, InspectorTurretSchematic = null!;
    /// <summary>
    /// Goes to TurretSchematicControl together with its panel, whereas the schematic of running
    /// gear takes a panel alone.
    /// </summary>
    public TextBlock InspectorTurretValueLabel = null!;
    /// <summary>
    /// Shown only for running gear in object mode, and hidden while a sub-object such as a tire is
    /// picked.
    /// </summary>
    public Control InspectorCategoryBar = null!;
    /// <summary>
    /// The selected look of these buttons comes from a style class that RefreshPickedRule sets, not
    /// from a state of their own.
    /// </summary>
    public Button InspectorCatAllButton = null!, InspectorCatWheelsButton = null!, InspectorCatTrackButton = null!, InspectorCatEngineButton = null!, InspectorCatMobilityButton = null!;
    /// <summary>
    /// Works as a switch although it is a plain Button: the running gear component holds the state
    /// and flips it at each click.
    /// </summary>
    public Button InspectorModifiedButton = null!;

    // Mesh editing tools.
    public Control PlyformBar = null!, PlyformShelf = null!, PfShelfDragHandle = null!;
    public Button PfObjectButton = null!, PfVertexButton = null!, PfEdgeButton = null!, PfFaceButton = null!;
    public TextBlock PfObjectLabel = null!, PfVertexLabel = null!, PfEdgeLabel = null!, PfFaceLabel = null!, PfStatusLabel = null!, PfShelfTitleLabel = null!;
    public Button PfExtrudeButton = null!, PfBevelButton = null!, PfSmoothButton = null!, PfSubdivideButton = null!, PfFlipNormalButton = null!, PfSplitFaceButton = null!, PfMergePolyButton = null!;
    public Button PfMergeSameGroupButton = null!, PfMergeCenterButton = null!, PfMergeFirstButton = null!, PfFillHolesButton = null!, PfInvertSelectionButton = null!, PfDeleteButton = null!;
    public SliderField PfExtrudeSlider = null!, PfBevelSlider = null!, PfSmoothSlider = null!;
    /// <summary>
    /// Extrude, bevel and smooth have a slider each, and these labels match them one to one.
    /// </summary>
    public TextBlock PfExtrudeParamLabel = null!, PfBevelParamLabel = null!, PfSmoothParamLabel = null!;

    // Ammunition card.
    public Panel AmmoCardSchematic = null!;
    public TextBlock AmmoCardValueLabel = null!;
    public Control AmmoCardOverlay = null!;
    public TextBlock AmmoCardTitleLabel = null!;
    /// <summary>
    /// A Panel despite its name, so it takes child elements and has no Text to set.
    /// </summary>
    public Panel AmmoCardPenTableLabel = null!;
    public Button AmmoCardCloseButton = null!;

    // The catalogue of parts.
    public Control EquipOverlay = null!, EquipEmpty = null!;
    public TextBlock EquipTitleLabel = null!, EquipEmptyLabel = null!;
    public Button EquipLoadButton = null!, EquipShareButton = null!, EquipCloseButton = null!, EquipAllButton = null!, EquipTurretButton = null!, EquipGunButton = null!, EquipItemButton = null!;
    public TextField EquipSearchField = null!;
    public ScrollViewer EquipList = null!;

    // Selection list.
    public Control PickItemsOverlay = null!;
    public TextBlock PickItemsTitleLabel = null!;
    public Button PickItemsCloseButton = null!, PickItemsConfirmButton = null!;
    public VirtualizedList PickItemsList = null!;

    // Notice of the supervised edition, test drive, and loading mask.
    public Control SupervisedBadge = null!, TestDriveBar = null!, LoadingMask = null!, LoadingToast = null!, LoadingSpinner = null!;
    /// <summary>
    /// Both texts are set in BindL10n, each by the component that controls the visibility of the
    /// surrounding notice.
    /// </summary>
    public TextBlock SupervisedLabel = null!, LoadingLabel = null!;
    public Button StopActButton = null!;
}
