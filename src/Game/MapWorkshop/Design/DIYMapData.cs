using System.Text;

namespace Vantrel.Core;

/// <summary>A map that a player has built, as the lists of maps know it. Its scene is put together when it is loaded.</summary>
[LuaApi]
public sealed class DIYMapData : MapData
{
    [NotForLua]
    public DIYMapUserDefined userDefined = new();

    /// <summary>Another built map has its name, so lists tell its package.</summary>
    [NotForLua]
    public bool IsNameTaken { get; set; }

    public override Vector3 GetSceneCameraPos => userDefined.sceneInfo.sceneCameraPos.ToVector3();
    public override Quaternion GetSceneCameraRot => userDefined.sceneInfo.sceneCameraRot.ToQuaternion();

    public override List<Mode> GetSupportModes() => [Mode.PlayField, Mode.InfiniteMode, Mode.HostRandom, Mode.Garage];
    public override string GetMapName() => userDefined.definedName.Replace(" ", "");
    public override string GetDisplayName() => IsNameTaken && GetLoadedBundleInfo() is { } package ? package.TellApart(userDefined.definedName) : userDefined.definedName;
    public override RenderPiplineType GetRenderPiplineType() => RenderPiplineType.RPN;
    public override Season GetMapSeason() => userDefined.season;
    public override string GetUUID() => HashUtil.GetHash(Convert.ToBase64String(Encoding.UTF8.GetBytes(RecordJson.Write(userDefined))));

    /// <summary>The player's own maps go by their names, of which he has each only once. That of a package has namesakes, and the game's maps go by names too.</summary>
    public override string GetGuid() => userDefined.guid.Length > 0 && (GetLoadedBundleInfo() is not null || MapDataManager.Instance.IsGuidTaken(userDefined.definedName))
        ? userDefined.guid : userDefined.definedName;

    public override IReadOnlyList<EMapSupportVehicleType> GetMapSupportVehicleTypes() =>
        userDefined.sceneInfo.mapSupportVehicleTypes is { Count: > 0 } vehicles ? vehicles : DefaultVehicles;

    [NotForLua]
    public override async Task<bool> AsyncLoadScene(LoadMode sceneMode, Action<float>? onProgress = null)
    {
        if (MapDesignCheck.FindFault(userDefined) is { } fault)
        {
            GameLog.Error(LogModule.DIY, $"The map '{userDefined.definedName}' cannot be built: {fault}");
            return false;
        }

        if (!await MapDataManager.Instance.LoadDIYEmptySceneAsync(sceneMode, onProgress))
            return false;

        // The ways between the items go round the sea.
        DIYMapSceneInfo scene = userDefined.sceneInfo;
        if (scene.isOceanEnabled && OceanManager.IsValid)
            OceanManager.Instance.AsyncInitialize(new Vector3(0, scene.oceanHeight, 0), Quaternion.Identity, reuseSceneObject: false);
        await DIYMapSerializationUtil.AsyncDeserializeToCurrentScene(userDefined, (done, total) => onProgress?.Invoke((float)done / total), isRuntimeMode: true);
        return true;
    }
}
