using Vantrel.Core.Delegate;
using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>
/// Leads the player from the start screen into the game. Without a server, most content can be loaded before he clicks; the rest follows
/// behind the loading screen.
/// </summary>
public abstract class AbstractStartUp : SceneListener
{
    /// <summary>Frames to wait for loads that managers start themselves after the content is registered.</summary>
    private const int FramesToSettle = 10;

    private const string RuntimeSupport = "RuntimeSupport.prefab";

    private bool _isLoading;

    /// <summary>Loading of the content. Null before it begins, and after the loading screen.</summary>
    private Task? _content;
    private SceneObject? _runtimeSupport;

    /// <summary>Whether all content is loaded, so that the garage and battles can begin.</summary>
    public static bool IsRuntimeLoaded { get; internal set; }

    /// <summary>The canvas of the entry scene. Shown only when the game is ready.</summary>
    protected abstract SceneObject? MainCanvas { get; }

    /// <summary>Deletes cached values, including the sign-in, if the player confirms. Progress stays.</summary>
    public static void CleanCache(Action onCleaned)
    {
        // The other window would write its sign-in back to the disk.
        if (SceneHost.Current.Service<SaveLock>() is { UnavailableFile: null, CanWrite: false })
        {
            GameDialog.Tell(LocalizationManager.Get("SavesInUse"));
            return;
        }

        GameDialog.Ask(LocalizationManager.Get("ConfirmCacheClean"), () =>
        {
            CommonDataManager.Instance.ClearProperties(IsUserContentGroup);
            CommonDataManager.Instance.SaveStorage();
            AccountManager.Instance.LeaveSession();   // while the session's owner is still known
            try
            {
                KeyValueStore.Shared.DeleteAllBut(AccountManager.WaitingReportsKey, GameStart.WindowModeKey);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // Do not report success: the sign-in may still be on the disk.
                GameDialog.Tell(LocalizationManager.Format("DesignNotDeleted", "values.json", e.Message));
                return;
            }

            onCleaned();
        });
    }

    /// <summary>Creates the objects that every battle needs, and keeps them across all maps.</summary>
    internal static async Task<SceneObject> CreateRuntimeSupportAsync()
    {
        SceneObject template = await SimpleResourceManager.Instance.LoadAssetAsync<SceneObject>(RuntimeSupport) ?? throw new BadDataException($"{RuntimeSupport} is missing");
        SceneObject support = Scene.Instantiate(template);
        support.KeepAcrossScenes();
        return support;
    }

    protected override void OnCreated() => IsRuntimeLoaded = false;

    protected override void OnFirstFrame()
    {
        Listen<LoginEvent>(_ => LoadRuntimeAsync().Forget("Loading the game"));
        Listen<LoginSkipEvent>(_ => LoadRuntimeAsync().Forget("Loading the game"));
        Listen<LoginPlayEvent>(_ => EnterGarage().Forget("Entering the garage"));
        Begin().Forget("Opening the start screen");
    }

    /// <summary>Called to show the start screen.</summary>
    protected abstract void OnAsyncStart();

    /// <summary>Called when loading has failed. Tell the player, and let him choose again how to continue.</summary>
    protected abstract void OnLoadRuntimeFailed(string reason);

    protected virtual void OnPostLoadRuntime() { }

    /// <summary>Loads the packages that are used until the workshop has delivered the required ones.</summary>
    private static async Task LoadProvisionalAssets()
    {
        if (AssetHotFixEntry.Instance.hotFixConfig is not { } config || NetworkDelegateUtil.CheckAllForceFilesInstalledDelegate?.Invoke() == true)
            return;

        await AssetSys.LoadProvisionalBuiltInAsync();
        AssetBundleManager.RegisterBuiltInPackagesWithConfig();
        if (!Directory.Exists(config.GetLuaEnvFolder()))
            return;

        var provisional = new DirectoryInfo(AssetBundleManager.GetResFolder(new DirectoryInfo(config.GetLuaEnvFolder())) + "provisional");
        if (!provisional.Exists)
            return;

        ResourceLog.Log($"Load provisional assets from {provisional.FullName}");
        await AssetBundleManager.RegisterNestedExternalPackagesAsync(DirectoryPackageSource.ExpandRoot(provisional));
        ConfigManager.Instance.AddFolder(provisional);
        ConfigManager.Instance.Reload(isFullReload: false);
    }

