using Network.Client;

namespace Vantrel.Core;

/// <summary>
/// Where the game begins. It lives in the scene "Boot", starts what the start screen needs, brings up the packages and
/// goes on to the scene "Entry". It and its managers stay until the game ends.
/// </summary>
public class GamePreLoadRoot : IManager<GamePreLoadRoot>
{
    /// <summary>The boot picture stays at least this long, in seconds of real time.</summary>
    public const float MinBootSeconds = 2;

    /// <summary>The shaders of the garage and its vehicles, with the keywords that their materials have.</summary>
    private static readonly (string Shader, string[] Keywords)[] GarageSurfaces =
    [
        ("lit", []), ("lit", ["_ENABLE_NORMAL"]), ("lit", ["_ENABLE_NORMAL", "_ENABLE_MASK"]), ("unlit", []), ("transparent", []),
        ("vehiclelit", ["_ENABLE_NORMAL"]), ("vehiclesimplelit", []), ("lamp", [])
    ];

    private LuaApiDoc? _luaApiDoc;
    private string? _lastError;
    private bool _hasFailed;

    /// <summary>Shows errors while there is no other screen.</summary>
    public BootScreen? errorText;
    public EClientType clientType;

    /// <summary>Layout, input and quality as on a phone.</summary>
    public bool isMobile;

    /// <summary>Either makes this the regulated edition.</summary>
    public bool isDebugSupervisedVersion, isGovReviewedVersion;
    public ERenderPiplineType renderPiplineType = ERenderPiplineType.RPN;
    public string entryName = "Entry";
    public AssetHotFixConfig[] hotFixConfigs = [];

    /// <summary>Packages that stay out, wherever they lie.</summary>
    public List<ForceDisablePackageData> disablePackageDatas = [];

    /// <summary>For builds that list packages in an index: its folder below "builtin" in the game's data.</summary>
    public string builtInTarget = "";

    /// <summary>What scripts can call, for the developers' tools. Read when somebody asks first; null if the game came without.</summary>
    public LuaApiDoc? luaApiDoc => _luaApiDoc ??= LuaApiDoc.Load();

    /// <summary>False for the roots of developers.</summary>
    public virtual bool IsPlayerEntry => GetType() == typeof(GamePreLoadRoot);

    /// <summary>Ends when the boot picture has been seen for long enough. Until then, much can be done that nobody has to wait for.</summary>
    public Task BootPicture { get; private set; } = Task.CompletedTask;

    public T AttachComponent<T>() where T : SceneComponent, new() => Object.Add<T>();

    /// <summary>The second half of the start: packages, then the entry scene. If it fails, the boot screen says why.</summary>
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

    /// <summary>Called when the packages are there.</summary>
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

        // Seeded games count frames from the first one on, and older seeds shall still give the battles that they gave.
        await BootPicture;
        await Frame.Next(Object.Token);
        await Frame.Next(Object.Token);
    }

    private async Task WaitForMinimumTime()
    {
        if (!GameDataManager.isSupervisedVersion)
            await Frame.DelayReal(MinBootSeconds, Object.Token);
    }

    /// <summary>Behind the boot picture, which stands still, nobody notices a long frame.</summary>
    private async Task PrepareNextScreen()
    {
        if (!IsPlayerEntry)
            return;

        Work.Run(static () => Wire.Warm(typeof(VehicleInfoCacheData))).Forget("Preparing to read the cache");
        LoginPanelCtrl.Prepare();

        // Nobody sees this one's picture, but it has the driver compile what every camera needs.
        SceneObject camera = Scene.Create("FirstCamera");
        camera.Add<Camera>();
        await Frame.Drawn(Object.Token);
        camera.Destroy();

        // Not waited for: how many frames it takes is up to the driver, and seeded games count theirs.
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

    /// <summary>The managers that the start screen needs. Some find others when they start, so the order matters.</summary>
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
            UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.PRIVACY_PANEL);   // it goes on from there
        else
            AsyncEnterGame().Forget("Entering the game");
    }

    /// <summary>The country that the server sees the player in. Reports about the game's use name it.</summary>
    private static async Task QueryRegion()
    {
        string? text = await AccountManager.Instance.GetExternalAsync($"{AccountManager.backendUrl}/{WebPaths.Region}");
        if (string.IsNullOrEmpty(text))
            return;

        GameDataManager.userRegion = WebJson.Read<VerifyCountryCodeResponse>(text)?.countryCode ?? GameDataManager.userRegion;
        GameLog.Info(LogModule.System, $"Player Region: {GameDataManager.userRegion}");
    }

    /// <summary>Only if the game does not start. It does so without much, such as a server that is down, whose silence is noticed late.</summary>
    private void ShowError(LogEntry entry)
    {
        if (entry.Level != LogLevel.Error || entry.Message.Contains(WebPaths.Region))
            return;

        _lastError = $"Message: {entry.Message} Stacktrace: {entry.StackTrace}";
        if (_hasFailed)
            errorText?.Show(_lastError);
    }
}
