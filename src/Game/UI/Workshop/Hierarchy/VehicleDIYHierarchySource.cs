/*
 * Turns the flat list of a design's parts into a tree and reports through callbacks what the
 * player selects in it. Each build first files the parts under their parents' slots, then runs
 * actions from a stack until it is empty; these add nodes to the builder and push further actions,
 * so what must appear first is pushed last. Node objects and collapsed groups are kept under
 * string keys from build to build, so a rebuild keeps the state of the tree. Clear drops this
 * state and the callbacks.
 */
using System.Globalization;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>
/// Tree of a design: its parts, their slots, the parts mounted there, and the content of each part. Handles selection and context menus.
/// </summary>
/// <param name="gameMode">Game mode with the design.</param>
/// <param name="alive">Cancelled when the screen closes.</param>
public sealed partial class VehicleDIYHierarchySource(VehicleDIYGameMode gameMode, CancellationToken alive) : IHierarchySource
{
    /// <summary>
    /// For a part with GUID "abc", the part's key is "abc", its third slot's is "abc#slot#2" and
    /// its first shell's is "abc#sub#Ammo#sub#0". BuildPath splits keys at these marks, so a GUID
    /// must not contain them.
    /// </summary>
    private const string SlotKeySeparator = "#slot#", SubKeySeparator = "#sub#";

    /// <summary>Slot index for parts on a slot that their parent no longer has in its current version.</summary>
    private const int MissingSlot = -1;

    /// <summary>
    /// Also sets the order of the groups under a part. Counts has one entry for each kind and is
    /// indexed by the enum's value, so the values must run from 0 without gaps.
    /// </summary>
    private static readonly EVehicleSubObject[] SubObjectKinds = Enum.GetValues<EVehicleSubObject>();

    /// <summary>Cached translated names of the kinds of parts.</summary>
    private static readonly Dictionary<DIYDataEnum, string> TypeBadges = [];

    // One object for each node, kept from build to build.
    private readonly Dictionary<string, RuleRef> _ruleRefs = [];
    /// <summary>
    /// By the key from GetSlotKey.
    /// </summary>
    private readonly Dictionary<string, SlotRef> _slotRefs = [];
    /// <summary>
    /// By the key from GetSubKey, for groups and items alike.
    /// </summary>
    private readonly Dictionary<string, SubRef> _subRefs = [];
    private readonly Dictionary<string, SubObjectInfo> _subObjectInfos = [];

    /// <summary>
    /// Parts by the key of the slot they hang on, in the order of GetRules. Each build empties the
    /// lists and fills them again.
    /// </summary>
    private readonly Dictionary<string, List<DIYUserDefined.Rule>> _childrenBySlot = [];
    private readonly List<DIYUserDefined.Rule> _roots = [];
    /// <summary>
    /// Keys of closed groups. A group whose key is absent is shown expanded.
    /// </summary>
    private readonly HashSet<string> _collapsed = [];
    /// <summary>
    /// Keys of the groups pushed in the latest build, from which CollapseAll learns what can be
    /// closed.
    /// </summary>
    private readonly HashSet<string> _groupKeys = [];

    /// <summary>Groups of modules and plates that were shown before. New ones start collapsed, as they are long.</summary>
    private readonly HashSet<string> _seenSubGroups = [];

    /// <summary>Stack for the depth-first traversal of the parts. Not recursive, as thousands of parts may hang on one another.</summary>
    private readonly Stack<Action> _pendingNodes = [];

    /// <summary>
    /// Number of the current build, raised by IndexRules. A SubObjectInfo with another number is
    /// out of date and is read again.
    /// </summary>
    private int _generation;

    public HierarchyTreeController? controller { get; set; }
    public Action<string, string>? onPickRule { get; set; }
    public Action<IReadOnlyList<VehicleDIYPickedRule>>? onSelectRules { get; set; }
    public Action<string, string, int>? onPickSlot { get; set; }
    public Action<string, VehicleDIYPickedSubObject>? onPickSubObject { get; set; }
    public Action? onClearPick { get; set; }
    public Action<string, int>? onEquipSlot { get; set; }

    public static string GetSlotKey(string ruleGuid, int slotIndex) => string.Create(CultureInfo.InvariantCulture, $"{ruleGuid}{SlotKeySeparator}{slotIndex}");

    /// <param name="ruleGuid">GUID of the part.</param>
    /// <param name="kind">Kind of the item.</param>
    /// <param name="index">Index of the item; -1 for the group.</param>
    public static string GetSubKey(string ruleGuid, EVehicleSubObject kind, int index) =>
        string.Create(CultureInfo.InvariantCulture, $"{ruleGuid}{SubKeySeparator}{kind}{SubKeySeparator}{index}");

