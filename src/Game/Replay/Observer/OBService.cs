namespace Vantrel.Core.OB;

/// <summary>
/// Spectator mode for the running battle: hides the driver's displays, gives the camera to a director, and shows
/// an overlay with the present subject.
/// </summary>
public sealed class OBService : IPlayerCameraStateSource
{
    private readonly OBCameraDirector _director = new();
    private readonly ObserverHits _hits;
    private readonly List<UiCanvas> _hiddenCanvases = [];
    private readonly List<BaseInitSystem> _vehicleBuffer = [];
    private ObserverHook? _hook;
    private OBOverlayCtrl? _overlayCtrl;
    private bool _showedEnemyTag, _ranInBackground;

    public OBService() => _hits = new ObserverHits(_director.OnDamageEvent);

    /// <summary>Raised when the overlay has been initialised. Listeners may replace its exit action now.</summary>
    public event Action<OBOverlayCtrl>? OnOverlayCreated;
    public event Action? OnOBStopped;

    /// <summary>The running session that was started by Toggle, or null.</summary>
    public static OBService? Instance { get; private set; }

    /// <summary>Whether the player has a living unit on the field.</summary>
    public static bool IsPlayerFighting => GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? player) && player.IsAlive;

    /// <summary>Action of the exit button; by default it only ends the spectator mode.</summary>
    public Action ExitAction { get; set; } = Toggle;

    public bool IsRunning { get; private set; }
    public Camera? OutputCamera => IsRunning ? _director.OutputCamera : null;
    public BaseInitSystem? ViewTarget => null;
    public Transform? CameraPoseRoot => null;
    public EPlayerCameraMode CameraMode => EPlayerCameraMode.Free;
    public bool IsThermalVisionActive => false;

    internal OBCameraDirector Director => _director;
    private static IDisplay Display => SceneHost.Current.Service<DisplayService>().Display;

    /// <summary>Starts or ends the spectator mode. Not available to a player who still fights.</summary>
    public static void Toggle()
    {
        if (Instance is { } running)
        {
            running.StopOB();
            return;
        }

        if (IsPlayerFighting)
        {
            GameLog.Info(LogModule.System, "[OB] Cannot enter OB while local player is in battle.");
            return;
        }

        var service = new OBService();
        service.StartOB();
        if (service.IsRunning)
            Instance = service;
    }

    public PlayerCameraControlState CaptureControlState()
    {
        var state = new PlayerCameraControlState { Mode = CameraMode };
        if (OutputCamera is { } camera)
            PlayerCameraOutput.Capture(camera, ref state);
        return state;
    }

    public void StartOB()
    {
        if (IsRunning)
            return;

        if (!ViewSessionService.TryBegin(this, EViewSessionKind.Observer, presentHud: true))
        {
            GameLog.Info(LogModule.System, "[OB] Cannot start: another view session is active.");
            return;
        }

        IsRunning = true;
        _showedEnemyTag = GameDataManager.showEnemyTag;
        GameDataManager.showEnemyTag = GameDataManager.isAutoOB = true;
        (_ranInBackground, Display.FullSpeedInBackground) = (Display.FullSpeedInBackground, true);   // the player may record it from another window
        _hiddenCanvases.AddRange(UIManager.Instance.LoadedDocuments.Where(static canvas => canvas.Enabled));
        _hiddenCanvases.ForEach(static canvas => canvas.Enabled = false);

        _director.Start(CamManager.Instance.backgroundCamera);
        LocalPlayerController.GetOrCreate()?.CameraManager.SetCurrentCameraSource(this);
        VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(OnBattleResult);
        _hits.Begin();
        UDocUIManager.Instance.ShowGameComponentUI<OBOverlayCtrl>(UDocUIEnum.AUTO_OB_OVERLAY, OnOverlayReady);
        SceneObject root = Scene.Create("[Observer]");
        root.KeepAcrossScenes();
        _hook = root.Add<ObserverHook>(hook => hook.Service = this);
        GameLog.Info(LogModule.System, "[OB] Started.");
    }

    public void StopOB()
    {
        if (!IsRunning)
            return;

        ReleaseCamera();
        Display.FullSpeedInBackground &= _ranInBackground;   // stays off if an online battle has switched it off
        (GameDataManager.showEnemyTag, GameDataManager.isAutoOB) = (_showedEnemyTag, false);
        ViewSessionService.End(this);
        LocalPlayerController.Instance?.CameraManager.ReleaseCurrentCameraSource(this);
        _director.Stop();
        _hook?.Object.Destroy();
        _hook = null;
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.AUTO_OB_OVERLAY);
        _overlayCtrl = null;
        foreach (UiCanvas canvas in _hiddenCanvases)
        {
            if (canvas.Exists())
                canvas.Enabled = true;
        }

        _hiddenCanvases.Clear();
        CamManager.Instance.RefreshCameras();
        OnOBStopped?.Invoke();
        GameLog.Info(LogModule.System, "[OB] Stopped.");
    }

    /// <summary>Shows the living units, until the battle ends or the player fights. Called once a frame, when all vehicles are in place.</summary>
    internal void Tick()
    {
        if (GameModeManager.Instance.IsBattleResulted || IsPlayerFighting)
        {
            GameLog.Info(LogModule.System, "[OB] Nothing to watch any more.");
            StopOB();
            return;
        }

        // The director uses the background camera, which may be switched off whenever another camera appears or disappears.
        if (_director.OutputCamera is { } camera && camera.Exists())
            camera.Object.Active = true;

        _vehicleBuffer.Clear();
        foreach (AbstractBattlePlayer player in GameModeManager.Instance.GetBattlePlayerList())
        {
            if (player.Vehicle is { IsAlive: true } vehicle)
                _vehicleBuffer.Add(vehicle);
        }

        _hits.Watch(_vehicleBuffer);
        _director.RefreshVehicles(_vehicleBuffer);
        _director.Tick();
        _overlayCtrl?.CurrentTarget = _director.CurrentTarget;
    }

    /// <summary>Releases the camera, so that no code uses it any more. This is all that is necessary when the game ends.</summary>
    internal void ReleaseCamera()
    {
        if (!IsRunning)
            return;

        IsRunning = false;
        if (Instance == this)
            Instance = null;
        VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(OnBattleResult);
        _hits.End();
    }

    private void OnOverlayReady(OBOverlayCtrl overlay)
    {
        if (!IsRunning)
            return;

        _overlayCtrl = overlay;
        overlay.Director = _director;
        overlay.OnExitRequested = () => ExitAction();
        OnOverlayCreated?.Invoke(overlay);
    }

    private void OnBattleResult(ModeShowVictoryOrDefeatEvent result)
    {
        GameLog.Info(LogModule.System, "[OB] Battle ended.");
        StopOB();
    }
}

/// <summary>Moves the camera just before the frame's view is recorded.</summary>
[FrameOrder(31999)]
internal sealed class ObserverHook : SceneComponent
{
    public OBService Service = null!;

    protected override void OnLateFrame(float dt) => Service.Tick();
    protected override void OnRemoved() => Service.ReleaseCamera();
}
