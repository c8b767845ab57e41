using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>The local player drives another unit, or none any more.</summary>
public sealed class LocalPawnChangedEvent : IVtrEvent
{
    public IPawn? pawn;

    public override void OnRecycled() => pawn = null;
}

/// <summary>The human player as the driver of one unit at a time. It comes with the first unit and goes with the battle.</summary>
public sealed class LocalPlayerController : GameComponent, IController, IPlayerController
{
    private SceneObject? _host;

    public static LocalPlayerController? Instance { get; private set; }
    public static bool HasPossessedPawn => Instance?.Pawn is not null;

    public IPawn? Pawn { get; private set; }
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

    /// <summary>The battle is over for the player.</summary>
    public static void Shutdown()
    {
        if (Instance is not { } controller)
            return;

        Instance = null;
        SceneObject? host = controller._host;
        GameWorldRunner.World?.DestroyEntity(controller.Entity);
        SceneNodeManager.ObjectDestroy(host);
    }

    public void Possess(IPawn? pawn)
    {
        if (pawn is null || pawn == Pawn)
            return;

        IPawn? before = Pawn;
        Pawn = null;
        before?.UnPossessed();
        Pawn = pawn;
        pawn.PossessedBy(this);
        TellChange();
    }

    public void UnPossess()
    {
        if (Pawn is not { } pawn)
            return;

        Pawn = null;
        pawn.UnPossessed();
        TellChange();
    }

    public void HandlePawnTaken(IPawn pawn) => Lose(pawn);
    public void HandlePawnDied(IPawn pawn) => Lose(pawn);
    public void HandlePawnRemoved(IPawn pawn) => Lose(pawn);

    public TeamManager.Team GetTeam() => Pawn?.InitSystem?.OwnerTeam ?? GameDataManager.PlayerTeam;

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        if (Pawn is null)
            return;

        Pawn = null;
        TellChange();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        if (Instance == this)
            Instance = null;
        _host = null;
        Pawn = null;
    }

    private void Lose(IPawn pawn)
    {
        if (pawn != Pawn)
            return;

        Pawn = null;
        TellChange();
    }

    private void TellChange()
    {
        LocalPawnChangedEvent change = RecyclableVtrEvent.Get<LocalPawnChangedEvent>();
        change.pawn = Pawn;
        VtrEventManager.DispatchEvent(change);
    }
}
