namespace Vantrel.Core;

// Vehicles that players have built.
public sealed partial class VehicleInfoManager
{
    /// <summary>Designs with missing parts. They are registered once all their parts are.</summary>
    private readonly List<AbstractDIYVehicleInfo> _unresolvedDiyVehicleInfos = [];

    public static DIYVehicleInfo CreateDIYVehicleInfoFromDefine(DIYUserDefined userDefined) => new()
    {
        isExtraFile = true,
        preferSpawnPoint = userDefined.preferSpawnPointType,
        isArtillery = userDefined.IsArtillery(),
        userDefinedDataHolder = new DIYUserDefinedDataHolder { userDefined = userDefined }
    };

    public static BinaryDIYVehicleInfo CreateBinaryDIYVehicleInfoFromMeta(FileInfo binaryFile, FileInfo? thumbnailFile, AbstractDIYVehicleInfoMeta meta) =>
        new()
        {
            binaryFile = binaryFile,
            thumbnailFile = thumbnailFile,
            meta = meta,
            isExtraFile = true,
            preferSpawnPoint = meta.preferSpawnPointType,
            isArtillery = meta.isArtillery,
            isBotDirveable = MayHaveGun(meta)
        };

    public static YamlDIYVehicleInfo CreateBinaryDIYVehicleInfoFromYaml(string yamlFilePath, AbstractDIYVehicleInfoMeta meta) =>
        new()
        {
            yamlFilePath = yamlFilePath,
            meta = meta,
            isExtraFile = true,
            preferSpawnPoint = meta.preferSpawnPointType,
            isArtillery = meta.isArtillery,
            isBotDirveable = MayHaveGun(meta)
        };

    /// <summary>Registers a design, even if some of its parts are not installed.</summary>
    public void AddPersistentDIYVehicle(AbstractDIYVehicleInfo vehicleInfo)
    {
        try
        {
            if (vehicleInfo.GetDefinedName().Length > 0 && vehicleInfo.GetLoadGUID().Length > 0)
                Enter(vehicleInfo);
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.Resource, "Failed to add new persistent diy vehicle due to", e);
        }
    }

    public void RemovePersistentDIYVehicle(string defineName)
    {
        if (_byName.GetValueOrDefault(defineName) is AbstractDIYVehicleInfo design)
            RemovePersistentExtraVehicleInfo(design);
    }

    /// <summary>Unregisters the designs of a package.</summary>
    public void RemoveDIYVehiclesOf(string packageGuid)
    {
        foreach (AbstractDIYVehicleInfo design in _entries.OfType<AbstractDIYVehicleInfo>().Where(design => design.GetLoadedBundleInfo()?.guid == packageGuid).ToArray())
            RemovePersistentExtraVehicleInfo(design);
    }

    /// <summary>Registers the waiting designs whose parts are all installed by now.</summary>
    public void TryResolveDIYVehicleInfos()
    {
        _isListStale = true;
        for (int i = _unresolvedDiyVehicleInfos.Count - 1; i >= 0; i--)
        {
            AbstractDIYVehicleInfo design = _unresolvedDiyVehicleInfos[i];
            if (!design.HasInstalledAllItems() || !TryAddPersistentExtraVehicleInfo(design))
                continue;

            _unresolvedDiyVehicleInfos.RemoveAt(i);
            GameLog.Info(LogModule.Resource, $"DIY Vehicle {design.GetVehicleName()} is resolved when new DIY Data is installed.");
        }
    }

    /// <summary>Maps the names of designs to their choice keys. Leaves out names that a vehicle of the game or a package has, too.</summary>
    internal Dictionary<string, string> ChoiceKeysOfDesigns() => _byName.Values.OfType<AbstractDIYVehicleInfo>().Concat(_unresolvedDiyVehicleInfos)
        .DistinctBy(static design => design.GetVehicleName()).Where(design => FindBuiltIn(design.GetVehicleName()) is null)
        .ToDictionary(static design => design.GetVehicleName(), static design => design.GetChoiceKey());

    protected override void OnFirstFrame()
    {
        UserDIYDataManager.Instance.OnAddYamlVehicleInfo += AddPersistentDIYVehicle;
        UserDIYDataManager.Instance.OnRemoveYamlVehicleInfo += RemovePersistentDIYVehicle;
        DIYDataManager.Instance.OnNewDataAdded += TryResolveDIYVehicleInfos;
    }

    /// <summary>
    /// Whether the design may have a gun: without one, a bot could only drive about. A part that is not installed yet may be a gun.
    /// </summary>
    private static bool MayHaveGun(AbstractDIYVehicleInfoMeta meta) => meta.itemGuids.Exists(static part => DIYDataManager.Instance.GetData(part)?.GetDataType() is null or DIYDataEnum.Gun);

    private bool IsParked(VehicleInfo vehicleInfo)
    {
        if (vehicleInfo is not AbstractDIYVehicleInfo design || design.HasInstalledAllItems())
            return false;

        if (!_unresolvedDiyVehicleInfos.Contains(design))
        {
            GameLog.Info(LogModule.Resource, $"Add DIY VehicleInfo with uninstalled items is not allowed for {design.GetVehicleName()} It will be added to unresolved list.");
            _unresolvedDiyVehicleInfos.Add(design);
        }

        return true;
    }
}
