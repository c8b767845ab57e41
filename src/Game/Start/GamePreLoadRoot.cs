using Network.Client;

namespace Vantrel.Core;

/// <summary>
/// The entry point of the game, in the scene "Boot". Starts the managers for the start screen, finds the packages and continues with the
/// scene "Entry". It and its managers live until the game ends.
/// </summary>
public class GamePreLoadRoot : IManager<GamePreLoadRoot>
{
    /// <summary>Minimum duration of the boot picture, in seconds of real time. The regulated edition does not wait.</summary>
    public const float MinBootSeconds = 2;

    /// <summary>Shaders of the garage and its vehicles, with the keywords of their materials.</summary>
    private static readonly (string Shader, string[] Keywords)[] GarageSurfaces =
    [
        ("lit", []), ("lit", ["_ENABLE_NORMAL"]), ("lit", ["_ENABLE_NORMAL", "_ENABLE_MASK"]), ("unlit", []), ("transparent", []),
        ("vehiclelit", ["_ENABLE_NORMAL"]), ("vehiclesimplelit", []), ("lamp", [])
    ];

    private LuaApiDoc? _luaApiDoc;
    private string? _lastError;
    private bool _hasFailed;

    /// <summary>Shows errors until there is another screen.</summary>
    public BootScreen? errorText;
    public EClientType clientType;

    /// <summary>Whether layout, input and quality are as on a phone.</summary>
    public bool isMobile;

    /// <summary>Whether this is the regulated edition: either flag selects it.</summary>
    public bool isDebugSupervisedVersion, isGovReviewedVersion;
    public ERenderPiplineType renderPiplineType = ERenderPiplineType.RPN;
    public string entryName = "Entry";
    public AssetHotFixConfig[] hotFixConfigs = [];

    /// <summary>Lists of packages that are not loaded, in whatever folder they are.</summary>
    public List<ForceDisablePackageData> disablePackageDatas = [];

    /// <summary>Name of the folder with the index of built-in packages, below "builtin" in the game's data. Empty if there is none.</summary>
    public string builtInTarget = "";

    /// <summary>
    /// Documentation of the scripting API, for the developers' tools. Loaded on first use; null if the game was installed without it.
    /// </summary>
    public LuaApiDoc? luaApiDoc => _luaApiDoc ??= LuaApiDoc.Load();

    /// <summary>Whether this is the entry point for players, not one of the developers'.</summary>
    public virtual bool IsPlayerEntry => GetType() == typeof(GamePreLoadRoot);

    /// <summary>Completes when the boot picture has been shown for long enough. Work before that costs the player no time.</summary>
    public Task BootPicture { get; private set; } = Task.CompletedTask;

    public T AttachComponent<T>() where T : SceneComponent, new() => Object.Add<T>();

    /// <summary>The second half of the start: packages, then the entry scene. If it fails, the boot screen shows the reason.</summary>
    public async Task AsyncEnterGame()
    {
        GameLog.OnLogReceived += ShowError;
        QueryRegion().Forget("Asking for the player's region");
        bool isIn = false;
        try
        {
            await BringUpPackages();
            await EnterGame();
            isIn = GameRoot.IsValid;
        }
        finally
        {
            _hasFailed = !isIn;
            if (_hasFailed && _lastError is not null)
                errorText?.Show(_lastError);
        }

        if (_hasFailed)
            return;

        await BootPicture;
        AdManager.Initialize();
        GameLog.OnLogReceived -= ShowError;
        errorText?.Object.Destroy();
    }

    /// <summary>Passes <see cref="hotFixConfigs"/> on. Called when the packages have been found.</summary>
    public void InitHotfixEntry() => AssetHotFixEntry.Instance.Initialize(hotFixConfigs);

    protected virtual Task EnterGame() => Scene.Load(entryName, LoadMode.Single);

    private async Task BringUpPackages()
    {
        await AttachComponent<AssetBundleEntry>().AsyncInitialize();
        AttachComponent<AssetHotFixEntry>();
        AttachComponent<AssetLoadConcurrencyPolicy>();
        AttachComponent<DownloadThrottleManager>();

        BootPicture = WaitForMinimumTime();
        await Task.WhenAll(GameRoot.LoadTables(), PrepareNextScreen());
        if (!SceneHost.Current.IsStepped)
            return;

        // Wait for a fixed number of frames: seeded games count frames from the first one, and must give the same battles for old seeds.
        await BootPicture;
        await Frame.Next(Object.Token);
        await Frame.Next(Object.Token);
    }