    /// <summary>Call this after a change of language.</summary>
    public static void ClearBadgeCache() => TypeBadges.Clear();

    public void BuildHierarchy(HierarchyBuilder builder)
    {
        IndexRules();
        BuildRules(builder, _roots);
        while (_pendingNodes.TryPop(out Action? build))
            build();
    }

    public void BindNode(HierarchyNode node, HierarchyNodeRow row)
    {
        row.SetName(node.name);
        row.SetDetail(node.payload is SubRef);
        row.SetOff(node.payload is SubRef { off: true });
        row.SetBadge((node.payload as NodeRef)?.badge);
    }

    public void OnSelectionChanged(IReadOnlyList<HierarchyNode> selection)
    {
        if (selection.Count == 0)
        {
            onClearPick?.Invoke();
            return;
        }

        // Two or more parts are reported together, and slots or items selected with them are left
        // out. Otherwise only the first node counts: with one slot and one part selected, that is
        // whichever comes first in the selection.
        VehicleDIYPickedRule[] picks =
            [.. selection.Where(static node => node.payload is RuleRef).Select(node => new VehicleDIYPickedRule(BuildPath(node.key), ((RuleRef)node.payload!).rule))];
        if (picks.Length > 1)
        {
            onSelectRules?.Invoke(picks);
            return;
        }

        HierarchyNode first = selection[0];
        switch (first.payload)
        {
            case SlotRef slot: onPickSlot?.Invoke(BuildPath(first.key), slot.ruleGuid, slot.slotIndex); break;
            case SubRef sub: onPickSubObject?.Invoke(BuildPath(first.key), sub.picked); break;
            case RuleRef part: onPickRule?.Invoke(BuildPath(first.key), part.rule.ruleGuid); break;
        }
    }

    public void OnNodeActivated(HierarchyNode node)
    {
        // FocusPickedRule is not told which part to show, so this relies on the selection having
        // picked the node's part already.
        if (node.payload is RuleRef)
            gameMode.FocusPickedRule();
        else if (node.payload is SubRef sub && GetTarget(sub.picked) is { } target)
            gameMode.FocusItem(target);
    }

    public void OnGroupExpandedChanged(HierarchyNode node, bool expanded) => _ = expanded ? _collapsed.Remove(node.key) : _collapsed.Add(node.key);

    /// <summary>Does nothing: parts are renamed in the inspector, not in the tree.</summary>
    public void OnNodeRenamed(HierarchyNode node, string newName) { }

    public void ExpandAll()
    {
        _collapsed.Clear();
        controller?.Rebuild();
    }

    public void CollapseAll()
    {
        _collapsed.Clear();
        _collapsed.UnionWith(_groupKeys);
        controller?.Rebuild();
    }

    /// <summary>Path to the part or slot of a node, like "Hull/Turret/Slot 1".</summary>
    public string BuildPath(string key)
    {
        // The GUID comes first in every kind of key. For a slot, the second piece is its index.
        string[] parts = key.Split([SlotKeySeparator, SubKeySeparator], StringSplitOptions.None);
        var names = new List<string>();
        var seen = new HashSet<string>();
        // Walks from the part up to its root and inserts each name in front, so the root ends up
        // first. The set of seen GUIDs ends the walk if parts are each other's parents.
        for (DIYUserDefined.Rule? rule = gameMode.GetRule(parts[0]); rule is not null && seen.Add(rule.ruleGuid); rule = gameMode.GetRule(rule.parentRuleGuid))
            names.Insert(0, rule.GetDisplayName());
        // Only slot keys add a name of their own. The path of a shell or module is that of its
        // part.
        if (key.Contains(SlotKeySeparator, StringComparison.Ordinal) && int.TryParse(parts[1], CultureInfo.InvariantCulture, out int slot) && slot >= 0)
            names.Add(GetSlotName(slot));
        return string.Join('/', names);
    }

    /// <summary>
    /// _generation may go back to 0 only because _subObjectInfos is emptied too; an old entry could
    /// otherwise carry the number of a later build and pass as current.
    /// </summary>
    public void Clear()
    {
        _ruleRefs.Clear();
        _slotRefs.Clear();
        _subRefs.Clear();
        _subObjectInfos.Clear();
        _childrenBySlot.Clear();
        _roots.Clear();
        _collapsed.Clear();
        _groupKeys.Clear();
        _seenSubGroups.Clear();
        _generation = 0;
        (controller, onPickRule, onSelectRules, onPickSlot, onPickSubObject, onClearPick, onEquipSlot) = (null, null, null, null, null, null, null);
    }

