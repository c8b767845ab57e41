/*
 * Lists the entities of the game world and the components of the selected one as a tree, and hands
 * the selected component to the detail panel. RefreshEntityList runs on Refresh, on a change of
 * the search text, and from Update about twice a second. It fills _entityListItems and then calls
 * RefreshEntityDetail, which fills _compTreeItems and ends in ShowComponent. Rows are bound by
 * index into these two lists, so each is filled before its ShowRows. The selection is kept as an
 * entity id and a component index, and looked up again on each refresh.
 */
using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// The tab with all entities, their components, and the current values of members, read-only. Empty during online battles: it would show
/// the positions of other players.
/// </summary>
public sealed partial class GameLogEntityComponent : UIChildComponent<GameLogOverlayCtrl, GameLogOverlay_ViewBinding>, IUpdatable
{
    private const float RefreshIntervalSec = 0.5f;
    private const int None = -1, Indent = 16, FirstIndent = 12;

    private readonly List<EntityListItem> _entityListItems = [];
    private readonly List<CompTreeItem> _compTreeItems = [];
    /// <summary>
    /// Indexes into the components of the selected entity. They mean nothing for another entity, so
    /// SelectEntity clears them.
    /// </summary>
    private readonly HashSet<int> _expandedComponents = [];
    private long _selectedEntityId = None;
    private int _selectedComponentIndex = None;
    private float _nextEntityRefreshTime;
    private bool _isActive;

    private static bool CanInspect => GameDataManager.Allows(CommandScope.Offline);
    /// <summary>
    /// Null also when inspection is not allowed. The entity list and the selection get their
    /// entities through this property, so the permission is checked again on each use.
    /// </summary>
    private static GameWorld? World => CanInspect ? GameWorldRunner.World : null;
    private GameEntity? SelectedEntity => _selectedEntityId == None ? null : World?.GetEntity(_selectedEntityId);

    public override void OnActivate()
    {
        view.EntityListView.IsLive = view.EntityComponentTree.IsLive = true;
        // The cast needs the exact type that BindEntityItem boxed into Tag, a long.
        view.EntityListView.MakeRow = () => MakeRow("tpl-entity-item", row => SelectEntity((long)row.Tag!));
        view.EntityListView.BindRow = BindEntityItem;
        view.EntityComponentTree.MakeRow = () => MakeRow("tpl-comp-item", row => SelectComponent((CompTreeItem)row.Tag!));
        view.EntityComponentTree.BindRow = BindCompItem;
        view.EntitySearchField.Changed += _ => RefreshEntityList();
    }

    public void Refresh()
    {
        _isActive = true;
        RefreshEntityList();
    }

    /// <summary>
    /// Stops the refresh in Update; the rows and the selection stay.
    /// </summary>
    public void Deactivate() => _isActive = false;

    public void Update(float dt)
    {
        if (_isActive && GameTime.RealNow >= _nextEntityRefreshTime)
            RefreshEntityList();
    }

    public void RefreshEntityList()
    {
        _nextEntityRefreshTime = GameTime.RealNow + RefreshIntervalSec;
        _entityListItems.Clear();
        string filter = view.EntitySearchField.Value;
        foreach (GameEntity entity in World?.Entities.Values ?? [])
        {
            string name = NameOf(entity);
            // The id is compared as text: 12 finds 12, 112 and 1203.
            if (name.Contains(filter, StringComparison.OrdinalIgnoreCase) || entity.Id.ToString().Contains(filter))
                _entityListItems.Add(new EntityListItem(entity.Id, name, entity.Components.Count));
        }

        view.EntityListView.ShowRows(_entityListItems.Count);
        RefreshEntityDetail();
    }

    private static string NameOf(GameEntity entity) => entity.Root?.Object.Name ?? "(no root)";

    private Control MakeRow(string template, Action<Control> onClick)
    {
        Control row = RootUI.GetTemplate(template)!.Clone();
        UDocUIUtil.OnClick(row, () => onClick(row));
        return row;
    }

    private void SelectEntity(long id)
    {
        (_selectedEntityId, _selectedComponentIndex) = (id, None);
        _expandedComponents.Clear();
        // The items are the same, but their rows must be bound again to move the mark of the
        // selection.
        view.EntityListView.RefreshRows();
        RefreshEntityDetail();
    }

    private void SelectComponent(CompTreeItem item)
    {
        _selectedComponentIndex = item.ComponentIndex;
        // Remove returns true if the component was unfolded, and Add is then skipped, so a click
        // toggles. A component without children is just selected.
        if (item.HasChildren && !_expandedComponents.Remove(item.ComponentIndex))
            _expandedComponents.Add(item.ComponentIndex);
        RefreshEntityDetail();
    }