    /// <summary>
    /// Whether the group contains content that the player has created, named or set, and not just small things such as the positions of
    /// panels.
    /// </summary>
    private static bool IsUserContentGroup(string group) =>
        group is ArmyWeaponLoadoutManager.Group or ArmyWeaponSlotOverrideManager.Group or FlightInitSystem.ConvergenceProperty or WheelOverrideManager.Group
            or VehicleDIYSettingKeys.Group or DamageModeChoice.Group or MapDataManager.DisabledMapsGroup or SoundBankManager.SOUND
            or GameSettingGraphicXmlComponent.OwnValuesGroup
        || BattlePresetHelper.IsPresetGroup(group);

    private static async Task EnterGarage()
    {
        await GarageManager.Instance.AsyncEnterGarage();
        if (AssetBundleManager.GetNewlyInstalledPackageInfo().Count + AssetBundleManager.GetPackageInfos(isResolvedPackage: false).Count + InstallReports.All.Count > 0)
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.MOD_INSTALLED_PANEL);
    }

    private async Task Begin()
    {
        // Do not preload in a stepped game: it must give the same battles for old seeds.
        if (!SceneHost.Current.IsStepped)
            PreloadAsync().Forget("Getting content ready early");
        await GamePreLoadRoot.Instance.BootPicture;
        OnAsyncStart();
    }

    /// <summary>Loads content behind the boot picture and the start screen, where long frames are acceptable.</summary>
    private async Task PreloadAsync()
    {
        // Wait for the next frame, in which the online layer exists. Do not preload if there is a server: the content depends on it, and
        // the player may still choose another one. After a crash, he may have to delete a mod first.
        await Frame.Next(Object.Token);
        if (AccountManager.IsConfigured || SceneHost.Current.Service<SaveLock>().HasCrashed)
            return;

        // Set the volumes early: the sounds of buttons are among the first content.
        CommonDataManager.Instance.GetSoundSetting().ApplySound();

        SceneHost.Current.IsUncapped = true;
        AssetLoadConcurrencyPolicy.Instance.AddHighSpeedTask(this);
        _content ??= PreloadContentAsync();

        // Ignore a failure here: the player is told about it when he continues.
        await Task.WhenAny(_content);
        AssetLoadConcurrencyPolicy.Instance.RemoveHighSpeedTask(this);
        if (!_isLoading)
            SceneHost.Current.IsUncapped = false;
    }

    private async Task PreloadContentAsync()
    {
        await AssetBundleManager.AsyncHotFix();
        await AssetBundleManager.LoadLuaEnvResources();
        AssetCacheBootstrap.Init();
        await SpriteAtlasBundleMounter.MountAllAsync();
        _runtimeSupport ??= await CreateRuntimeSupportAsync();
        if (NetworkDelegateUtil.WorkshopInitializeDelegate is { } startWorkshop)
            await startWorkshop();
        await LoadProvisionalAssets();
        await AssetBundleManager.RunInitialScanAsync();
    }

    private async Task LoadRuntimeAsync()
    {
        // Ignore a second click.
        if (_isLoading)
            return;

        _isLoading = true;

        // Wait until the player has answered the question about the crash: the loading screen would cover it. A sign-in may need no click,
        // and so get here before the answer.
        if (SceneHost.Current.Service<SaveLock>().HasCrashed)
            await Frame.Until(static () => !GameDialog.IsAsking, Object.Token);
        UDocUIManager.Instance.ShowGameComponentUI<LoadingXmlCtrl>(UDocUIEnum.LOADING_PANEL, screen => screen.ShowBackground = false);
        AssetLoadConcurrencyPolicy.Instance.AddHighSpeedTask(this);
        try
        {
            await (_content ??= PreloadContentAsync());
            await Frame.Until(static () => ConfManager.Instance.isThreadComplete && UserDIYMapDataManager.Instance.isThreadComplete, Object.Token);
            AssetBundleManager.RunLuaEnvs();
            await GameRoot.PostEntryGame();
            for (int i = 0; i < FramesToSettle; i++)
                await Frame.Next(Object.Token);
            await Frame.Until(() => !AssetBundleManager.IsLoadingAB(), Object.Token);
            await UserDIYDataManager.Instance.LoadFiles();
            SceneHost.Current.Service<SaveLock>().ShowSkippedFiles();
            CommonDataManager.Instance.MigrateDesignSettings();
            CommonDataManager.Instance.ApplySettings();
            DamageModeChoice.Load();
            MainCanvas?.Active = true;
            IsRuntimeLoaded = true;
            OnPostLoadRuntime();
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            ResourceLog.ErrorWithCause($"Failed to unpack assets because {e.Message} @ {e.StackTrace}", e);
            OnLoadRuntimeFailed(e.Message);
        }
        finally
        {
            UDocUIManager.Instance.RemoveUI(UDocUIEnum.LOADING_PANEL);
            AssetLoadConcurrencyPolicy.Instance.RemoveHighSpeedTask(this);
            _isLoading = false;
            _content = null;
        }
    }
}