    /// <summary>Name of a slot for the player, with its number counted from 1.</summary>
    private static string GetSlotName(int slotIndex) => $"{LocalizationManager.Get("Slot")} {slotIndex + 1}";

    /// <summary>
    /// Gives 0 if the item is unknown or has no slots. Parts mounted on it are then filed under
    /// MissingSlot.
    /// </summary>
    private static int CountSlots(DIYUserDefined.Rule rule) => DIYDataManager.Instance.GetData(rule.itemGuid)?.GetSlotInfos()?.Length ?? 0;

    private static string GetTypeBadge(DIYDataEnum type)
    {
        // The name of the enum value serves as the localization key.
        if (!TypeBadges.TryGetValue(type, out string? badge))
            TypeBadges.Add(type, badge = LocalizationManager.Get(type.ToString()));
        return badge;
    }

    private void IndexRules()
    {
        foreach (List<DIYUserDefined.Rule> children in _childrenBySlot.Values)
            children.Clear();
        _roots.Clear();
        _groupKeys.Clear();
        _pendingNodes.Clear();
        _generation++;

        // Count the slots of all parts before filing any, as a child may come before its parent in
        // the list.
        Dictionary<string, int> slots = [];
        foreach (DIYUserDefined.Rule rule in gameMode.GetRules())
            slots[rule.ruleGuid] = CountSlots(rule);
        foreach (DIYUserDefined.Rule rule in gameMode.GetRules())
        {
            if (string.IsNullOrEmpty(rule.parentRuleGuid))
            {
                _roots.Add(rule);
                continue;
            }

            // The cast to uint turns a negative index into a huge number, so one comparison checks
            // both ends. With two slots, 1 stays 1, while 2 and -1 both become MissingSlot, and
            // the part is shown directly under its parent instead of vanishing.
            string slot = GetSlotKey(rule.parentRuleGuid, (uint)rule.targetSlotIndex < slots.GetValueOrDefault(rule.parentRuleGuid) ? rule.targetSlotIndex : MissingSlot);
            if (!_childrenBySlot.TryGetValue(slot, out List<DIYUserDefined.Rule>? children))
                _childrenBySlot.Add(slot, children = []);
            children.Add(rule);
        }
    }

    private void BuildRules(HierarchyBuilder builder, List<DIYUserDefined.Rule> rules)
    {
        // Push in reverse, as the stack returns the last one first. The parts then appear in the
        // order of the list, each with its whole subtree before the next.
        for (int i = rules.Count - 1; i >= 0; i--)
        {
            DIYUserDefined.Rule rule = rules[i];
            _pendingNodes.Push(() => BuildRule(builder, rule));
        }
    }

    private void BuildRule(HierarchyBuilder builder, DIYUserDefined.Rule rule)
    {
        DIYBaseData? data = DIYDataManager.Instance.GetData(rule.itemGuid);
        int slotCount = CountSlots(rule);
        // Parts whose slot their parent lacks.
        List<DIYUserDefined.Rule> loose = _childrenBySlot.GetValueOrDefault(GetSlotKey(rule.ruleGuid, MissingSlot)) ?? [];
        SubObjectInfo inside = GetSubObjectInfo(rule);
        RuleRef node = GetOrAdd(_ruleRefs, rule.ruleGuid);
        (node.rule, node.badge) = (rule, GetTypeBadge(data?.GetDataType() ?? DIYDataEnum.Undefined));

        string name = rule.GetDisplayName();
        // A part with nothing below it becomes a leaf and needs no closing action.
        if (slotCount == 0 && loose.Count == 0 && !inside.HasAny)
        {
            builder.AddLeaf(rule.ruleGuid, name, node);
            return;
        }

        Push(builder, rule.ruleGuid, name, node);
        // Pushed first, so it runs last: the group must stay open until everything below it is
        // built. With two slots, the order is slot 0, slot 1, the loose parts, and then EndRule
        // with the shells, tyres, modules and plates.
        _pendingNodes.Push(() => EndRule(builder, rule, inside));
        BuildRules(builder, loose);
        for (int i = slotCount - 1; i >= 0; i--)
        {
            // The action runs after the loop has ended, so it needs its own copy; i is shared by
            // all passes.
            int slot = i;
            _pendingNodes.Push(() => BuildSlot(builder, rule, slot));
        }
    }

