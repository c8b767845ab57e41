/*
 * Keeps a virtualized tree in step with an IHierarchySource, and passes the player's selecting,
 * folding and renaming back to it. Rebuild lets the source fill the builder, hands the result to
 * the tree and then restores the selection; typing in the search field leads to the same path
 * after a short delay. Selection and renaming are stored by key, because row elements are recycled
 * and bound to other nodes. The tree's events reach the source only between Attach and Detach, and
 * Dispose also empties the tree.
 */
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>
/// Tree panel of an editor: search, multiple selection, renaming in place, and context menus. An
/// <see cref="IHierarchySource"/> supplies the content.
/// </summary>
public sealed partial class HierarchyTreeController : IDisposable
{
    private const float SearchDebounceMs = 150;

    private readonly IHierarchySource _source;
    private readonly UIContextMenu _menu;
    private readonly HierarchyBuilder _builder = new();
    /// <summary>
    /// One list, cleared and refilled in place and passed to the source itself, so its content
    /// changes with the next selection.
    /// </summary>
    private readonly List<HierarchyNode> _selection = [];

    /// <summary>Keys of the selected nodes, including those that the search hides.</summary>
    private readonly List<string> _selectedKeys = [];

    private readonly VirtualizedTree _tree;
    private readonly TextField _search;
    private readonly TextBlock _title;
    private readonly UITextPlaceholder _searchHint;
    private string? _renamingKey;
    private UiTimer? _searchDebounce;
    /// <summary>
    /// Both flags make CommitRename ignore a loss of focus that the controller itself causes;
    /// _rebuilding also blocks a nested Rebuild.
    /// </summary>
    private bool _rebuilding, _releasingRows;

    /// <param name="panel">Has the elements whose names begin with "hier-".</param>
    /// <param name="nodeTemplate">Template of a row.</param>
    /// <param name="source">Supplies the content.</param>
    /// <param name="menu">The screen's context menu.</param>
    public HierarchyTreeController(Control panel, TemplateSlot nodeTemplate, IHierarchySource source, UIContextMenu menu)
    {
        (_source, _menu) = (source, menu);
        _tree = panel.Part<VirtualizedTree>("hier-tree");
        _search = panel.Part<TextField>("hier-search");
        _title = panel.Part<TextBlock>("hier-title");
        _searchHint = new UITextPlaceholder(_search, panel.Part<TextBlock>("hier-search-hint"));

        _tree.SelectionMode = SelectionMode.Multiple;
        _tree.MakeNode = () => MakeRow(nodeTemplate);
        _tree.BindNode = (element, row) => Bind(HierarchyNodeRow.Of(element)!, (HierarchyNode)row.Node.Data!);
        _tree.UnbindNode = element => Unbind(HierarchyNodeRow.Of(element)!);
    }

    /// <summary>The selected nodes, without those that the search hides.</summary>
    public IReadOnlyList<HierarchyNode> Selection => _selection;

    public void Attach()
    {
        _tree.SelectedIdsChanged += OnSelected;
        _tree.Folded += OnFolded;
        _search.Changed += OnSearchChanged;
        _searchHint.Attach();
        AttachPointer();
    }

    public void Detach()
    {
        _tree.SelectedIdsChanged -= OnSelected;
        _tree.Folded -= OnFolded;
        _search.Changed -= OnSearchChanged;
        _searchHint.Detach();
        // A pending search must not rebuild the tree after detaching.
        _searchDebounce?.Pause();
        DetachPointer();
    }

    public void SetTitle(string text) => _title.Text = text;
    public void SetSearchHint(string text) => _searchHint.SetText(text);

    /// <summary>Rebuilds the tree from the source. Calls during a rebuild are ignored.</summary>
    public void Rebuild()
    {
        if (_rebuilding)
            return;

        _rebuilding = true;
        try
        {
            _builder.Reset(_search.Value);
            _source.BuildHierarchy(_builder);
            // A node that is missing from the new tree ends its renaming, or the key would reopen
            // the field if the node came back.
            if (_renamingKey is not null && !_builder.TryGetId(_renamingKey, out _))
                _renamingKey = null;

            _tree.SetRoots(_builder.Roots, _builder.Groups.Select(static group => (group.Id, group.Expanded)));
            ApplySelection();
        }
        finally
        {
            _rebuilding = false;
        }
    }

    /// <summary>Selects the nodes with these keys, without notifying the source.</summary>
    public void SetSelectedKeys(IReadOnlyList<string> keys)
    {
        if (keys.SequenceEqual(_selectedKeys))
            return;

        string[] chosen = [.. keys];
        _selectedKeys.Clear();
        _selectedKeys.AddRange(chosen);
        ApplySelection();
    }

