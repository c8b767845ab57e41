/*
 * Feeds the hierarchy tree with the campaign's content and carries the tree's events back to the
 * editor context. BuildHierarchy creates one group per scene object type and one for
 * reinforcements, with the definitions themselves as leaf payloads. The other methods tell from a
 * node's payload what it stands for, then select, rename or delete that item. Closed groups are
 * remembered by key, so they stay closed when the tree is built again.
 */
using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

/// <summary>Tree of a campaign's scene objects and reinforcement groups, grouped by type.</summary>
public sealed class HistoricalCampaignHierarchySource(HistoricalCampaignEditorContext context) : IHierarchySource
{
    private const string ReinforcementGroupKey = "campaign-reinforcements";

    /// <summary>
    /// Sets the order of the groups, which follows the enum's values.
    /// </summary>
    private static readonly CampaignSceneObjectType[] Types = Enum.GetValues<CampaignSceneObjectType>();

    /// <summary>Keys of groups that the player has closed.</summary>
    private readonly HashSet<string> _folded = [];
    /// <summary>
    /// Set by AttachController, which must have run before the Rename item is used.
    /// </summary>
    private HierarchyTreeController _controller = null!;

    public void AttachController(HierarchyTreeController controller) => _controller = controller;

    public void BuildHierarchy(HierarchyBuilder builder)
    {
        CampaignDocument document = context.GetCampaignDocument();
        foreach (CampaignSceneObjectType type in Types)
        {
            // The group is pushed even if the campaign has no object of this type, and its payload
            // is the type, which BindNode uses to count. Each PushGroup needs its PopGroup, or the
            // next group would be nested in this one.
            Push($"campaign-type-{type}", HistoricalCampaignDisplayNameUtility.GetSceneObjectName(type), type);
            foreach (CampaignSceneObjectDefinition sceneObject in document.sceneObjects.Where(sceneObject => sceneObject.objectType == type))
                builder.AddLeaf(sceneObject.objectId, sceneObject.data.displayName, sceneObject);
            builder.PopGroup();
        }

        Push(ReinforcementGroupKey, LocalizationManager.Get("CampaignReinforcement"), null);
        foreach (CampaignForceGroupDefinition group in document.reinforcements)
            builder.AddLeaf(group.groupId, group.data.displayName, group);
        builder.PopGroup();

        // A key that isn't in the folded set is expanded, so groups start open.
        void Push(string key, string name, object? payload) => builder.PushGroup(key, name, payload, !_folded.Contains(key));
    }

    public void BindNode(HierarchyNode node, HierarchyNodeRow row)
    {
        CampaignDocument document = context.GetCampaignDocument();
        row.SetName(node.name);
        // Three cases: a type payload counts the objects of that type, a group without one is the
        // reinforcement group, and the rest are leaves. Leaves clear their badge explicitly, as a
        // row may have displayed a group before.
        if (node.payload is CampaignSceneObjectType type)
            row.SetCountBadge(document.sceneObjects.Count(sceneObject => sceneObject.objectType == type));
        else if (node.isGroup)
            row.SetCountBadge(document.reinforcements.Count);
        else
            row.SetBadge(null);
    }

    public void OnSelectionChanged(IReadOnlyList<HierarchyNode> selection)
    {
        // Takes the first leaf of the selection. If only groups are selected, FirstOrDefault gives
        // a default value, which the pattern rejects, so the editor's selection stays as it is.
        if (selection.FirstOrDefault(static node => !node.isGroup) is { IsValid: true } node)
            OnNodeActivated(node);
    }

    public void OnNodeActivated(HierarchyNode node)
    {
        // Group nodes carry a type or null as payload, match neither case and select nothing.
        if (node.payload is CampaignSceneObjectDefinition sceneObject)
            context.SelectSceneObject(sceneObject);
        else if (node.payload is CampaignForceGroupDefinition group)
            context.SelectForceGroup(group);
    }

    public void OnGroupExpandedChanged(HierarchyNode node, bool expanded)
    {
        if (expanded)
            _folded.Remove(node.key);
        else
            _folded.Add(node.key);
    }

    public void OnNodeRenamed(HierarchyNode node, string newName)
    {
        if (node.payload is CampaignSceneObjectDefinition sceneObject)
        {
            // Constructed before the name is changed, so that the command's constructor sees the
            // old name; the commit follows the change. The branch for groups keeps the same order.
            var command = new CampaignSceneObjectEditCommand(sceneObject);
            sceneObject.data.displayName = newName;
            context.Commit(command);
        }
        else if (node.payload is CampaignForceGroupDefinition group)
        {
            var command = new CampaignReinforcementEditCommand(group);
            CampaignReinforcementEditor.SetName(group, newName);
            context.Commit(command);
        }
    }

    public void BuildContextMenu(HierarchyNode node, IReadOnlyList<HierarchyNode> selection, UIContextMenu menu)
    {
        // Groups aren't items of the document, so they get no rename or delete entries.
        if (node.isGroup)
            return;

        menu.AddItem(LocalizationManager.Get("Rename"), () => _controller.BeginRename(node.key)).AddDivider()
            .AddItem(LocalizationManager.Get("Delete"), () => Delete(node.payload), danger: true);
    }

    private void Delete(object? item)
    {
        // The "as" cast turns an item of the other kind into null. A reinforcement group therefore
        // reaches RemoveSceneObject as null, and the second removal is tried when that call
        // returns false.
        if (!context.RemoveSceneObject(item as CampaignSceneObjectDefinition))
            context.RemoveReinforcement(item as CampaignForceGroupDefinition);
    }
}