    private void EndRule(HierarchyBuilder builder, DIYUserDefined.Rule rule, SubObjectInfo inside)
    {
        foreach (EVehicleSubObject kind in SubObjectKinds)
        {
            if (inside.Counts[(int)kind] != SubObjectInfo.Absent)
                BuildSubObjects(builder, rule, kind, inside);
        }

        builder.PopGroup();
    }

    private void BuildSlot(HierarchyBuilder builder, DIYUserDefined.Rule rule, int index)
    {
        string key = GetSlotKey(rule.ruleGuid, index);
        List<DIYUserDefined.Rule> children = _childrenBySlot.GetValueOrDefault(key) ?? [];
        SlotRef node = GetOrAdd(_slotRefs, key);
        (node.ruleGuid, node.slotIndex, node.badge) = (rule.ruleGuid, index, children.Count > 0 ? HierarchyNodeRow.GetCountBadge(children.Count) : "");
        Push(builder, key, GetSlotName(index), node);
        // Pushed below the children's actions, so the slot closes only after they and everything
        // they push have run.
        _pendingNodes.Push(builder.PopGroup);
        BuildRules(builder, children);
    }

    private void BuildSubObjects(HierarchyBuilder builder, DIYUserDefined.Rule rule, EVehicleSubObject kind, SubObjectInfo inside)
    {
        int count = inside.Counts[(int)kind];
        string groupKey = GetSubKey(rule.ruleGuid, kind, -1);
        // Add returns true only the first time, so a group that the player has opened stays open
        // in later builds. This must happen before Push, which reads _collapsed.
        if (kind is EVehicleSubObject.Module or EVehicleSubObject.HitBox && _seenSubGroups.Add(groupKey))
            _collapsed.Add(groupKey);

        // Index -1 marks the group itself, and its badge shows the number of items.
        Push(builder, groupKey, LocalizationManager.Get(kind switch
        {
            EVehicleSubObject.Ammo => "BulletType",
            EVehicleSubObject.Tire => "Tire",
            EVehicleSubObject.Module => "ModuleManagement",
            _ => "HitBoxManagement"
        }), GetSubNode(rule, kind, -1, HierarchyNodeRow.GetCountBadge(count), off: false));
        for (int i = 0; i < count; i++)
            builder.AddLeaf(GetSubKey(rule.ruleGuid, kind, i), inside.GetName(kind, i), GetSubNode(rule, kind, i, "", inside.IsOff(kind, i)));
        builder.PopGroup();
    }

    private void Push(HierarchyBuilder builder, string key, string name, NodeRef node)
    {
        // Every group must be opened through here, or CollapseAll would miss it.
        _groupKeys.Add(key);
        builder.PushGroup(key, name, node, !_collapsed.Contains(key));
    }

    private SubRef GetSubNode(DIYUserDefined.Rule rule, EVehicleSubObject kind, int index, string badge, bool off)
    {
        SubRef node = GetOrAdd(_subRefs, GetSubKey(rule.ruleGuid, kind, index));
        // Set once and kept, as the key already fixes the part, kind and index. The badge and the
        // grey state can change, so they are written in each build.
        node.picked ??= new VehicleDIYPickedSubObject(rule.ruleGuid, kind, index);
        (node.badge, node.off) = (badge, off);
        return node;
    }

    /// <summary>
    /// Returns the same object for a key in every build until Clear, so callers must overwrite
    /// whatever may have changed.
    /// </summary>
    private static T GetOrAdd<T>(Dictionary<string, T> cache, string key) where T : new()
    {
        if (!cache.TryGetValue(key, out T? node))
            cache.Add(key, node = new T());
        return node;
    }

    private SubObjectInfo GetSubObjectInfo(DIYUserDefined.Rule rule)
    {
        SubObjectInfo info = GetOrAdd(_subObjectInfos, rule.ruleGuid);
        // A new info starts with generation -1, which no build has, so it is read before its first
        // use.
        if (info.Generation != _generation)
            info.Read(_generation, rule, gameMode.GetBinding(rule.ruleGuid)?.reference);
        return info;
    }

    private class NodeRef
    {
        public string badge = "";
    }

    private sealed class RuleRef : NodeRef
    {
        public DIYUserDefined.Rule rule = null!;
    }

    private sealed class SlotRef : NodeRef
    {
        public string ruleGuid = "";
        public int slotIndex;
    }

    private sealed class SubRef : NodeRef
    {
        public VehicleDIYPickedSubObject picked = null!;

        /// <summary>Whether the node is greyed out.</summary>
        public bool off;
    }
}
