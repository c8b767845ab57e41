using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Description of a camouflage pattern. It can be read without loading the pattern.</summary>
public sealed class CamouflageDescription : DynamicResourceDescription
{
    public string name = "";
    public MapData.Season season;
    public CamouflageData.TexType texType;

    /// <summary>The player's image file with the pattern; null for a pattern of the game or of a package.</summary>
    public FileInfo? file;
}

/// <summary>Manages the camouflage patterns of vehicles.</summary>
public sealed class CamouflageManager : IManager<CamouflageManager>
{
    private readonly List<DynamicResourceProxy<CamouflageData, CamouflageDescription>> _camoProxys = [];

    /// <summary>The proxy of each pattern from a package. Names cannot be the keys, since two packages may have patterns of the same name.</summary>
    private readonly Dictionary<CamouflageData, DynamicResourceProxy<CamouflageData, CamouflageDescription>> _proxyOf = [];

    /// <summary>Adds a pattern that is already loaded.</summary>
    public void AddInternalCamo(CamouflageData camouflage) => _camoProxys.Add(new(camouflage, Describe(camouflage)));

    /// <summary>Registers a pattern of a package. It is loaded when needed.</summary>
    /// <param name="loadName">Name of the bundle that contains the pattern.</param>
    public void AddExternalCamo(CamouflageData camouflage, string loadName) => _camoProxys.Add(_proxyOf[camouflage] = new(loadName, Describe(camouflage)));

    /// <summary>Registers an image file of the player. It is loaded when it is shown or used.</summary>
    public void AddFileCamo(CamouflageData stub, FileInfo file) => _camoProxys.Add(new(new FileCamouflageSource(stub, file), Describe(stub, file)));

    /// <summary>Removes a pattern. Called when its package is unloaded.</summary>
    public void RemoveExternalCamo(CamouflageData camouflage)
    {
        if (!_proxyOf.Remove(camouflage, out DynamicResourceProxy<CamouflageData, CamouflageDescription>? proxy))
            return;

        proxy.Release();
        _camoProxys.Remove(proxy);
    }

    /// <summary>Releases the patterns of packages and files when a map is unloaded. They are loaded again when needed.</summary>
    public void ReleaseLoadedCamos() => _camoProxys.ForEach(static proxy => proxy.Release());

    /// <summary>The patterns for a season, in a new list.</summary>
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

    /// <summary>The pattern with the given name; null if there is none. An empty name means no pattern.</summary>
    public DynamicResourceProxy<CamouflageData, CamouflageDescription>? GetCamoByName(string name) =>
        name.Length == 0 ? null : _camoProxys.Find(proxy => proxy.GetDescription().name == name);

    /// <summary>The patterns for a season that are already loaded, in a new list.</summary>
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
