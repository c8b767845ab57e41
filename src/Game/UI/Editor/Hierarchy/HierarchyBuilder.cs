namespace Vantrel.Core;

/// <summary>
/// Turns an editor's description of its tree into entries of the list that shows it: gives them ids that stay the same for the
/// same keys, and leaves out what the player does not search for.
/// </summary>
public sealed class HierarchyBuilder
{
    /// <summary>Lists of earlier passes, used again.</summary>
    private readonly List<List<TreeNode>> _pool = [];
    private int _poolCursor;

    private readonly Stack<OpenGroup> _open = [];
    private readonly List<GroupState> _groups = [];
    private readonly Dictionary<string, int> _idByKey = [];
    private readonly Dictionary<string, HierarchyNode> _nodeByKey = [];
    private readonly HashSet<int> _usedIds = [];
    private string _query = "";

    public List<TreeNode> Roots { get; private set; } = [];

    /// <summary>The groups that made it into the tree, inner ones first.</summary>
    public IReadOnlyList<GroupState> Groups => _groups;

    public bool HasSearch => _query.Length > 0;

    public void Reset(string? searchQuery)
    {
        _query = searchQuery?.Trim() ?? "";
        _poolCursor = 0;
        _open.Clear();
        _groups.Clear();
        _idByKey.Clear();
        _nodeByKey.Clear();
        _usedIds.Clear();
        Roots = Rent();
    }

    public void PushGroup(string key, string name, object? payload, bool expanded) =>
        _open.Push(new OpenGroup(new HierarchyNode(key, name, payload, isGroup: true), expanded, Matches(name), Rent()));

    /// <summary>Ends the innermost group. A search drops it if neither it nor anything in it is looked for, and opens it otherwise.</summary>
    public void PopGroup()
    {
        OpenGroup group = _open.Pop();
        if (HasSearch && group.Children.Count == 0 && !group.SelfMatch)
            return;

        int id = AllocId(group.Node);
        _groups.Add(new GroupState(id, group.Node, HasSearch || group.Expanded));
        Add(new TreeNode(id, group.Node, group.Children));
    }

    /// <summary>Answers whether the search lets it in.</summary>
    public bool AddLeaf(string key, string name, object? payload)
    {
        if (!Matches(name))
            return false;

        var node = new HierarchyNode(key, name, payload, isGroup: false);
        Add(new TreeNode(AllocId(node), node));
        return true;
    }

    public bool Matches(string? text) => TextSearch.Finds(_query, text);

    public bool TryGetId(string key, out int id) => _idByKey.TryGetValue(key, out id);

    public bool TryGetNode(string key, out HierarchyNode node) => _nodeByKey.TryGetValue(key, out node);

    public void Clear()
    {
        Reset(null);
        _pool.Clear();
        Roots = [];
    }

    private void Add(TreeNode node) => (_open.TryPeek(out OpenGroup parent) ? parent.Children : Roots).Add(node);

    private int AllocId(HierarchyNode node)
    {
        int id = node.key.GetHashCode();
        while (!_usedIds.Add(id))
            id = unchecked(id + 1);
        _idByKey[node.key] = id;
        _nodeByKey[node.key] = node;
        return id;
    }

    private List<TreeNode> Rent()
    {
        if (_poolCursor == _pool.Count)
            _pool.Add([]);
        List<TreeNode> list = _pool[_poolCursor++];
        list.Clear();
        return list;
    }

    public readonly record struct GroupState(int Id, HierarchyNode Node, bool Expanded);

    private readonly record struct OpenGroup(HierarchyNode Node, bool Expanded, bool SelfMatch, List<TreeNode> Children);
}
