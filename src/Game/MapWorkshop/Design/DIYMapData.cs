using System.Text;

namespace Vantrel.Core;

/// <summary>A map that a player has built, as an entry in the lists of maps. Its scene is built when the map is loaded.</summary>
[LuaApi]
public sealed class DIYMapData : MapData
{
    private readonly SavedMap? _saved;
    private DIYMapUserDefined? _design;

    /// <summary>
    /// Whether the player was told which items are missing. Once is enough: the map may be the garage, which is loaded after each battle.
    /// </summary>
    private bool _hasReportedMissing;

    public DIYMapData() => _design = new DIYMapUserDefined();

    /// <summary>A map saved by the player. Its file is read on demand.</summary>
    [NotForLua]
    public DIYMapData(SavedMap saved) => (_saved, Name) = (saved, saved.Name);

    /// <summary>The whole map. Throws <see cref="BadDataException"/> if its file cannot be read.</summary>
    [NotForLua]
    public DIYMapUserDefined userDefined
    {
        get => Read() ?? throw new BadDataException($"the map '{Head.definedName}' cannot be read");
        set => _design = value;
    }

    /// <summary>The map's name, GUID, season and settings, perhaps without its items.</summary>
    internal DIYMapUserDefined Head => _saved?.Head ?? _design!;

    /// <summary>True if another player-built map has the same name.</summary>
    [NotForLua]
    public bool IsNameTaken { get; set; }

    public override Vector3 GetSceneCameraPos => Head.sceneInfo.sceneCameraPos.ToVector3();
    public override Quaternion GetSceneCameraRot => Head.sceneInfo.sceneCameraRot.ToQuaternion();

    public override List<Mode> GetSupportModes() => [Mode.PlayField, Mode.InfiniteMode, Mode.HostRandom, Mode.Garage];
    public override string GetMapName() => Head.definedName.Replace(" ", "");

    /// <summary>The name for players, with an addition where that is needed to tell maps apart.</summary>
    public override string GetDisplayName() => IsNameTaken && GetLoadedBundleInfo() is { } package ? package.Disambiguate(Head.definedName) : Head.definedName;
    public override RenderPiplineType GetRenderPiplineType() => RenderPiplineType.RPN;
    public override Season GetMapSeason() => Head.season;
    public override string GetUUID() => HashUtil.GetHash(Convert.ToBase64String(Encoding.UTF8.GetBytes(RecordJson.Write(userDefined))));

    /// <summary>The map's name; or its stored GUID if the map comes from a package, or if another map already uses that name as its GUID.</summary>
    public override string GetGuid() => Head.guid.Length > 0 && (GetLoadedBundleInfo() is not null || MapDataManager.Instance.IsGuidTaken(Head.definedName))
        ? Head.guid : Head.definedName;

    public override IReadOnlyList<EMapSupportVehicleType> GetMapSupportVehicleTypes() =>
        Head.sceneInfo.mapSupportVehicleTypes is { Count: > 0 } vehicles ? vehicles : DefaultVehicles;

    /// <summary>The whole map. Null if its file cannot be read.</summary>
    [NotForLua]
    public DIYMapUserDefined? Read() => _design ?? _saved!.Read();

    [NotForLua]
    public override async Task<bool> AsyncLoadScene(LoadMode sceneMode, Action<float>? onProgress = null)
    {
        // Keep the design as it was when the map was loaded, for replays and rooms.
        _design = Read();
        if ((_design is null ? "it cannot be read" : MapDesignValidator.FindFault(_design)) is { } fault)
        {
            GameLog.Error(LogModule.DIY, $"The map '{Head.definedName}' cannot be built: {fault}");
            return false;
        }

        if (!await MapDataManager.Instance.LoadDIYEmptySceneAsync(sceneMode, onProgress))
            return false;

        // Load the sea first, since the navmesh avoids it.
        DIYMapSceneInfo scene = userDefined.sceneInfo;
        if (scene.isOceanEnabled && OceanManager.IsValid)
            OceanManager.Instance.AsyncInitialize(new Vector3(0, scene.oceanHeight, 0), Quaternion.Identity, reuseSceneObject: false);
        DIYMapUserDefined left = await DIYMapSerializationUtil.AsyncDeserializeToCurrentScene(userDefined, (done, total) => onProgress?.Invoke((float)done / total), isRuntimeMode: true);
        _hasReportedMissing = _hasReportedMissing || DIYMapSerializationUtil.ReportMissing(left);
        return true;
    }
}
