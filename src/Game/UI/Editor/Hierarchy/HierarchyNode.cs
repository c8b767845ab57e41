namespace Vantrel.Core;

/// <summary>What an entry of an editor's tree stands for.</summary>
/// <param name="key">Who it is. Selection, renaming and what is open are held by it.</param>
/// <param name="name">What the player reads and searches for.</param>
/// <param name="payload">The editor's own object; the tree never looks into it.</param>
/// <param name="isGroup">It may have entries below it.</param>
public readonly record struct HierarchyNode(string key, string name, object? payload, bool isGroup)
{
    public bool IsValid => !string.IsNullOrEmpty(key);
}

/// <summary>What an editor's tree is filled with, and who hears what the player does there.</summary>
public interface IHierarchySource
{
    /// <summary>Describes the whole tree. Keys are unique; each group that is opened is closed.</summary>
    void BuildHierarchy(HierarchyBuilder builder);

    /// <summary>Dresses a row that shows this node from now on.</summary>
    void BindNode(HierarchyNode node, HierarchyNodeRow row);

    /// <param name="selection">In the order in which they were chosen. Copy what you keep.</param>
    void OnSelectionChanged(IReadOnlyList<HierarchyNode> selection);

    /// <summary>A double click.</summary>
    void OnNodeActivated(HierarchyNode node);

    /// <summary>Told before the next rebuild, which has to know it.</summary>
    void OnGroupExpandedChanged(HierarchyNode node, bool expanded);

    void OnNodeRenamed(HierarchyNode node, string newName);

    /// <param name="menu">Empty; shown right after the call.</param>
    void BuildContextMenu(HierarchyNode node, IReadOnlyList<HierarchyNode> selection, UIContextMenu menu);
}
