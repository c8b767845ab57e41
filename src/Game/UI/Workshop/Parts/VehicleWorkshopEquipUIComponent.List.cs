/*
 * Fills the list of available parts and keeps it cheap to rebuild. RefreshList returns the shown
 * views and rows to their pools, lets BuildGroups sort the matching parts into groups, then binds
 * a view to each group and fills it with rows. ToggleGroup and ShowAll change one view in place,
 * and record the choice by group id, so it survives the next rebuild. Views and rows are reused
 * for other groups and parts, so lasting state belongs in the id sets or the group cache, not in
 * them.
 */
using System.Globalization;
using Avalonia.Controls;

namespace Vantrel.Core.VehicleWorkshop;

// Available parts, grouped by package. A group may show only its first few parts until it is expanded.
public sealed partial class VehicleWorkshopEquipUIComponent
{
    private const string CollapsedClass = "vw-equip-group-collapsed";
    private const string BuiltInGroupId = "built-in";
    /// <summary>
    /// Lower values come first, so the built-in group stands above the packages.
    /// </summary>
    private const int BuiltInOrder = 0, PackageOrder = 100;
    private const int PreviewItemCount = 3;

    private static readonly Dictionary<DIYDataEnum, string> TypeLabels = [];

    private readonly List<EquipGroup> _groups = [];

    /// <summary>Groups by package, kept when the list is rebuilt.</summary>
    private readonly Dictionary<string, EquipGroup> _groupCache = [];
    /// <summary>
    /// The two sets are independent: a collapsed group shows no rows, an expanded one is no longer
    /// cut to the preview. A group can be in both, and then opens with all its parts.
    /// </summary>
    private readonly HashSet<string> _collapsedGroupIds = [], _expandedGroupIds = [];
    private readonly List<GroupView> _activeGroupViews = [];
    private readonly Stack<GroupView> _groupViewPool = [];
    private readonly Stack<EquipRow> _rowPool = [];
    private TemplateSlot _itemTemplate = null!, _groupTemplate = null!;

    private void RefreshList()
    {
        var list = (Panel)view.EquipList.Content!;
        // Releasing comes before filling, so that the rows just taken off the list can be used
        // again below.
        foreach (GroupView shown in _activeGroupViews)
        {
            shown.Release(_rowPool);
            _groupViewPool.Push(shown);
        }

        _activeGroupViews.Clear();
        list.Children.Clear();
        BuildGroups();
        foreach (EquipGroup group in _groups)
        {
            GroupView row = _groupViewPool.TryPop(out GroupView? free) ? free : new GroupView(_groupTemplate.Clone(), ToggleGroup, ShowAll);
            _activeGroupViews.Add(row);
            row.Bind(group);
            // A collapsed group gets no rows here, which saves the work until ToggleGroup opens
            // it.
            if (!_collapsedGroupIds.Contains(group.id))
                Fill(row, TargetCount(group));
            list.Children.Add(row.Root);
            RefreshGroup(row);
        }

        SetVisible(view.EquipEmpty, _groups.Count == 0);
        // Scrolls back to the top, as the old offset has no meaning for the new contents.
        view.EquipList.Offset = default;
    }

    private void BuildGroups()
    {
        // Cached groups still hold the parts of the last build. Without this they would be listed
        // twice, and the empty check below would not add the group to _groups.
        foreach (EquipGroup group in _groupCache.Values)
            group.items.Clear();
        _groups.Clear();

        bool isEmpty = IsDesignEmpty;
        foreach (DIYBaseData data in DIYDataManager.Instance.datas)
        {
            if (data.isDeprecated || !IsOffered(data, isEmpty) || !IsSearched(data))
                continue;

            EquipGroup group = GetOrCreateGroup(data.GetLoadedBundleInfo());
            // An empty group means this is its first matching part in this build, so each group is
            // added once and groups without a match stay out.
            if (group.items.Count == 0)
                _groups.Add(group);
            group.items.Add(data);
        }

        // The sort is stable: parts of equal weight keep the order of their package.
        foreach (EquipGroup group in _groups)
            group.items = [.. group.items.OrderBy(static item => item.weight)];
        // Names are compared by character code, so the order is the same in every language, with
        // Zed before alpha.
        _groups.Sort(static (a, b) => a.order != b.order ? a.order.CompareTo(b.order) : string.CompareOrdinal(a.displayName, b.displayName));
    }

