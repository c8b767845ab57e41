namespace Vantrel.Core;

/// <summary>Node of an editor's tree.</summary>
/// <param name="key">Unique ID. Selection, renaming and expanded groups refer to it.</param>
/// <param name="name">Label, and the text that searches match.</param>
/// <param name="payload">The editor's own object; the tree never looks into it.</param>
/// <param name="isGroup">Whether the node can have children.</param>
public readonly record struct HierarchyNode(string key, string name, object? payload, bool isGroup)
{
    public bool IsValid => !string.IsNullOrEmpty(key);
}

/// <summary>Supplies the content of an editor's tree, and handles the player's actions on it.</summary>
public interface IHierarchySource
{
    /// <summary>Describes the whole tree. Keys must be unique, and each opened group must be closed again.</summary>
    void BuildHierarchy(HierarchyBuilder builder);

    /// <summary>Fills the row that shows this node.</summary>
    void BindNode(HierarchyNode node, HierarchyNodeRow row);

    /// <param name="selection">In the order of selection. Valid only during the call, so copy what you keep.</param>
    void OnSelectionChanged(IReadOnlyList<HierarchyNode> selection);

    /// <summary>Called on a double click.</summary>
    void OnNodeActivated(HierarchyNode node);

    /// <summary>The source must store the new state for the next <see cref="BuildHierarchy"/>.</summary>
    void OnGroupExpandedChanged(HierarchyNode node, bool expanded);

    void OnNodeRenamed(HierarchyNode node, string newName);

    /// <param name="menu">The empty menu to fill.</param>
    void BuildContextMenu(HierarchyNode node, IReadOnlyList<HierarchyNode> selection, UIContextMenu menu);
}
