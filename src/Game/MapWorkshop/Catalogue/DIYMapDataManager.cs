namespace Vantrel.Core;

/// <summary>All items for player-built maps, in the order in which packages added them.</summary>
public sealed class DIYMapDataManager : IManager<DIYMapDataManager>
{
    private readonly Dictionary<string, DIYMapBaseData> _map = [];
    private readonly List<DIYMapBaseData> _datas = [];

    /// <summary>Adds an item. If several have the same GUID, the first one stays.</summary>
    public void AddData(DIYMapBaseData? definition)
    {
        if (definition is not null && _map.TryAdd(definition.itemGUID, definition))
            _datas.Add(definition);
    }

    /// <summary>Removes an item whose package is unloaded.</summary>
    public void RemoveData(DIYMapBaseData? definition)
    {
        if (definition is not null && _datas.Remove(definition))
            _map.Remove(definition.itemGUID);
    }

    public DIYMapBaseData? GetData(string? guid) => guid is null ? null : _map.GetValueOrDefault(guid);
    public IReadOnlyList<DIYMapBaseData> GetAllDataList() => _datas;
    public bool HasGuid(string? guid) => GetData(guid) is not null;
}
