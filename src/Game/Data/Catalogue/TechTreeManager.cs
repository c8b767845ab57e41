namespace Vantrel.Core;

/// <summary>The tech trees of the game and of packages, in the order of their registration.</summary>
public sealed class TechTreeManager : IManager<TechTreeManager>
{
    private readonly List<TechTreeData> _techTreeList = [];

    public void AddTechTree(TechTreeData techTreeData) => _techTreeList.Add(techTreeData);

    public void RemoveTechTree(TechTreeData techTreeData) => _techTreeList.Remove(techTreeData);

    /// <summary>All tech trees. Callers must not change the list.</summary>
    public List<TechTreeData> GetTechTreeList() => _techTreeList;

    protected override void OnFirstFrame() => _techTreeList.AddRange(GameRoot.GlobalCoreConfig.builtInTechTreeConfig.techTreeList);
}
