using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>One entry of a tree. Ids are the game's own and unique within the tree.</summary>
public sealed class TreeNode(int id, object? data = null)
{
    public int Id { get; } = id;
    public object? Data { get; } = data;
    public List<TreeNode> Children { get; } = [];
}

/// <summary>An entry of a tree as a row sees it.</summary>
public readonly record struct TreeRow(TreeNode Node, int Depth, bool IsExpanded);

/// <summary>A tree as a list of its open entries, so that one with thousands of them costs no more than the rows in sight.</summary>
public sealed class TreeRows : RowList
{
    private readonly HashSet<int> _expanded = [];
    private IReadOnlyList<TreeNode> _roots = [];
    private List<TreeRow> _rows = [];

    public TreeRows() => BindRow = (row, index) => BindNode?.Invoke(row, _rows[index]);

    /// <summary>Fills a row. Indent it by its depth, and show an arrow if the node has children.</summary>
    public Action<Control, TreeRow>? BindNode { get; set; }

    /// <summary>What can be seen now, from top to bottom.</summary>
    public IReadOnlyList<TreeRow> Rows => _rows;

    /// <summary>The id of the chosen entry, or null.</summary>
    public int? SelectedId
    {
        get => SelectedIndex >= 0 && SelectedIndex < _rows.Count ? _rows[SelectedIndex].Node.Id : null;
        set => SelectedIndex = value is null ? -1 : IndexOf(value.Value);
    }

    /// <summary>Shows another tree. What was open or chosen stays so where the same ids are found again.</summary>
    public void SetRoots(IReadOnlyList<TreeNode> roots)
    {
        _roots = roots;
        Flatten();
    }

    public bool IsExpanded(int id) => _expanded.Contains(id);

    public void SetExpanded(int id, bool isExpanded)
    {
        if (isExpanded ? _expanded.Add(id) : _expanded.Remove(id))
            Flatten();
    }

    public void ExpandAll()
    {
        foreach (TreeNode root in _roots)
            ExpandBelow(root);
        Flatten();
    }

    public void CollapseAll()
    {
        _expanded.Clear();
        Flatten();
    }

    private void ExpandBelow(TreeNode node)
    {
        if (node.Children.Count > 0)
            _expanded.Add(node.Id);
        foreach (TreeNode child in node.Children)
            ExpandBelow(child);
    }

    private void Flatten()
    {
        int? chosen = SelectedId;
        _rows = [];
        foreach (TreeNode root in _roots)
            Add(root, 0);
        ItemsSource = _rows;
        SelectedId = chosen;
    }

    private void Add(TreeNode node, int depth)
    {
        bool isExpanded = _expanded.Contains(node.Id);
        _rows.Add(new TreeRow(node, depth, isExpanded));
        if (!isExpanded)
            return;

        foreach (TreeNode child in node.Children)
            Add(child, depth + 1);
    }

    private int IndexOf(int id) => _rows.FindIndex(row => row.Node.Id == id);
}
