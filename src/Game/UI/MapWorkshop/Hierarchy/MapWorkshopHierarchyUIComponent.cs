/*
 * Keeps the dock's tree in step with the map. Commands, a loaded map and a change of language
 * merely set _isDirty, and Update then rebuilds the tree once, however many changes came together.
 * Selection runs both ways: picks in the tree go to the selection component, and its change event
 * comes back through Show. OnActivate creates the source, the controller and the resizer, which
 * AddListeners then attaches, so it must run first.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode.MapDIY;

namespace Vantrel.Core.MapWorkshop;

/// <summary>Dock on the left with the tree of the map. Its selection is synchronized with the scene.</summary>
public sealed class MapWorkshopHierarchyUIComponent : MapWorkshopUIComponent, IUpdatable
{
    private const double MinWidth = 150, MaxWidthRatio = 0.4;
    /// <summary>
    /// Keys for the stored width and fold state. With other keys, values stored earlier would not
    /// be found.
    /// </summary>
    private const string WidthKey = "HIERARCHY_WIDTH", CollapsedKey = "HIERARCHY_COLLAPSED";

    private HierarchyTreeController _hierarchy = null!;
    private UIPanelResizer _resizer = null!;

    /// <summary>Whether the tree is outdated. The next update rebuilds it.</summary>
    private bool _isDirty;

    /// <summary>Whether only folders are selected in the tree.</summary>
    public bool HasOnlyFolders => _hierarchy.Selection.Count > 0 && _hierarchy.Selection.All(static node => node.payload is DIYMapFolder);

    /// <summary>
    /// Looked up at each use. If it is null, picks in the tree have no effect on the scene, and
    /// Update skips its check of the selection.
    /// </summary>
    private MapWorkshopSelectionUIComponent? Selection => Entity.Get<MapWorkshopSelectionUIComponent>();

    public override void OnActivate()
    {
        var source = new MapDIYHierarchySource(gameMode)
        {
            onSelectItems = items => Selection?.SetSelection(items),
            onFocusItem = item => gameMode.FocusItems([item])
        };
        UDocUIUtil.SharedTemplate("tpl-hier-panel").CloneInto(view.Hierarchy.Part<Panel>("HierarchyContent"));
        _hierarchy = new HierarchyTreeController(view.Hierarchy, UDocUIUtil.SharedTemplate("tpl-hier-node"), source, ctrl.ContextMenu);
        // Completes the link in both directions. It must be set before a rename can start from the
        // tree.
        source.controller = _hierarchy;

        _resizer = new UIPanelResizer(view.HierarchyDragHandle, view.Hierarchy, RootUI.UIDocument.Root, UIResizeAxis.Horizontal, MinWidth, MaxWidthRatio, invertDelta: false);
        BindPanelStorage(_resizer, WidthKey, CollapsedKey);
        _resizer.BindFoldButton(view.HierarchyFoldButton);
        view.HierNewFolderButton.Click += (_, _) => gameMode.ExecuteCommand(new MapDIYCreateFolderCommand(LocalizationManager.Get("MW_NewFolder")));
        _hierarchy.Rebuild();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_hierarchy.Attach, _hierarchy.Detach);
        Listen(_resizer.Attach, _resizer.Detach);
        Listen(gameMode.OnCommandsChanged, OnCommandsChanged);
        Listen(gameMode.OnMapLoaded, OnMapLoaded);
        Listen<MapWorkshopSelectionChangedEvent>(OnSelectionChanged);
    }

    public override void BindL10n()
    {
        _hierarchy.SetTitle(LocalizationManager.Get("Hierarchy"));
        _hierarchy.SetSearchHint(LocalizationManager.Get("Search"));
        ToolTip.SetTip(view.HierNewFolderButton, LocalizationManager.Get("MW_AddFolder"));
        view.HierarchyEmptyLabel.Text = DIYMapSerializationUtil.Describe(DIYMapSerializationUtil.NeededTags, "map_category_grounds");
        // Badges show translated names, so the rows have to be built again, which is left to the
        // next update.
        _isDirty = true;
    }

    public void Update(float dt)
    {
        // Checked at each update, ahead of the early return, because the end of a load need not
        // coincide with a rebuild. While a map is loading, the label stays hidden even if there
        // are no items yet.
        view.HierarchyEmptyLabel.IsVisible = gameMode is { RegisteredItems.Count: 0, IsLoadingMap: false };
        if (!_isDirty)
            return;

        // Reset before rebuilding, so a change reported during the rebuild is kept for the next
        // update.
        _isDirty = false;
        _hierarchy.Rebuild();
        // A command or a load can take away selected items. One that is gone or no longer
        // registered is enough to clear the whole selection.
        if (Selection is { } selection && selection.SelectedItems.Any(item => !item.Exists() || !gameMode.RegisteredItems.Contains(item)))
            selection.ClearSelection();
    }

    public override void OnDeactivate()
    {
        _hierarchy.Dispose();
        base.OnDeactivate();
    }

    /// <summary>Selects exactly these items in the tree.</summary>
    public void Show(IReadOnlyList<DIYMapItemComponent> items) => _hierarchy.SetSelectedKeys([.. items.Select(MapDIYHierarchySource.GetItemKey)]);

    /// <summary>
    /// Uses "or", so a command that leaves the tree alone cannot cancel a rebuild that is still
    /// due: true | false stays true.
    /// </summary>
    private void OnCommandsChanged(bool hierarchyDirty) => _isDirty |= hierarchyDirty;
    private void OnMapLoaded() => _isDirty = true;

    private void OnSelectionChanged(MapWorkshopSelectionChangedEvent change) => Show(change.selectedItems);
}
