/*
 * Holds the controls of the hierarchy dock, which MapWorkshopHierarchyUIComponent needs assigned
 * before its OnActivate.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

public sealed partial class MapWorkshopMainWindow_ViewBinding
{
    public Control HierarchyDragHandle = null!;
    public TextBlock HierarchyEmptyLabel = null!;
    public Button HierarchyFoldButton = null!, HierNewFolderButton = null!;
}