    private async Task WaitForMinimumTime()
    {
        if (!GameDataManager.isSupervisedVersion)
            await Frame.DelayReal(MinBootSeconds, Object.Token);
    }

    /// <summary>Prepares the next screen behind the boot picture, which does not move, so that long frames are not noticed.</summary>
    private async Task PrepareNextScreen()
    {
        if (!IsPlayerEntry)
            return;

        Work.Run(static () => Wire.Warm(typeof(VehicleInfoCacheData))).Forget("Preparing to read the cache");
        LoginPanelCtrl.Prepare();

        // This camera's picture is not shown, but makes the driver compile the shaders that every camera needs.
        SceneObject camera = Scene.Create("FirstCamera");
        camera.Add<Camera>();
        await Frame.Drawn(Object.Token);
        camera.Destroy();

        // Do not wait for the shaders: how many frames they take depends on the driver, and seeded games count their frames.
        SceneHost.Current.Service<RenderPipeline>().WarmAsync([.. GarageSurfaces.Select(MakeMaterial)], token: Object.Token).Forget("Building the garage's shaders");
    }

    private static Material MakeMaterial((string Shader, string[] Keywords) surface)
    {
        var material = new Material(Shaders.Get(surface.Shader));
        foreach (string keyword in surface.Keywords)
            material.SetKeyword(keyword, on: true);
        return material;
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        GameLog.InitRuntimeLogState();
        TokenStorage.MigrateLegacyPassword();
        GameDataManager.SetVersionMeta(clientType, renderPiplineType);
        GameDataManager.isEditor = !IsPlayerEntry;
        GameDataManager.isMobile = isMobile;
        GameDataManager.isDebugSupervisedVersion = isDebugSupervisedVersion;
        GameDataManager.isGovReviewedVersion = isGovReviewedVersion;
        Object.KeepAcrossScenes();
        LoadEntry();
    }

    protected override void OnRemoved()
    {
        GameLog.OnLogReceived -= ShowError;
        base.OnRemoved();
    }

    /// <summary>Attaches the managers for the start screen. Some access others when they start, so the order matters.</summary>
    private void LoadEntry()
    {
        AttachComponent<ConfigManager>();
        AttachComponent<QuarterTickManager>();
        AttachComponent<TickManager>();
        AttachComponent<GameWorldRunner>();
        AttachComponent<InputActionManager>();
        AttachComponent<LocalizationManager>();
        AttachComponent<LuaScriptableModManager>();
        AttachComponent<CommonDataManager>();
        Servers.Choose(CommonDataManager.Instance.GetMiscSetting().serverType);
        ServerHttpHandler.ApplyProxy(CommonDataManager.Instance.GetMiscSetting());
        AttachComponent<AchievementManager>();
        AttachComponent<UIManager>();
        AttachComponent<UDocUIManager>();
        AttachComponent<VirtualCursorComponent>();
        ScreenTables.RegisterPreloadedUdocs();
        if (GameLog.Enabled)
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GAME_LOG_OVERLAY);

        AttachComponent<AccountManager>();
        AttachComponent<AntiAddictionManager>();
        AttachComponent<DBManager>();
        AttachComponent<WebViewManager>();
        AttachComponent<SteamRichPresenceManager>();
        AttachComponent<RPNQualityManager>();

        LocalizationManager.Instance.Initialize(CommonDataManager.Instance.GetMiscSetting().GetLang());
        if (PrivacyPromptCtrl.NeedsConsentFor(Servers.Current))
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.PRIVACY_PANEL);   // this panel continues the start
        else
            AsyncEnterGame().Forget("Entering the game");
    }

    /// <summary>Asks the server for the player's country, for usage reports.</summary>
    private static async Task QueryRegion()
    {
        string? text = await AccountManager.Instance.GetExternalAsync($"{AccountManager.backendUrl}/{WebPaths.Region}");
        if (string.IsNullOrEmpty(text))
            return;

        GameDataManager.userRegion = WebJson.Read<VerifyCountryCodeResponse>(text)?.countryCode ?? GameDataManager.userRegion;
        GameLog.Info(LogModule.System, $"Player Region: {GameDataManager.userRegion}");
    }

    /// <summary>
    /// Stores an error, and shows it only if the start fails. The game can start despite many errors, such as a missing server, which
    /// is noticed late.
    /// </summary>
    private void ShowError(LogEntry entry)
    {
        if (entry.Level != LogLevel.Error || entry.Message.Contains(WebPaths.Region))
            return;

        _lastError = $"Message: {entry.Message} Stacktrace: {entry.StackTrace}";
        if (_hasFailed)
            errorText?.Show(_lastError);
    }
}
