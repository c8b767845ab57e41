using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The named elements of the map workshop. Each panel has a part of this class beside it.</summary>
public sealed partial class MapWorkshopMainWindow_ViewBinding : UdocUIViewResource
{
    // What several panels use.
    public Control SceneView = null!, Hierarchy = null!, RightDock = null!, BottomDock = null!;

    // The small panels of the bar above.
    public Button UndoButton = null!, RedoButton = null!;
    public Panel SnapBar = null!;
}
