using System.Runtime.InteropServices;
using Avalonia.Collections;
using Avalonia.Controls;
using Avalonia.Threading;

namespace Vantrel.Engine;

/// <summary>A node of a tree. IDs are chosen by the caller and must be unique within the tree.</summary>
public readonly record struct TreeNode(int Id, object? Data = null, List<TreeNode>? Children = null);

/// <summary>A visible node with its depth and state, for a row.</summary>
public readonly record struct TreeRow(TreeNode Node, int Depth, bool IsExpanded);

/// <summary>
/// A tree as a virtualized list, so that thousands of nodes cost little more than the visible rows. Each row is
/// in a <see cref="TreeRowFrame"/>. Expanded and selected nodes are remembered by ID, even if the tree is replaced.
/// </summary>
public sealed class VirtualizedTree : VirtualizedList
{
    private readonly HashSet<int> _expanded = [];
    private readonly List<int> _selected = [];

    /// <summary>
    /// IDs of the rows. The toolkit is told only of the part that has changed, because creating all rows anew takes many
    /// times as long.
    /// </summary>
    private readonly AvaloniaList<int> _ids = [];
    private IReadOnlyList<TreeNode> _roots = [];
    private List<TreeRow> _rows = [];
    private bool _isQuiet;

    public VirtualizedTree()
    {
        base.MakeRow = () => new TreeRowFrame(MakeNode(), Fold);
        BindRow = (frame, index) =>
        {
            ((TreeRowFrame)frame).Show(_rows[index]);
            BindNode?.Invoke(((TreeRowFrame)frame).Content, _rows[index]);
        };
        base.UnbindRow = frame => UnbindNode?.Invoke(((TreeRowFrame)frame).Content);
        SelectionChanged += (_, _) => TakeSelection();
        ItemsSource = _ids;

        // If this were on, the toolkit would create all rows anew, even when the selection moves by a single row.
        AutoScrollToSelectedItem = false;
    }

    /// <summary>Raised when the player has changed the selection, and by <see cref="Select"/>.</summary>
    public event Action? SelectedIdsChanged;

    /// <summary>Raised when the player has expanded or collapsed a group, with its ID.</summary>
    public event Action<int>? Folded;

    /// <summary>Creates an empty row, without arrow and indentation.</summary>
    public Func<Control> MakeNode { get; set; } = static () => new TextBlock();

    public Action<Control, TreeRow>? BindNode { get; set; }
    public Action<Control>? UnbindNode { get; set; }

    /// <summary>All nodes that are not in a collapsed group, from top to bottom.</summary>
    public IReadOnlyList<TreeRow> Rows => _rows;

    /// <summary>The selected nodes, in the order in which they were selected. Collapsing their group does not deselect them.</summary>
    public IReadOnlyList<int> SelectedIds => _selected;

    /// <summary>Replaces the tree.</summary>
    /// <param name="roots">Its top-level nodes.</param>
    /// <param name="groups">Groups to expand or collapse; the others stay as they are.</param>
    public void SetRoots(IReadOnlyList<TreeNode> roots, IEnumerable<(int Id, bool IsExpanded)>? groups = null)
    {
        _roots = roots;
        foreach ((int id, bool isExpanded) in groups ?? [])
            _ = isExpanded ? _expanded.Add(id) : _expanded.Remove(id);
        Flatten();
    }

    public bool IsExpanded(int id) => _expanded.Contains(id);

    public void SetExpanded(int id, bool isExpanded)
    {
        if (isExpanded ? _expanded.Add(id) : _expanded.Remove(id))
            Flatten();
    }

    /// <summary>Selects exactly these nodes, as the player would.</summary>
    public void Select(params ReadOnlySpan<int> ids)
    {
        SelectQuietly(ids);
        SelectedIdsChanged?.Invoke();
    }

    /// <summary>Selects exactly these nodes without raising an event. After a change, scrolls to the last of them if it has a row.</summary>
    public void SelectQuietly(params ReadOnlySpan<int> ids)
    {
        if (!ids.SequenceEqual(CollectionsMarshal.AsSpan(_selected)))
            Dispatcher.UIThread.Post(Reveal, DispatcherPriority.Loaded);
        _selected.Clear();
        _selected.AddRange(ids);
        ShowSelection();
    }

    /// <summary>Scrolls to the last selected node if it has a row, no further than necessary. All rows have the same height.</summary>
    private void Reveal()
    {
        int index = _selected.Count == 0 ? -1 : _rows.FindIndex(row => row.Node.Id == _selected[^1]);
        if (index < 0 || Scroll is not { } window || GetRealizedContainers().FirstOrDefault() is not { } any)
            return;

        // Stop just before the end: at the very end, the toolkit would create all rows anew.
        const double untilEnd = 1;
        double height = any.Bounds.Height, top = index * height, lowest = top + height - window.Viewport.Height - untilEnd;
        window.Offset = new Avalonia.Vector(0, Math.Clamp(window.Offset.Y, Math.Min(lowest, top), top));
    }

    private void Fold(int id)
    {
        SetExpanded(id, !IsExpanded(id));
        Folded?.Invoke(id);
    }

    private void Flatten()
    {
        _rows = [];

        // An explicit stack instead of recursion: trees may be thousands of nodes deep.
        var next = new Stack<(TreeNode Node, int Depth)>();
        Put(_roots, depth: 0);
        while (next.TryPop(out (TreeNode Node, int Depth) entry))
        {
            bool isExpanded = _expanded.Contains(entry.Node.Id);
            _rows.Add(new TreeRow(entry.Node, entry.Depth, isExpanded));
            if (isExpanded)
                Put(entry.Node.Children ?? [], entry.Depth + 1);
        }

        _isQuiet = true;
        ReplaceIds(_rows.ConvertAll(static row => row.Node.Id));
        BindAgain();
        ShowSelection();

        void Put(IReadOnlyList<TreeNode> nodes, int depth)
        {
            for (int i = nodes.Count - 1; i >= 0; i--)
                next.Push((nodes[i], depth));
        }
    }

    /// <summary>Updates the IDs of the rows, and replaces only the part that differs.</summary>
    private void ReplaceIds(List<int> ids)
    {
        int start = 0, end = 0, most = Math.Min(ids.Count, _ids.Count);
        while (start < most && ids[start] == _ids[start])
            start++;
        while (end < most - start && ids[^(end + 1)] == _ids[_ids.Count - 1 - end])
            end++;

        if (_ids.Count - start - end is > 0 and var gone)
            _ids.RemoveRange(start, gone);
        if (ids.Count - start - end is > 0 and var come)
            _ids.InsertRange(start, ids.GetRange(start, come));
    }

    private void ShowSelection()
    {
        _isQuiet = true;
        Selection.BeginBatchUpdate();
        Selection.Clear();
        for (int i = 0; i < _rows.Count && _selected.Count > 0; i++)
        {
            if (_selected.Contains(_rows[i].Node.Id))
                Selection.Select(i);
        }

        Selection.EndBatchUpdate();
        _isQuiet = false;
    }

    /// <summary>The toolkit sorts the selection by row, but the editors need the order in which nodes were selected.</summary>
    private void TakeSelection()
    {
        if (_isQuiet)
            return;

        int[] chosen = [.. Selection.SelectedIndexes.Where(index => index < _rows.Count).Select(index => _rows[index].Node.Id)];
        _selected.RemoveAll(id => !chosen.Contains(id));
        _selected.AddRange(chosen.Except([.. _selected]));
        SelectedIdsChanged?.Invoke();
    }
}
