namespace Vantrel.Core;

/// <summary>
/// Builds the nodes of an editor's tree from calls for groups and leaves. Gives equal keys the same ID in every pass, and filters by the
/// search text.
/// </summary>
public sealed class HierarchyBuilder
{
    /// <summary>Lists of nodes, reused in each pass.</summary>
    private readonly List<List<TreeNode>> _pool = [];
    private int _poolCursor;

    private readonly Stack<OpenGroup> _open = [];
    private readonly List<GroupState> _groups = [];
    private readonly Dictionary<string, int> _idByKey = [];
    private readonly Dictionary<string, HierarchyNode> _nodeByKey = [];
    private readonly HashSet<int> _usedIds = [];
    private string _query = "";

    public List<TreeNode> Roots { get; private set; } = [];

    /// <summary>Groups that passed the search, inner ones first.</summary>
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

    /// <summary>Closes the innermost group. During a search, drops it if neither it nor its content matches, and expands it otherwise.</summary>
    public void PopGroup()
    {
        OpenGroup group = _open.Pop();
        if (HasSearch && group.Children.Count == 0 && !group.SelfMatch)
            return;

        int id = AllocId(group.Node);
        _groups.Add(new GroupState(id, group.Node, HasSearch || group.Expanded));
        Add(new TreeNode(id, group.Node, group.Children));
    }

    /// <summary>Adds a leaf. False if the search filters it out.</summary>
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
