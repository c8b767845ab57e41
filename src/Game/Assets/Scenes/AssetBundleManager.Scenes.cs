/*
 * Swaps the running map for another one. AsyncLoadScene lets running bundle loads finish, has
 * AsyncUnloadLoadedAssets work through the three tables of clean-up steps, loads the new scene
 * within a budget, rebuilds what depends on it and collects garbage before the caller's callback
 * runs. IsLoadingScene is the shared guard: it is true from the start of an accepted request until
 * its finally block, and further requests are refused meanwhile. Failures are logged or reported
 * and become false, while cancellation passes through to the caller.
 */
using System.Runtime;

namespace Vantrel.Core.AssetSystem;

/// <summary>Changes of map.</summary>
public sealed partial class AssetBundleManager
{
    /// <summary>Content that managers keep for one map only, in the order of its removal.</summary>
    private static readonly (string What, Action Clear)[] PerSceneContent =
    [
        ("navigation graph", NavMeshGraph.ReleaseInstance),
        ("pictures of the map", () => MapDataManager.Instance.DetachMiniMap()),
        ("file of the map", () => (RvlResourceManager.IsValid ? RvlResourceManager.Instance : null)?.Clear()),
        ("thumbnails", () => ThumbnailCacheManager.Instance.Clear()),
        ("vehicle models", () => VehicleModelManager.Instance.Clear()),
        ("list of vehicles", () => VehicleInfoManager.Instance.Clear()),
        ("cache of vehicles from mods", () => ModCacheManager.Instance.Clear()),
        ("numbers of vehicles", VehicleTextDataManager.ClearAssets),
        ("projectiles", () => BulletManager.Instance.ClearAssets()),
        ("struck armour", DamageUtil.ClearSearchBuffers),
        ("screens", () => UIManager.Instance.RemoveAllNonPersistentUIs()),
        ("points of the map", () => PointManager.Instance.Clear()),
        ("units", BaseInitSystem.CleanAllVehicles),
        ("track marks", () => Skidmarks.instance?.ClearSkids()),
        ("cursor", () => MouseLockManager.Instance.Clear()),
        ("water", () => OceanManager.Instance.Clear()),
        ("rubble", () => BuildingCollapseManager.Instance.Clear()),
        ("capture zones", () => CaptureZoneManager.Instance.Clear()),
        ("shapes of modes and scripts", () => MeshManager.Instance.Clear()),
        ("damage replays", () => DamageReplayAssetManager.Instance.Clear()),
        ("camouflages", () => CamouflageManager.Instance.ReleaseLoadedCamos()),
        ("masks", () => MaskTextureManager.Instance.ReleaseLoadedMasks()),
        ("skins", () => VehicleCustomTextureManager.Instance.Clear()),
        ("decals", () => VehicleDecalDataManager.Instance.Clear()),
        ("smoke", () => SmokeAreaManager.Instance.ClearSmokes()),
        ("pooled objects", () => AssetPoolManager.Instance.Clear()),
        ("chaff", () => ChaffCloudManager.Instance.ClearAll()),
        ("aim outline", () => (AimOutlineManager.IsValid ? AimOutlineManager.Instance : null)?.Clear()),
        ("shared materials", AssetShaderManager.Clear),
        ("target materials", () => ShaderMaterialManager.Instance.Clear()),
        ("trailers", () => TrailerComponentManager.Instance.Clear()),
        ("merged meshes", () => DIYCombineMeshManager.Instance.Clear()),
        ("effects", PoolManager.ClearPools),
        ("ways of bots", () => PathBatchSystem.Instance.Clear()),
        ("targets of bots", () => BotTargetManager.Instance.Clear()),
        ("squad", () => GroundSquadManager.Instance.Disband()),
        ("configuration", () => ConfigManager.Instance.ClearBinaries()),
        ("crews", () => CrewManager.Instance.Clear()),
        ("people", () => CharacterManager.Instance.ClearAll()),
        ("pooled bundle objects", () => BundlePoolManager.Instance.ClearPool()),
        ("revenge", () => RevengeManager.Instance.Clear()),
        ("sounds", () => SndxEventPool.Instance.Clear()),
        ("payloads of events", RecyclableVtrEvent.Clear)
    ];