    private void RefreshEntityDetail()
    {
        _compTreeItems.Clear();
        GameEntity? entity = SelectedEntity;
        if (entity is not null)
            AddComponents(entity, parent: null, depth: 0);
        view.EntityComponentTree.ShowRows(_compTreeItems.Count);
        // The permission comes first, since World is null without it as well.
        view.EntityDetailHeader.Text = !CanInspect ? "Not in a battle online"
            : World is null ? "No active GameWorld"
            : entity is null ? "Select an entity"
            : $"Entity {entity.Id} — {NameOf(entity)}  [{entity.State}]";

        // Look the component up each time: the previous one may have returned to its pool, and now belong to another entity.
        GameComponent? component = entity is not null && _selectedComponentIndex >= 0 && _selectedComponentIndex < entity.Components.Count
            ? entity.Components[_selectedComponentIndex]
            : null;
        ShowComponent(component);
    }

    /// <summary>
    /// Adds the components whose parent is the given one, depth first; null starts with the roots.
    /// If Hand is a child of Arm, and Arm of Body, Hand gets a row at depth 2 once both Body and
    /// Arm are unfolded. Components that are each other's parent are not reached from the roots, so
    /// they get no row and cause no endless recursion.
    /// </summary>
    private void AddComponents(GameEntity entity, GameComponent? parent, int depth)
    {
        foreach ((int i, GameComponent component) in entity.Components.Index())
        {
            if (ParentIn(entity, component) != parent)
                continue;

            bool hasChildren = entity.Components.Any(child => ParentIn(entity, child) == component);
            bool isExpanded = hasChildren && _expandedComponents.Contains(i);
            _compTreeItems.Add(new CompTreeItem(i, depth, hasChildren, isExpanded));
            if (isExpanded)
                AddComponents(entity, component, depth + 1);
        }
    }

    /// <summary>
    /// A parent that is the component itself, or is not in this entity, counts as none. The
    /// component then becomes a root instead of missing from the tree.
    /// </summary>
    private static GameComponent? ParentIn(GameEntity entity, GameComponent component) =>
        component.Parent is { } parent && parent != component && entity.Components.Contains(parent) ? parent : null;

    private void BindEntityItem(Control row, int index)
    {
        EntityListItem item = _entityListItems[index];
        row.Tag = item.Id;
        row.Part<TextBlock>("gl-entity-item-id").Text = $"{item.Id}";
        row.Part<TextBlock>("gl-entity-item-name").Text = item.RootName;
        row.Part<TextBlock>("gl-entity-item-count").Text = $"({item.ComponentCount})";
        row.Part<Control>("gl-entity-item").Classes.Set("g-selected", item.Id == _selectedEntityId);
    }

    private void BindCompItem(Control row, int index)
    {
        CompTreeItem item = _compTreeItems[index];
        row.Tag = item;
        // Components may have gone since the tree was built; the row is then left as it is.
        if (SelectedEntity is not { } entity || item.ComponentIndex >= entity.Components.Count)
            return;

        GameComponent component = entity.Components[item.ComponentIndex];
        (bool isEnabled, bool isChild) = (component.Enabled, item.Depth > 0);
        Border node = row.Part<Border>("gl-comp-node");
        node.Classes.Set("g-selected", item.ComponentIndex == _selectedComponentIndex);
        // Depth 2 gives a left padding of 2 * 16 + 12 = 44.
        node.Padding = new Thickness(item.Depth * Indent + FirstIndent, 4, 8, 4);
        row.Part<TextBlock>("gl-comp-arrow").Text = !item.HasChildren ? "" : item.IsExpanded ? "▼" : "▶";

        Classes dot = row.Part<Control>("gl-comp-dot").Classes;
        // Exactly one of the three classes is set. The others are taken off explicitly, as the row
        // may have shown another component before.
        dot.Set("gl-comp-dot--enabled", isEnabled && !isChild);
        dot.Set("gl-comp-dot--child", isEnabled && isChild);
        dot.Set("gl-comp-dot--disabled", !isEnabled);

        TextBlock name = row.Part<TextBlock>("gl-comp-name");
        name.Text = component.GetType().Name + (string.IsNullOrEmpty(component.DebugName) ? "" : $" ({component.DebugName})");
        name.Classes.Set("gl-comp-name--child", isEnabled && isChild);
        name.Classes.Set("gl-comp-name--disabled", !isEnabled);
        row.Part<TextBlock>("gl-comp-order").Text = component.UpdateOrder == 0 ? "" : $"[{component.UpdateOrder}]";
    }

    /// <summary>
    /// Holds copies, so that a row can be bound even if the entity has gone since.
    /// </summary>
    private readonly record struct EntityListItem(long Id, string RootName, int ComponentCount);

    private readonly record struct CompTreeItem(int ComponentIndex, int Depth, bool HasChildren, bool IsExpanded);
}
