namespace Vantrel.Core;

public enum EClientType { Common = 0, Definition = 1 }

public enum ERenderPiplineType { BuiltIn = 0, Sorrel = 1, RPN = 2 }

/// <summary>
/// Global state of the process: the build, the session, and the rules of the battle. All code reads it directly. The manager itself
/// applies the player's own rules when the game goes offline again.
/// </summary>
public sealed class GameDataManager : IManager<GameDataManager>
{
    public const int RenderVersion = 1;
    public const int LocalVersion = 20260906;
    public const int LocalDEVersion = 20260906;
    public const int RES_VERSION = 51;
    public const int CSHARP_VERSION = 51;
    public const string CommonDisplayVersion = "2024.r1f1";
    public const string DEDisplayVersion = "2024.r1f1-d";

    /// <summary>Minimum formats: vehicles in packages of an older format are refused.</summary>
    public const int groundInfoVersion = 0;
    public const int aviationFlightInfoVersion = 1;

    /// <summary>Folders to which older versions downloaded their updates: one for all systems, and one for each.</summary>
    public const string UniversalHotFixName = "HotFix", AndroidHotFixName = "HotFix-Android", WindowsHotFixName = "HotFix-Windows",
        IosHotFixName = "HotFix-Ios", LinuxHotFixName = "HotFix-Linux";

    private const string UpgradeKey = "upgraded_to_international";

    /// <summary>In m/s².</summary>
    internal const float EarthGravity = 9.8f;

    private static GameData _curGameData = new();
    private static bool _enablePhysicsOpts = true;

    // How the game was built.
    public static EClientType clientType;
    public static bool isCoreRP;
    public static bool isRPN;
    public static bool isSorrel;

    /// <summary>Whether the game runs without the online layer.</summary>
    public static bool isNonMultiPlayerLib;

    /// <summary>Whether this is the regulated edition: either flag selects it.</summary>
    public static bool isDebugSupervisedVersion;
    public static bool isGovReviewedVersion;
    public static bool isIgnoreBuiltInVehicles;
    public static bool isIgnoreBuiltInMaps;

    /// <summary>Flags for the stores of mobile editions.</summary>
    public static bool isPlayStore = true, isAppStore;

    // State of the current session.
    public static readonly PropValue<bool> OfflineMode = new(true);
    public static TeamManager.Team PlayerTeam = TeamManager.Team.red;

    /// <summary>Whether every unit counts as spotted.</summary>
    public static bool showEnemyTag;

    /// <summary>Whether all nameplates are hidden.</summary>
    public static bool isHiddenTag;

    /// <summary>Whether the automatic observer is running.</summary>
    public static bool isAutoOB;

    /// <summary>Whether input counts as touch even with a keyboard, mouse or gamepad.</summary>
    public static bool isRemotePlay;

    /// <summary>Whether this client is the logic host, with authority over an online battle.</summary>
    public static bool IsOnlineLogicHostPlayer;

    /// <summary>
    /// True after an external program has intervened in the game. The effects are unknown, so the game joins no online battle until
    /// it is restarted.
    /// </summary>
    public static bool IsTampered { get; private set; }

    /// <summary>The player's region, as detected by the backend.</summary>
    public static string userRegion = "undefined";

    /// <summary>Whether the tank HUD shows its touch controls even without a touch screen.</summary>
    public static bool IsMobileTrailerMode { get; set; }

    /// <summary>Names of the features that the servers have enabled.</summary>
    public static List<string> EnableLobbyFeatures { get; set; } = [];
    public static List<string> EnableBattleFeatures { get; set; } = [];

    /// <summary>Whether layout, input and quality are as on a phone. The folders of packages stay the same.</summary>
    public static bool isMobile { get; set; }

    /// <summary>Whether the game was started by the developers' entry point, <c>GameEnvStartUp</c>.</summary>
    public static bool isEditor { get; set; }

    public static bool DebugUnlockAllGunMarks => isEditor;
    public static bool IsRadarEnabled => true;
    public static bool IsApsEnabled => true;
    public static bool isTapTap => false;
    public static bool isHykb => false;
    public static bool IsChineseLangClient => SceneHost.Current.Service<DisplayService>().Display.Locale.Language == "zh";

    /// <summary>Whether there are compute shaders. Every GPU that can run the game supports them; a headless game has no GPU.</summary>
    public static bool IsSupportsComputeShaders => SceneHost.Current.Service<RenderPipeline>().Device.Api != GraphicsApi.None;
    public static bool IsAdvanceOceanSupported => IsSupportsComputeShaders;
    public static bool IsDEGraphic => clientType == EClientType.Definition;
    public static string LocalDisplayVersion => IsDEGraphic ? DEDisplayVersion : CommonDisplayVersion;
    public static bool isSupervisedVersion => isGovReviewedVersion || isDebugSupervisedVersion;
    public static bool IsPostProcessEffects => true;
    public static bool IsCustomPostProcessEffects => IsDEGraphic;

    public static ERenderPiplineType GetCurRenderPiplineType =>
        isRPN ? ERenderPiplineType.RPN : isSorrel ? ERenderPiplineType.Sorrel : ERenderPiplineType.BuiltIn;

    /// <summary>Whether the player has accepted the invitation to the international edition.</summary>
    public static bool IsUpgradedToInternational { get; private set; }

    /// <summary>Whether this process has authority over the battle.</summary>
    public static bool IsLogicHostPlayer => OfflineMode.Get() || IsOnlineLogicHostPlayer;

    public static bool EnablePhysicsOpts { set => _enablePhysicsOpts = value; }

