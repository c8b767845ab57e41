using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Named elements of the map workshop. Some panels have their own part of this class.</summary>
public sealed partial class MapWorkshopMainWindow_ViewBinding : UdocUIViewResource
{
    /// <summary>Receives the pointer input for the map.</summary>
    public Control SceneView = null!;
    public Control Hierarchy = null!, Inspector = null!, Project = null!;

    // The docks.
    public Control RightDock = null!, RightDockDragHandle = null!, BottomDock = null!, BottomDockDragHandle = null!;
    public Panel RightDockSlot = null!, BottomDockSlot = null!;
    public Button RightInspectorTabButton = null!, RightProjectTabButton = null!, RightDockLayoutButton = null!, RightDockFoldButton = null!;
    public Button BottomProjectTabButton = null!, BottomDockLayoutButton = null!, BottomDockFoldButton = null!;

    // Touch controls.
    public Toggle MobileModeToggle = null!;
    public Panel MobileCameraCluster = null!;

    // The bar at the top.
    public Button UndoButton = null!, RedoButton = null!, GizmoMoveButton = null!, GizmoRotateButton = null!, GizmoScaleButton = null!, CoordToggleButton = null!;
    public Icon CoordToggleIcon = null!;
    public Panel SnapBar = null!;
    public Control SelectionSeparator = null!;
    public TextBlock SelectionLabel = null!;

    // Actions on the selected items.
    public Control SelectionActions = null!;
    public Button DuplicateButton = null!, DeleteButton = null!;
    public TextBlock DuplicateLabel = null!, DeleteLabel = null!;
}