    /// <summary>
    /// An empty design is offered hulls and nothing else, whatever the type filter says. Once it
    /// has parts, hulls disappear and the filter applies, with Undefined letting all other types
    /// through.
    /// </summary>
    private bool IsOffered(DIYBaseData data, bool isDesignEmpty) => data.GetDataType() == DIYDataEnum.Hull
        ? isDesignEmpty
        : !isDesignEmpty && (_filterType == DIYDataEnum.Undefined || data.GetDataType() == _filterType);

    private bool IsSearched(DIYBaseData data) =>
        TextSearch.Finds(_searchKeywords, data.GetDisplayName(), data.Name);

    private EquipGroup GetOrCreateGroup(LoadedBundleInfo? package)
    {
        bool isBuiltIn = package is null || package.IsEmpty();
        // A package without a guid is identified by its name. The id is also the key of the
        // collapsed and expanded sets.
        string id = isBuiltIn ? BuiltInGroupId : package!.guid.Length > 0 ? package.guid : package.name;
        if (!_groupCache.TryGetValue(id, out EquipGroup? group))
        {
            group = isBuiltIn
                ? new EquipGroup(id, LocalizationManager.Get("Tarnhold"), "", BuiltInOrder)
                : new EquipGroup(id, package!.GetModName(), BuildGroupSubtitle(package!), PackageOrder);
            _groupCache.Add(id, group);
        }

        return group;
    }

    private static string BuildGroupSubtitle(LoadedBundleInfo package)
    {
        string author = package.author.Length == 0 ? "" : LocalizationManager.Format("SkinCenterAuthorFormat", package.author);
        string version = package.version < 1 ? "" : $"{LocalizationManager.Get("Version")} {package.version}";
        // Two spaces separate author and version if both exist. Otherwise one of them is empty,
        // and joining them gives the other alone or an empty string.
        return author.Length > 0 && version.Length > 0 ? $"{author}  {version}" : author + version;
    }

    /// <summary>
    /// Needs the finished _groups, as a single group is shown in full. With two groups and no
    /// search, a group of 8 parts gives 3 and a group of 2 gives 2; with a search, or after
    /// ShowAll, the 8 are all shown.
    /// </summary>
    private int TargetCount(EquipGroup group)
    {
        bool isPreview = _searchKeywords.Length == 0 && _groups.Count > 1 && !_expandedGroupIds.Contains(group.id);
        return isPreview ? Math.Min(PreviewItemCount, group.items.Count) : group.items.Count;
    }

    /// <summary>
    /// Adds the missing rows and never removes any. Row n shows item n, so going from 3 rows to 8
    /// adds items 3 to 7, and a repeated call with the same count does nothing. The view must be
    /// bound first.
    /// </summary>
    private void Fill(GroupView view, int count)
    {
        while (view.Rows.Count < count)
        {
            EquipRow row = _rowPool.TryPop(out EquipRow? free) ? free : new EquipRow(_itemTemplate.Clone(), Equip);
            row.Bind(view.Group!.items[view.Rows.Count]);
            view.Add(row);
        }
    }

    private void ToggleGroup(GroupView row)
    {
        if (row.Group is not { } group)
            return;

        // Remove returns true if the group was collapsed, so this branch opens it. Rows that were
        // already made are kept, and Fill adds what is missing.
        if (_collapsedGroupIds.Remove(group.id))
            Fill(row, TargetCount(group));
        else
            _collapsedGroupIds.Add(group.id);
        RefreshGroup(row);
    }

    private void ShowAll(GroupView row)
    {
        if (row.Group is not { } group)
            return;

        _expandedGroupIds.Add(group.id);
        Fill(row, group.items.Count);
        RefreshGroup(row);
    }