    /// <summary>All rules together. Setting them also applies gravity and the rules for ray casts.</summary>
    public static GameData CurGameData
    {
        get => _curGameData;
        set
        {
            _curGameData = value;
            ApplyPhysicsRules();
        }
    }

    public static EDamageMode DamageMode
    {
        get => _curGameData.damageMode;
        set
        {
            _curGameData.damageMode = value;
            ApplyPhysicsRules();
        }
    }

    public static bool IsMoonGravity
    {
        get => _curGameData.isMoonGravity;
        set
        {
            _curGameData.isMoonGravity = value;
            ApplyPhysicsRules();
        }
    }

    public static bool IsModuleMode => DamageMode != EDamageMode.HealthBased;
    public static bool IsHybridMode => DamageMode == EDamageMode.HybridHealthModuleBased;
    public static bool IsPureModule => DamageMode == EDamageMode.ModuleBased;
    public static bool IsDemarre => IsPureModule;
    public static bool IsHpRequired => !IsPureModule;
    public static bool IsSmokeEnabled => IsPureModule;

    public static float MoonGravity => _curGameData.moonGravity;

    /// <summary>Gravity relative to the earth's. Forces that carry objects must be scaled with it.</summary>
    public static float GravityScale => IsMoonGravity ? MoonGravity / EarthGravity : 1;
    public static bool IsAllowAutoAim { get => _curGameData.isAllowAutoAim; set => _curGameData.isAllowAutoAim = value; }
    public static float RepairTimeCoff { get => _curGameData.repairTimeCoff; set => _curGameData.repairTimeCoff = value; }
    public static ShellStrength ShellStrength { get => _curGameData.shellStrength; set => _curGameData.shellStrength = value; }
    public static bool DisplayPenetration { get => _curGameData.displayPenetration; set => _curGameData.displayPenetration = value; }
    public static bool DispersionMode { get => _curGameData.dispersionMode; set => _curGameData.dispersionMode = value; }
    public static EGameDifficult RangeFinder { get => _curGameData.rangeFinder; set => _curGameData.rangeFinder = value; }
    public static EGameDifficult ZoomRatio { get => _curGameData.zoomRatio; set => _curGameData.zoomRatio = value; }
    public static bool BotSmoke { get => _curGameData.botSmoke; set => _curGameData.botSmoke = value; }

    /// <summary>
    /// Whether the console, external programs and the overlay may run a command now. The player's own online room counts as online: others
    /// may join.
    /// </summary>
    public static bool Allows(CommandScope reach) => reach switch
    {
        CommandScope.Everywhere => true,
        CommandScope.NoGameMode => OfflineMode.Get() && !GameModeManager.HasActiveGameMode,
        _ => OfflineMode.Get()
    };

    internal static void MarkTampered() => IsTampered = true;

    /// <summary>Applies the edition that the build's first scene states.</summary>
    public static void SetVersionMeta(EClientType client, ERenderPiplineType pipeline)
    {
        InitUpgradeState();
        clientType = client;
        isCoreRP = pipeline != ERenderPiplineType.BuiltIn;
        isRPN = pipeline == ERenderPiplineType.RPN;
        isSorrel = pipeline == ERenderPiplineType.Sorrel;
    }

    public static void InitUpgradeState() => IsUpgradedToInternational = KeyValueStore.Shared.GetInt(UpgradeKey) == 1;

    /// <summary>Resets the edition for the next game of this process, which may have no first scene to set it.</summary>
    internal static void ResetEdition()
    {
        clientType = EClientType.Common;
        isMobile = isEditor = IsMobileTrailerMode = isDebugSupervisedVersion = isGovReviewedVersion = false;
    }

    public static void MarkUpgradedToInternational()
    {
        if (IsUpgradedToInternational)
            return;

        IsUpgradedToInternational = true;
        KeyValueStore.Shared.Set(UpgradeKey, 1);
    }

    public static void OverrideGameData(GameData gameData) => CurGameData = gameData;

    /// <summary>Whether physics may be simplified for this unit.</summary>
    public static bool GetIsEnablePhysicsOpts(bool isLocalPlayer) => !isLocalPlayer && _enablePhysicsOpts;

    /// <summary>Applies the rules to gravity and ray casts. If modules take damage, shells must also hit the inner faces of the armour.</summary>
    public static void ApplyPhysicsRules()
    {
        Physics.QueriesHitBackFaces = IsModuleMode;
        Physics.Gravity = new Vector3(0, -(IsMoonGravity ? MoonGravity : EarthGravity), 0);
    }

    protected override void OnCreated()
    {
        base.OnCreated();

        // Reset the state: several games may run in one process, one after the other.
        OfflineMode.Set(true);
        GameLogCommand.Allows = Allows;
        IsTampered = false;
        IsOnlineLogicHostPlayer = false;
        PlayerTeam = TeamManager.Team.red;
        showEnemyTag = false;
        isHiddenTag = false;
        _enablePhysicsOpts = true;
        PlayerGameData.SelectedVehicleInfo = null;
        BattleRewardData.battleRewardQueue.Clear();
        CurGameData = new GameData();
    }

    protected override void OnFirstFrame() => Listen(OfflineMode, FollowOfflineMode);

    /// <summary>Called when the game goes online or offline. Online, cheats are reset; back offline, the player's own rules apply again.</summary>
    private static void FollowOfflineMode(bool wasOffline, bool isOffline)
    {
        if (!isOffline)
        {
            TimeScaleManager.Instance.ResetTimeScale();
            SceneHost.Current.Service<RenderPipeline>().DebugView = DebugView.None;
            return;
        }

        GameLog.Info(LogModule.System, "Apply offline game setting");
        CommonDataManager.Instance.GetGameModeSetting().ApplyGameModeSetting();
    }
}
