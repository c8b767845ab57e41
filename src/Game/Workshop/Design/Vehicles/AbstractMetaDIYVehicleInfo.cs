namespace Vantrel.Core.Data;

/// <summary>One whose design lies in a file. Until that is read, its summary answers.</summary>
public abstract class AbstractMetaDIYVehicleInfo : AbstractDIYVehicleInfo
{
    private DIYUserDefined? _userDefined;

    [NotStored] public required AbstractDIYVehicleInfoMeta meta;

    public override string GetDisplayName() => meta.definedName;
    public override string GetDescription() => meta.description;
    public override string GetVehicleName() => meta.definedName;
    public override string GetLoadGUID() => meta.guid.Length > 0 ? meta.guid : meta.definedName;
    public override bool IsSupportModuleMode() => meta.isSupportModule;
    public override int GetRank() => VehicleInfoManager.Bound(meta.rank);
    public override ESpawnPointType GetPreferSpawnPointType() => meta.preferSpawnPointType;
    public override NationType GetNationType() => meta.isoNationType;
    public override string GetDefinedName() => meta.definedName;
    public override int GetItemCount() => meta.itemGuids.Count;
    public override string GetItemGuid(int index) => meta.itemGuids[index];

    /// <summary>Reads the file once. What could not be read is tried again the next time.</summary>
    public override async Task<DIYUserDefined?> AsyncGetUserDefined()
    {
        if (_userDefined is not null)
            return _userDefined;

        string? fault;
        try
        {
            if (await Work.Run(Read, $"reading the design {meta.definedName}") is not { } design)
                return null;

            fault = DesignCheck.FindFault(design);
            if (fault is null)
                return _userDefined = design;
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            fault = e.Message;
        }

        GameLog.Error(LogModule.DIY, $"The design '{meta.definedName}' cannot be built: {fault}");
        return null;
    }

    /// <summary>In the background. Null for a damaged file, which has been reported then.</summary>
    protected abstract DIYUserDefined? Read();
}
