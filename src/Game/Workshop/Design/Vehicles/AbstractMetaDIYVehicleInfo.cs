namespace Vantrel.Core.Data;

/// <summary>A design in a file. Lists use its summary, and need not read the file.</summary>
public abstract class AbstractMetaDIYVehicleInfo : AbstractDIYVehicleInfo
{
    /// <summary>A weak reference, so that unused designs are freed: a player may have hundreds.</summary>
    private readonly WeakReference<DIYUserDefined?> _userDefined = new(null);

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

    /// <summary>Why the design could not be used the last time; null if there was no fault.</summary>
    public string? Fault { get; private set; }

    /// <summary>Reads the file unless the design is still in memory. Tries again after a failure.</summary>
    public override async Task<DIYUserDefined?> AsyncGetUserDefined()
    {
        if (_userDefined.TryGetTarget(out DIYUserDefined? known))
            return known;

        try
        {
            DIYUserDefined? design = await Work.Run(Read, $"reading the design {meta.definedName}");
            Fault = design is null ? "it is empty" : DesignValidator.FindFault(design);
            if (Fault is null)
            {
                _userDefined.SetTarget(design);
                return design;
            }
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            Fault = e.Message;
        }

        GameLog.Error(LogModule.DIY, $"The design '{meta.definedName}' cannot be built: {Fault}");
        return null;
    }

    /// <summary>Runs in the background. Throws <see cref="BadDataException"/> for a damaged file.</summary>
    protected abstract DIYUserDefined? Read();
}