    private void RefreshGroup(GroupView row)
    {
        bool isCollapsed = _collapsedGroupIds.Contains(row.Group!.id);
        // Counts parts without a row: 8 parts with 3 rows show (+5). The button disappears at 0.
        int remaining = row.Group.items.Count - row.Rows.Count;
        row.Root.Classes.Set(CollapsedClass, isCollapsed);
        SetVisible(row.Body, !isCollapsed);
        SetVisible(row.More, !isCollapsed && remaining > 0);
        row.More.Content = $"{LocalizationManager.Get("ViewMore")} (+{remaining})";
    }

    private sealed record EquipGroup(string id, string displayName, string subtitle, int order)
    {
        /// <summary>
        /// Can be set because BuildGroups replaces the list with a sorted copy.
        /// </summary>
        public List<DIYBaseData> items { get; set; } = [];
    }

    private sealed class GroupView
    {
        private readonly TextBlock _name, _author, _count;

        public GroupView(Control root, Action<GroupView> toggle, Action<GroupView> showAll)
        {
            Root = root;
            (Body, More) = (Root.Part<Panel>("group-body"), Root.Part<Button>("group-more"));
            (_name, _author, _count) = (Root.Part<TextBlock>("group-name"), Root.Part<TextBlock>("group-author"), Root.Part<TextBlock>("group-count"));
            // Attached once for the life of the view. The handlers receive the view and read its
            // current Group, so they stay right when it is bound to another group.
            Root.Part<Button>("group-header").Click += (_, _) => toggle(this);
            More.Click += (_, _) => showAll(this);
        }

        public Control Root { get; }
        public Panel Body { get; }
        public Button More { get; }
        public EquipGroup? Group { get; private set; }
        public List<EquipRow> Rows { get; } = [];

        public void Bind(EquipGroup group)
        {
            Group = group;
            (_name.Text, _author.Text, _count.Text) = (group.displayName, group.subtitle, group.items.Count.ToString(CultureInfo.InvariantCulture));
            SetVisible(_author, group.subtitle.Length > 0);
        }

        public void Add(EquipRow row)
        {
            Rows.Add(row);
            Body.Children.Add(row.Root);
        }

        /// <summary>
        /// Rows are taken out of the body before pooling, because a control can have one parent at
        /// a time. With Group null, ToggleGroup and ShowAll ignore a view that is in the pool.
        /// </summary>
        public void Release(Stack<EquipRow> pool)
        {
            Body.Children.Clear();
            Rows.ForEach(pool.Push);
            Rows.Clear();
            Group = null;
        }
    }

    private sealed class EquipRow
    {
        private readonly Icon _icon;
        private readonly TextBlock _rank, _name, _module, _type, _description;
        private readonly Button _equip;
        private DIYBaseData? _data;

        public EquipRow(Control root, Action<DIYBaseData> equip)
        {
            Root = root;
            _icon = Root.Part<Icon>("item-icon");
            (_rank, _name, _module) = (Root.Part<TextBlock>("item-rank"), Root.Part<TextBlock>("item-name"), Root.Part<TextBlock>("item-module"));
            (_type, _description, _equip) = (Root.Part<TextBlock>("item-type"), Root.Part<TextBlock>("item-desc"), Root.Part<Button>("item-equip"));
            // Reads _data when clicked, so a reused row equips the part it was last bound to.
            _equip.Click += (_, _) =>
            {
                if (_data is not null)
                    equip(_data);
            };
        }

        public Control Root { get; }

        public void Bind(DIYBaseData data)
        {
            _data = data;
            _icon.Sprite = UiSprite.Of(data.icon);
            _equip.Content = LocalizationManager.Get("DIY_Equip");
            _rank.Text = data.rank.ToString(CultureInfo.InvariantCulture);
            (_name.Text, _description.Text) = (data.GetDisplayName(), data.description.GetDisplayName());
            // The translated type name is looked up once for each type and then shared by all
            // rows.
            if (!TypeLabels.TryGetValue(data.GetDataType(), out string? type))
                TypeLabels.Add(data.GetDataType(), type = LocalizationManager.Get(data.GetDataType().ToString()));
            _type.Text = type;
            _module.Text = LocalizationManager.Get("ModuleMode");
            SetVisible(_module, data.GetIsModuleReady());
        }
    }
}
