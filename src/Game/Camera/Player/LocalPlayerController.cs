using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>Raised when the local player drives another unit, or none any more.</summary>
public sealed class LocalPawnChangedEvent : IVtrEvent
{
    public IPawn? pawn;

    public override void OnRecycled() => pawn = null;
}

/// <summary>
/// The controller of the local player: drives one unit at a time, and owns the player's cameras. Created on
/// demand, and removed with the game mode.
/// </summary>
public sealed class LocalPlayerController : GameComponent, IController, IPlayerController
{
    private SceneObject? _host;

    public static LocalPlayerController? Instance { get; private set; }
    public static bool HasPossessedPawn => Instance?.Pawn is not null;

    /// <summary>Whether the player has a unit but looks at something else: no key is then meant for the unit.</summary>
    public static bool IsLookingAway => Instance is { IsAway: true };

    public IPawn? Pawn
    {
        get;
        private set => (field, IsAway) = (value, false);
    }

    /// <summary>Whether the player looks at something other than the unit: see <see cref="LookAway"/>.</summary>
    public bool IsAway { get; private set; }
    public PlayerCameraManager CameraManager { get; } = new();
    public bool IsPlayerController => true;

    /// <summary>The participant of the battle whose unit the player drives.</summary>
    public AbstractBattlePlayer? PlayerState => Pawn?.InitSystem?.OwnerBattlePlayer;

    public static LocalPlayerController? GetOrCreate()
    {
        if (Instance is not null)
            return Instance;

        if (GameWorldRunner.World is not { } world)
        {
            GameLog.Error(LogModule.System, "LocalPlayerController.GetOrCreate before GameWorld is ready");
            return null;
        }

        SceneObject host = Scene.Create("[Player] LocalController");
        host.KeepAcrossScenes();
        GameEntity entity = world.CreateEntity(host.Transform);
        LocalPlayerController controller = RecycleClassManager.Get<LocalPlayerController>();
        controller._host = host;
        entity.Add(controller);
        entity.Activate();
        Instance = controller;
        return controller;
    }

    /// <summary>Removes the controller. Called when the game mode ends.</summary>
    public static void Shutdown()
    {
        if (Instance is not { } controller)
            return;

        Instance = null;
        SceneObject? host = controller._host;
        GameWorldRunner.World?.DestroyEntity(controller.Entity);
        SceneNodeManager.ObjectDestroy(host);
    }

    public override void OnActivate()
    {
        base.OnActivate();
        _host!.Add<CameraOutputHook>(hook => hook.CameraManager = CameraManager);
    }

    /// <summary>Takes control of a unit, and leaves the one before.</summary>
    public void Possess(IPawn? pawn)
    {
        if (pawn is null || pawn == Pawn)
            return;

        if (Pawn is { } before)
            Leave(before);
        Pawn = pawn;

        // A gamepad that was used as a pointer drives the unit now.
        MouseLockManager.Instance.EndGamepadUnlock();
        pawn.PossessedBy(this);
        NotifyControllerChanged();
    }

    public void UnPossess()
    {
        if (Pawn is not { } pawn)
            return;

        Leave(pawn);
        NotifyControllerChanged();
    }

    /// <summary>
    /// Lets the player look at something else for a while: a photo, an editor. No bot takes over the unit meanwhile.
    /// Call this while the unit still has the camera.
    /// </summary>
    public void LookAway()
    {
        if (IsAway || Pawn?.InitSystem is not { } unit)
            return;

        IsAway = true;
        unit.Entity!.Get<IPlayerPawnBehavior>()!.Suspend();
    }

    /// <summary>Returns from <see cref="LookAway"/> to the unit.</summary>
    public void LookBack()
    {
        if (!IsAway)
            return;

        IsAway = false;
        Pawn!.InitSystem!.Entity!.Get<IPlayerPawnBehavior>()!.Resume();
    }

    public void HandlePawnTaken(IPawn pawn)
    {
        if (pawn != Pawn)
            return;

        Pawn = null;
        CameraManager.HandlePawnLost(pawn);
        NotifyControllerChanged();
    }

    public void HandlePawnDied(IPawn pawn)
    {
        if (pawn != Pawn)
            return;

        Pawn = null;
        float keepTime = GameModeManager.HasActiveGameMode ? GameModeManager.Instance.GetGameMode()!.GetPlayerCameraKeepTime() : 0;
        CameraManager.ReleaseDeferred(pawn, keepTime);
        CameraManager.ReleaseParked(pawn.InitSystem!);
        NotifyControllerChanged();
    }

    public void HandlePawnRemoved(IPawn pawn)
    {
        if (pawn == Pawn)
        {
            Pawn = null;
            NotifyControllerChanged();
        }

        CameraManager.ReleaseImmediate(pawn);
    }

    public TeamManager.Team GetTeam() => Pawn?.InitSystem?.OwnerTeam ?? GameDataManager.PlayerTeam;

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        if (Pawn is not null)
        {
            Pawn = null;
            NotifyControllerChanged();
        }

        _host?.Get<CameraOutputHook>()?.Remove();
        CameraManager.DestroyAll();
        GameCameraSystem.Destroy();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        if (Instance == this)
            Instance = null;
        _host = null;
        Pawn = null;
    }

    private void Leave(IPawn pawn)
    {
        Pawn = null;
        pawn.UnPossessed();
        CameraManager.HandlePawnLost(pawn);
    }

    private void NotifyControllerChanged() => VtrEventManager.DispatchEvent(new LocalPawnChangedEvent { pawn = Pawn });
}
