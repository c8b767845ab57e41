namespace Vantrel.Core;

/// <summary>Every part that vehicles can be built from, in the order in which packages brought them.</summary>
public sealed class DIYDataManager : IManager<DIYDataManager>
{
    private readonly Dictionary<string, DIYBaseData> _byGuid = [];

    /// <summary>Raised when parts may have been added or removed. Designs may then have become complete or incomplete.</summary>
    public event Action? OnNewDataAdded;

    public List<DIYBaseData> datas { get; } = [];

    /// <summary>GUIDs of parts that packages must not add.</summary>
    public HashSet<string> blockedItemGuids { get; } = [];

    public DIYBaseData? GetData(string? itemGuid) => itemGuid is null ? null : _byGuid.GetValueOrDefault(itemGuid);

    public bool HasGuid(string? itemGuid) => GetData(itemGuid) is not null;

    /// <summary>Adds a part. If several have the same GUID, the first one stays.</summary>
    public void AddData(DIYBaseData? data)
    {
        if (data is null)
            return;

        if (blockedItemGuids.Contains(data.itemGUID))
            GameLog.Info(LogModule.DIY, $"The part {data.itemGUID} is blocked and stays out");
        else if (data.itemGUID.Length == 0)
            GameLog.Error(LogModule.DIY, $"The part '{data.Name}' has no GUID, so no design could name it");
        else if (!_byGuid.TryAdd(data.itemGUID, data))
            GameLog.Error(LogModule.DIY, $"The parts '{_byGuid[data.itemGUID].Name}' and '{data.Name}' have one GUID, {data.itemGUID}. The first one stays");
        else
            datas.Add(data);
        OnNewDataAdded?.Invoke();
    }

    /// <summary>Removes a part whose package is unloaded.</summary>
    public void RemoveData(DIYBaseData? data)
    {
        if (data is null || !datas.Remove(data))
            return;

        _byGuid.Remove(data.itemGUID);
        OnNewDataAdded?.Invoke();
    }
}
