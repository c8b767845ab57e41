using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>What lists say about a camouflage pattern before it is loaded.</summary>
public sealed class CamouflageDescription : DynamicResourceDescription
{
    public string name = "";
    public MapData.Season season;
    public CamouflageData.TexType texType;

    /// <summary>A picture of the player's.</summary>
    public FileInfo? file;
}

/// <summary>The camouflage patterns that vehicles can wear.</summary>
public sealed class CamouflageManager : IManager<CamouflageManager>
{
    private readonly List<DynamicResourceProxy<CamouflageData, CamouflageDescription>> _camoProxys = [];

    /// <summary>Two packages may bring patterns of the same name.</summary>
    private readonly Dictionary<CamouflageData, DynamicResourceProxy<CamouflageData, CamouflageDescription>> _proxyOf = [];

    /// <summary>Adds a pattern that is there anyway.</summary>
    public void AddInternalCamo(CamouflageData camouflage) => _camoProxys.Add(new(camouflage, Describe(camouflage)));

    /// <summary>Notes down the pattern of a package. It is loaded when a vehicle wears it.</summary>
    /// <param name="loadName">The name of its bundle.</param>
    public void AddExternalCamo(CamouflageData camouflage, string loadName) => _camoProxys.Add(_proxyOf[camouflage] = new(loadName, Describe(camouflage)));

    /// <summary>Notes down a picture of the player's. It is read when it is shown or worn.</summary>
    public void AddFileCamo(CamouflageData stub, FileInfo file) => _camoProxys.Add(new(new FileCamouflageSource(stub, file), Describe(stub, file)));

    /// <summary>The package of a pattern goes.</summary>
    public void RemoveExternalCamo(CamouflageData camouflage)
    {
        if (!_proxyOf.Remove(camouflage, out DynamicResourceProxy<CamouflageData, CamouflageDescription>? proxy))
            return;

        proxy.Release();
        _camoProxys.Remove(proxy);
    }

    /// <summary>The map goes: what the next one needs is loaded again.</summary>
    public void ReleaseLoadedCamos() => _camoProxys.ForEach(static proxy => proxy.Release());

    /// <summary>The patterns that suit a season, in a list of the caller's own.</summary>
    public List<DynamicResourceProxy<CamouflageData, CamouflageDescription>> GetSeasonCamo(MapData.Season season)
    {
        bool masksSuitAll = CommonDataManager.Instance.GetMiscSetting().isCamoMaskIgnoreSeason.ToBool();
        return _camoProxys.FindAll(proxy =>
        {
            CamouflageDescription pattern = proxy.GetDescription();
            return season == MapData.Season.Universal || pattern.season == MapData.Season.Universal || pattern.season == season ||
                masksSuitAll && pattern.texType == CamouflageData.TexType.Mask;
        });
    }

    /// <summary>Null if no pattern has the name. An empty one means no pattern.</summary>
    public DynamicResourceProxy<CamouflageData, CamouflageDescription>? GetCamoByName(string name) =>
        name.Length == 0 ? null : _camoProxys.Find(proxy => proxy.GetDescription().name == name);

    /// <summary>The patterns for a season that need no loading, in a list of the caller's own.</summary>
    public List<DynamicResourceProxy<CamouflageData, CamouflageDescription>> GetLoadedCamoProxys(MapData.Season season) =>
        _camoProxys.FindAll(proxy => proxy.HasLoaded() && (proxy.GetDescription().season == season || proxy.GetDescription().season == MapData.Season.Universal));

    protected override void OnCreated()
    {
        base.OnCreated();
        GameRoot.GlobalCoreConfig.builtInCamouflageConfig.GetCamouflageDataList().ForEach(AddInternalCamo);
    }

    private static CamouflageDescription Describe(CamouflageData camouflage, FileInfo? file = null) =>
        new() { name = camouflage.Name, season = camouflage.season, texType = camouflage.texType, file = file };
}