    /// <summary>Content that takes longer to remove, which is done after <see cref="PerSceneContent"/>.</summary>
    private static readonly (string What, Func<Task> Clear)[] SlowPerSceneContent =
    [
        ("imported models", () => GltfManager.Instance.AsyncClear()),
        ("sound banks", ClearSoundBanks)
    ];

    /// <summary>Bundles of the old map. They are released last, when nothing refers to them any more.</summary>
    private static readonly (string What, Action Clear)[] PerSceneBundles =
    [
        ("assets of the scene", () => SimpleResourceManager.Instance.ClearSceneScoped()),
        ("bundles", AssetSys.FlushIdle)
    ];

    /// <summary>Whether a map is being loaded.</summary>
    public static bool IsLoadingScene { get; private set; }

    /// <summary>Shows a text on the loading screen, if it is open.</summary>
    public static void UpdateLoadingStatus(string text) => LoadingXmlCtrl.Current?.UpdateSceneLoadStatus(text);

    /// <summary>Removes the old map, and loads another one.</summary>
    /// <param name="sceneLoaded">Called when the map is loaded.</param>
    /// <returns>False if the map could not be loaded, which is logged.</returns>
    public static async Task<bool> AsyncLoadScene(MapData? mapData, Action? sceneLoaded = null)
    {
        // A refused call returns before anything is changed, so the mute, loading panel and flag
        // of a load already under way stay as they are. Its callback is not called.
        if (IsLoadingScene || mapData is null)
        {
            ResourceLog.Error("Failed to load the scene!");
            return false;
        }

        DBManager.Instance.TrackEvent("load_scene", mapData.GetMapName());
        SndxManager.Instance.Mute(true);
        // Already names the new map while the old content is being released, and is not set back
        // here if the load fails.
        MapDataManager.Instance.currentMap = mapData;
        // There is no await between the check above and this line, so two calls on the same thread
        // cannot both get past the check.
        IsLoadingScene = true;
        // Leaves the SustainedLowLatency mode in which an earlier successful load ended, so that
        // the runtime may again make blocking full collections while the loading screen hides
        // them.
        GCSettings.LatencyMode = GCLatencyMode.Interactive;
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.LOADING_PANEL);
        // Serves only as an identity: the finally block passes the same object to end this load's
        // high-speed period.
        object loading = new();
        AssetLoadConcurrencyPolicy.Instance.AddHighSpeedTask(loading);
        try
        {
            // Waits until no load is in flight or queued. A load finishing later could hand
            // content to managers that have just been cleared.
            await Frame.Until(() => !IsLoadingAB());
            ShowStatus("DequeueTasks");
            await AsyncUnloadLoadedAssets();
            ResourceLog.Log("Unload ABs");
            ShowStatus("UnloadBundles");
            // Has to follow the unloading, whose "pictures of the map" step detaches the minimap
            // and would take the new one away again.
            await MapDataManager.Instance.AsyncAttachMiniMap(mapData);
            using (var budget = new SceneBudget(SceneBudgets.Map))
            {
                // A plain false is turned into an exception, so that it takes the same logged path
                // below as a load that throws.
                if (!await mapData.AsyncLoadScene(LoadMode.Single, ShowProgress))
                    throw new BadDataException("its scene cannot be loaded");
                budget.Close();
            }

            ShowStatus("SceneCreated");
            MapDataManager.Instance.SetMapQuality();
            PointManager.Instance.OnNewSceneLoaded();
            // Needs the new scene in place. The old graph was released in the first step of the
            // unloading.
            await NavMeshGraph.BuildInstanceAsync();
            ResourceLog.Log("Load Scene End");
            // The unloading ended with such a flush too; this one is for bundles that have become
            // idle since.
            AssetSys.FlushIdle();

            // Collect garbage now: it is the last moment at which the player does not notice a pause. During the battle, this happens in the
            // background.
            ShowStatus("CleanUpResources");
            // Unused images go before the full collection below, which can only free what nothing
            // refers to any more.
            RemoteImageCache.Default.ClearUnused();
            SceneHost.Current.Service<RenderPipeline>().Device.Collect();
            MemoryPressureManager.Instance.OnUnusedAssetsSwept();
            // From here the runtime avoids blocking full collections unless memory runs short,
            // hence the explicit one on the next line.
            GCSettings.LatencyMode = GCLatencyMode.SustainedLowLatency;
            GarbageCollectionPacer.CollectFull();
            SceneHost.Current.Service<RenderPipeline>().ExpectNewScene();
            // Runs while IsLoadingScene is still true, so a callback that asks for another map at
            // once is refused. If it throws, the load counts as failed although the new scene is
            // in place.
            sceneLoaded?.Invoke();
            return true;
        }
        catch (BudgetExceededException)
        {
            // This clause must stay ahead of the general one, which would match the exception too
            // and log it as an ordinary failure.
            SceneBudgets.ReportExceeded(mapData.GetDisplayName());
            return false;
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            // The old map's content may be gone by now, and nothing here brings it back.
            ResourceLog.ErrorWithCause($"Scene load failed for {mapData.GetMapName()}: {e.Message}\n{e.StackTrace}", e);
            return false;
        }
        finally
        {
            // Reached after success, failure and cancellation alike.
            AssetLoadConcurrencyPolicy.Instance.RemoveHighSpeedTask(loading);
            SndxManager.Instance.Mute(false);
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.LOADING_PANEL);
            IsLoadingScene = false;
        }
    }

    /// <summary>Makes every manager release its content of the old map. If one throws, the others still follow.</summary>
    [NotForLua]
    public static async Task AsyncUnloadLoadedAssets()
    {
        // Steps run strictly one after another: quick ones, slow ones, then bundles, which must
        // outlast everything that uses them.
        foreach ((string what, Func<Task> clear) in PerSceneContent.Select(ToTask).Concat(SlowPerSceneContent).Concat(PerSceneBundles.Select(ToTask)))
        {
            try
            {
                await clear();
            }
            catch (Exception e) when (e is not OperationCanceledException)
            {
                // If "rubble" throws, for example, the log names the rubble and "capture zones" is
                // next. Cancellation is not caught: it skips the remaining steps and ends the map
                // change.
                ResourceLog.Error($"Releasing the {what} of the old map failed: {e}");
            }
        }

        static (string, Func<Task>) ToTask((string What, Action Clear) step)
        {
            return (step.What, Run);

            // The action runs only when the loop calls this, inside its try. The task is already
            // complete, so consecutive quick steps run without giving up the frame.
            Task Run()
            {
                step.Clear();
                return Task.CompletedTask;
            }
        }
    }

    private static Task ClearSoundBanks()
    {
        // In the editor the banks stay loaded, and the step still counts as done.
        if (!GameDataManager.isEditor)
            return SoundBankManager.Instance.Clear();

        ResourceLog.Error("Bypass cleaning the bank due to low efficiency in editor mode.");
        return Task.CompletedTask;
    }

    private static void ShowStatus(string key) => UpdateLoadingStatus(LocalizationManager.Get(key));

    /// <summary>
    /// Takes a fraction and shows whole percent: 0.4 becomes 40. Halves go to the even number, so
    /// 0.125 becomes 12.
    /// </summary>
    private static void ShowProgress(float progress) => UpdateLoadingStatus(LocalizationManager.Format("LoadFromDisk", MathF.Round(progress * 100)));
}