    public void BeginRename(string key)
    {
        _renamingKey = key;
        _tree.RefreshRows();
    }

    public void CancelRename()
    {
        // The key is cleared before the rows refresh, so the focus lost by the hidden field
        // commits nothing.
        _renamingKey = null;
        _tree.RefreshRows();
    }

    public void Dispose()
    {
        Detach();
        (_tree.BindNode, _tree.UnbindNode) = (null, null);
        _tree.SetRoots([]);
        _builder.Clear();
        _selection.Clear();
        _selectedKeys.Clear();
        _renamingKey = null;
    }

    /// <summary>Tells the source that a group was folded or expanded, except during a search, which expands groups automatically.</summary>
    private void OnFolded(int id)
    {
        // An unknown id or an invalid node fails the pattern, so the source hears nothing of it.
        if (!_builder.HasSearch && _builder.Groups.FirstOrDefault(group => group.Id == id) is { Node.IsValid: true } folded)
            _source.OnGroupExpandedChanged(folded.Node, _tree.IsExpanded(id));
    }

    /// <summary>
    /// Looks up each key in the builder. With keys A, B and C, and B hidden by the search, the tree
    /// and _selection get A and C, while _selectedKeys keeps B for a later rebuild.
    /// </summary>
    private void ApplySelection()
    {
        _selection.Clear();
        List<int> ids = [];
        foreach (string key in _selectedKeys)
        {
            if (!_builder.TryGetId(key, out int id) || !_builder.TryGetNode(key, out HierarchyNode node))
                continue;

            ids.Add(id);
            if (node.IsValid)
                _selection.Add(node);
        }

        // A notification here would run OnSelected, which refills _selectedKeys from the tree and
        // so would lose the hidden keys.
        _tree.SelectQuietly([.. ids]);
    }

    private void OnSelected()
    {
        _selection.Clear();
        _selectedKeys.Clear();
        foreach (int id in _tree.SelectedIds)
        {
            if (_tree.Rows.FirstOrDefault(row => row.Node.Id == id).Node.Data is not HierarchyNode { IsValid: true } node)
                continue;

            _selection.Add(node);
            _selectedKeys.Add(node.key);
        }

        _source.OnSelectionChanged(_selection);
    }

    private void OnSearchChanged(string text)
    {
        // Each change starts the wait again: edits at 0, 100 and 200 ms cause one rebuild, at
        // about 350 ms.
        _searchDebounce ??= _tree.After(SearchDebounceMs, Rebuild);
        _searchDebounce.Restart(SearchDebounceMs);
    }

    private Control MakeRow(TemplateSlot template)
    {
        Control element = template.Clone();
        var row = new HierarchyNodeRow(element);
        // Subscribed once per element; the handlers read the row's Node when they run, so they act
        // on whichever node is bound then.
        row.renameField.KeyDown += OnRenameKey;
        row.renameField.LostFocus += (_, _) => CommitRename(row);
        return element;
    }

    private void Bind(HierarchyNodeRow row, HierarchyNode node)
    {
        row.ApplyNode(node);
        _source.BindNode(node, row);
        // Focus is requested only when the field has just appeared; a refresh during typing must
        // not select all the text again.
        if (row.SetRenaming(_renamingKey == node.key, node.name) && row.IsRenaming)
            row.FocusRename();
    }

    private void Unbind(HierarchyNodeRow row)
    {
        // Hiding the field removes its focus, which must not commit the new name.
        _releasingRows = true;
        row.SetRenaming(false, "");
        _releasingRows = false;
        // The default node is invalid, so clicks on a released row activate nothing and open no
        // menu.
        row.ApplyNode(default);
    }

    private void OnRenameKey(object? sender, KeyEventArgs e)
    {
        if (e.Key == Avalonia.Input.Key.Return)
            CommitRename(HierarchyNodeRow.Of(sender)!);
        else if (e.Key == Avalonia.Input.Key.Escape)
            CancelRename();
        else
            return;

        e.Handled = true;
    }

    private void CommitRename(HierarchyNodeRow row)
    {
        // After Return, hiding the field can also raise LostFocus; the key is null by then, so the
        // name is not committed twice.
        if (_rebuilding || _releasingRows || _renamingKey is null || _renamingKey != row.Node.key)
            return;

        HierarchyNode node = row.Node;
        string name = row.renameField.Value.Trim();
        _renamingKey = null;
        // The trimmed text is compared: " Door " for a node named "Door" counts as unchanged, and
        // only refreshes the rows.
        if (name.Length == 0 || name == node.name)
            _tree.RefreshRows();
        else
            _source.OnNodeRenamed(node, name);
    }
}
