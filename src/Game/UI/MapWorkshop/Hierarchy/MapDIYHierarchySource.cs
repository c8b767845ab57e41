/*
 * Supplies the hierarchy tree with a map's folders and items, and turns actions in the tree into
 * calls on the game mode. BuildHierarchy adds each folder as a group and each item as a leaf, with
 * the folder or item itself as the node's payload; the other methods decide by the payload's type.
 * Folders are renamed and deleted through commands, while selecting and focusing go to the two
 * callbacks. The controller has to be set before a rename can begin.
 */
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.MapDIY;

namespace Vantrel.Core.MapWorkshop;

/// <summary>Tree of a map: folders with their items, then all other items.</summary>
public sealed class MapDIYHierarchySource(MapDIYGameMode gameMode) : IHierarchySource
{
    /// <summary>
    /// The controller takes this source in its constructor, so the link back can be set only
    /// afterwards.
    /// </summary>
    public HierarchyTreeController controller { get; set; } = null!;
    public Action<IReadOnlyList<DIYMapItemComponent>> onSelectItems { get; init; } = static _ => { };
    public Action<DIYMapItemComponent> onFocusItem { get; init; } = static _ => { };

    /// <summary>
    /// Uses the rule GUID if there is one, else the item's Id: 42 gives "iid:42". The prefix keeps
    /// the two kinds of key apart. Selecting nodes from outside must use this method too, or the
    /// keys will not match.
    /// </summary>
    public static string GetItemKey(DIYMapItemComponent item) => item.ruleGuid.Length > 0 ? item.ruleGuid : $"iid:{item.Id}";

    public void BuildHierarchy(HierarchyBuilder builder)
    {
        // Collected ahead, so the second loop can tell with one lookup whether an item was already
        // listed in a folder.
        HashSet<string> inFolders = [.. gameMode.Folders.SelectMany(static folder => folder.memberRuleGuids)];
        foreach (DIYMapFolder folder in gameMode.Folders)
        {
            // Leaves added until PopGroup belong to this folder, so the two calls must stay
            // paired.
            builder.PushGroup(folder.folderGuid, folder.folderName, folder, folder.isExpanded);
            foreach (string ruleGuid in folder.memberRuleGuids)
            {
                // A member whose GUID matches no item is skipped.
                if (gameMode.GetItemByRuleGuid(ruleGuid) is { } item)
                    AddItem(item);
            }

            builder.PopGroup();
        }

        foreach (DIYMapItemComponent item in gameMode.RegisteredItems)
        {
            // Registered items that no longer exist get no node.
            if (item.Exists() && !inFolders.Contains(item.ruleGuid))
                AddItem(item);
        }

        void AddItem(DIYMapItemComponent item) => builder.AddLeaf(GetItemKey(item), item.GetDisplayName(), item);
    }

    /// <summary>
    /// BuildHierarchy stores just folders and items as payloads, so whatever is not a folder can be
    /// cast to an item.
    /// </summary>
    public void BindNode(HierarchyNode node, HierarchyNodeRow row)
    {
        row.SetName(node.name);
        if (node.payload is DIYMapFolder folder)
            row.SetCountBadge(folder.memberRuleGuids.Count);
        else
            row.SetBadge(PropMeta.KindNameOf(((DIYMapItemComponent)node.payload!).GetJson().GetType()));
    }

    /// <summary>Selects the tree's selected items on the map, too. Ignores folders, which the map does not show.</summary>
    public void OnSelectionChanged(IReadOnlyList<HierarchyNode> selection)
    {
        DIYMapItemComponent[] items = ItemsOf(selection);
        // An empty selection is passed on and clears the one on the map. If only folders are
        // selected, the map keeps its selection.
        if (items.Length > 0 || selection.Count == 0)
            onSelectItems(items);
    }

    public void OnNodeActivated(HierarchyNode node)
    {
        if (node.payload is DIYMapItemComponent item)
            onFocusItem(item);
        else
            controller.BeginRename(node.key);
    }

    /// <summary>
    /// Kept on the folder, where BuildHierarchy reads it, so a rebuild does not fold or unfold the
    /// group.
    /// </summary>
    public void OnGroupExpandedChanged(HierarchyNode node, bool expanded) => ((DIYMapFolder)node.payload!).isExpanded = expanded;

    /// <summary>
    /// The cast needs a folder. Both calls of BeginRename in this class are made for folder nodes.
    /// </summary>
    public void OnNodeRenamed(HierarchyNode node, string newName) => gameMode.ExecuteCommand(new MapDIYRenameFolderCommand((DIYMapFolder)node.payload!, newName));

    public void BuildContextMenu(HierarchyNode node, IReadOnlyList<HierarchyNode> selection, UIContextMenu menu)
    {
        if (node.payload is DIYMapFolder clicked)
        {
            menu.AddItem(LocalizationManager.Get("Rename"), () => controller.BeginRename(node.key)).AddDivider()
                .AddItem(LocalizationManager.Get("MW_DeleteFolder"), () => gameMode.ExecuteCommand(new MapDIYDeleteFolderCommand(clicked)), danger: true);
            return;
        }

        // The menu acts on the selected items. If the selection holds none, it acts on the clicked
        // item instead.
        DIYMapItemComponent[] items = ItemsOf(selection) is { Length: > 0 } chosen ? chosen : [(DIYMapItemComponent)node.payload!];
        if (gameMode.Folders.Count == 0)
            menu.AddHint(LocalizationManager.Get("MW_NoFolders"));
        foreach (DIYMapFolder folder in gameMode.Folders)
        {
            // Removal is offered if all the items lie in the folder. If two of three do, the entry
            // moves them, which brings in the third.
            if (items.All(item => folder.memberRuleGuids.Contains(item.ruleGuid)))
                menu.AddItem(LocalizationManager.Format("MW_RemoveFromFolder", folder.folderName), () => gameMode.RemoveFromFolder(items, folder));
            else
                menu.AddItem(LocalizationManager.Format("MW_MoveToFolder", folder.folderName), () => gameMode.MoveToFolder(items, folder));
        }
    }

    /// <summary>
    /// An item that is a member of two folders has two nodes, but must be handled once.
    /// </summary>
    private static DIYMapItemComponent[] ItemsOf(IReadOnlyList<HierarchyNode> nodes) => [.. nodes.Select(static node => node.payload).OfType<DIYMapItemComponent>().Distinct()];
}
