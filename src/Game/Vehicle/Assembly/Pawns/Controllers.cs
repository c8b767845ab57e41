namespace Vantrel.Core.Interface;

/// <summary>Drives a unit: the local player's controller, or a bot.</summary>
public interface IController
{
    IPawn? Pawn { get; }
    bool IsPlayerController { get; }
    void Possess(IPawn pawn);
    void UnPossess();
    TeamManager.Team GetTeam();
}

/// <summary>Notifications for the local player's controller about its unit.</summary>
public interface IPlayerController
{
    /// <summary>Called when another controller takes over the unit.</summary>
    void HandlePawnTaken(IPawn pawn);
    void HandlePawnDied(IPawn pawn);

    /// <summary>Called when the unit has left the scene alive.</summary>
    void HandlePawnRemoved(IPawn pawn);
}

public interface IBotController;

/// <summary>
/// The behaviour that a controller adds to a unit while driving the unit. Bots
/// are told here who shoots at them; players get that from the events of the pawn.
/// </summary>
public interface IPawnBehavior
{
    IPawn? Pawn { set; }
    void Tick();
    void FixedTick();
    void OnPawnApplyHitDamage(IBaseFireSystem? fireOwner, long bulletUid) { }
    void OnDeadActionCalled(EDeadActionType deadActionType);
}

/// <summary>
/// The local player's behaviour on a unit. While the player
/// looks at something else, the unit stays possessed.
/// </summary>
public interface IPlayerPawnBehavior
{
    /// <summary>Stops the player's input and removes the displays. The unit stays possessed.</summary>
    void Suspend();

    /// <summary>Continues after <see cref="Suspend"/>. The camera manager has kept the unit's camera.</summary>
    void Resume();
}

public interface IDamageablePawnBehavior
{
    void OnPawnNotBreakDown(IBaseFireSystem? fireOwner, long bulletUid) { }
    void OnPawnRicochet(IBaseFireSystem? fireOwner, long bulletUid) { }
    void OnCollisionEnter(Collision collision);
}

/// <summary>A part of a unit that works differently for players and for bots.</summary>
public interface IPawnControlledComponent
{
    /// <summary>Called just before <see cref="OnControllerChanged"/>, to clean up after the old controller.</summary>
    void OnControllerChanging();

    /// <summary>Called when the pawn has its new controller and behaviour, or lives on without any.</summary>
    void OnControllerChanged();
}
