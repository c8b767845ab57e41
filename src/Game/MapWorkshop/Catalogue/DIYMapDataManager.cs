namespace Vantrel.Core;

/// <summary>Everything that can be put on maps, in the order in which packages brought it.</summary>
public sealed class DIYMapDataManager : IManager<DIYMapDataManager>
{
    private readonly Dictionary<string, DIYMapBaseData> _map = [];
    private readonly List<DIYMapBaseData> _datas = [];

    /// <summary>Of several with one GUID the first stays: saved designs mean that one.</summary>
    public void AddData(DIYMapBaseData? definition)
    {
        if (definition is not null && _map.TryAdd(definition.itemGUID, definition))
            _datas.Add(definition);
    }

    /// <summary>Its package goes.</summary>
    public void RemoveData(DIYMapBaseData? definition)
    {
        if (definition is not null && _datas.Remove(definition))
            _map.Remove(definition.itemGUID);
    }

    public DIYMapBaseData? GetData(string? guid) => guid is null ? null : _map.GetValueOrDefault(guid);
    public IReadOnlyList<DIYMapBaseData> GetAllDataList() => _datas;
    public bool HasGuid(string? guid) => GetData(guid) is not null;
}
