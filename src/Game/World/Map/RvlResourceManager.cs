using System.Diagnostics;
using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Loads the scene of a file "*.rfl" as a battlefield: adds the game's materials and layers, and a navmesh.</summary>
public sealed class RvlResourceManager : IManager<RvlResourceManager>
{
    /// <summary>Whether the device can play such maps: phones cannot.</summary>
    public static bool IsSupport => !GameDataManager.isMobile;

    /// <summary>The file of the loaded map.</summary>
    public Bundle? curAB { get; private set; }

    /// <summary>Offers a file as a map; null if it cannot be read.</summary>
    public RvlMapData? AddFileInfo(FileInfo file)
    {
        try
        {
            var map = new RvlMapData(file);
            MapDataManager.Instance.AddPersistentMapData(map);
            return map;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.ErrorWithCause(LogModule.Resource, $"Failed to load rvl map {e.Message} {e.StackTrace}", e);
            return null;
        }
    }

    /// <summary>Loads the scene of a map. Returns false if the file contains none; a damaged file throws.</summary>
    public async Task<bool> LoadRflMap(RvlMapData mapData, LoadMode sceneMode, Action<float>? onProgress)
    {
        onProgress?.Invoke(0);
        curAB = await OpenAsync(mapData);
        if (curAB.Main<SceneObject>() is not { } scene)
        {
            GameLog.Error(LogModule.Resource, "Failed to load rvl map");
            return false;
        }

        onProgress?.Invoke(1);
        List<Collider> solids = await AdoptAsync(scene);
        Scene.Load(scene, sceneMode);
        if (solids.Count > 0)
            await BakeWays(solids.Aggregate(Bounds.Empty, static (all, solid) => all.Union(solid.Bounds)));
        return true;
    }

    /// <inheritdoc cref="MapData.ReadSceneAsync"/>
    public static async Task<SceneObject?> ReadSceneAsync(RvlMapData mapData)
    {
        try
        {
            if ((await OpenAsync(mapData)).Main<SceneObject>() is { } scene)
            {
                await AdoptAsync(scene);
                return scene;
            }

            GameLog.Error(LogModule.Resource, $"{mapData.rvlFileInfo.Name} holds no scene");
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.Resource, $"{mapData.rvlFileInfo.Name} cannot be read: {e.Message}");
        }

        return null;
    }

    /// <summary>Releases the map's file. Called on map unload.</summary>
    public void Clear() => curAB = null;

    protected override void OnCreated()
    {
        base.OnCreated();
        try
        {
            AssetBundleManager.GetModDir().CreateSubdirectory(ResourceConsts.RVL_MAPS_DIR);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"The folder for maps in single files cannot be made: {e.Message}");
        }
    }

    private static Task<Bundle> OpenAsync(RvlMapData mapData) =>
        new AssetReader { SkipsPixels = !SceneHost.Current.Service<RenderPipeline>().Device.NeedsPixels }.ReadAsync(mapData.rvlFileInfo.FullName);

    /// <summary>Gives a scene the game's materials and layers.</summary>
    /// <returns>The solid colliders.</returns>
    private static async Task<List<Collider>> AdoptAsync(SceneObject scene)
    {
        await AssetShaderManager.AsyncApplySharedSrpMat(null, scene.Collect<MeshRenderer>(), eCoreRPShaderType.Lit, isSmoothness: true, enableForParticles: false);

        List<Collider> solids = scene.Collect<Collider>();
        solids.RemoveAll(static solid => solid.IsTrigger);
        foreach (Collider solid in solids)
            solid.Object.Layer = solid is TerrainCollider ? SceneLayers.TerrainLayer : SceneLayers.BuildingLayer;
        return solids;
    }

    private static async Task BakeWays(Bounds area)
    {
        long start = Stopwatch.GetTimestamp();

        // This object owns the navmesh, so that it is removed with the scene.
        Scene.Create("Nav-Baker").Add<NavMeshSurface>();
        NavMesh.Install(await NavMesh.BuildAsync(area, NavMeshSettingsUtil.ForBots()));
        GameLog.Info(LogModule.Resource, $"Build Navigation cost: {Stopwatch.GetElapsedTime(start).TotalSeconds:0.##}s");
    }
}
