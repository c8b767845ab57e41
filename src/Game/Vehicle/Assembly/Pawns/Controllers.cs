namespace Vantrel.Core.Interface;

/// <summary>Decides who drives a unit: the local player, or a bot.</summary>
public interface IController
{
    IPawn? Pawn { get; }
    bool IsPlayerController { get; }
    void Possess(IPawn pawn);
    void UnPossess();
    TeamManager.Team GetTeam();
}

/// <summary>The local player's controller hears what happens to its unit.</summary>
public interface IPlayerController
{
    /// <summary>Somebody else drives it now.</summary>
    void HandlePawnTaken(IPawn pawn);
    void HandlePawnDied(IPawn pawn);

    /// <summary>It has left the scene alive.</summary>
    void HandlePawnRemoved(IPawn pawn);
}

public interface IBotController;

/// <summary>
/// What a controller brings along: it works on the unit as long as the controller has it. Bots are told here who shoots at them;
/// what players see and feel of a hit comes with the events of the pawn, as for everybody else.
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
/// The local player's side of a unit. The player may look at something else for a while; the unit stays theirs then, and waits
/// as they have left it.
/// </summary>
public interface IPlayerPawnBehavior
{
    /// <summary>Takes hands and eyes off the unit, and nothing else.</summary>
    void Suspend();

    /// <summary>Goes on. The unit's camera waits in its custody.</summary>
    void Resume();
}

public interface IDamageablePawnBehavior
{
    void OnPawnNotBreakDown(IBaseFireSystem? fireOwner, long bulletUid) { }
    void OnPawnRicochet(IBaseFireSystem? fireOwner, long bulletUid) { }
    void OnCollisionEnter(Collision collision);
}

/// <summary>A part of a unit that works differently for the player and for bots.</summary>
public interface IPawnControlledComponent
{
    /// <summary>The unit still has its old controller.</summary>
    void OnControllerChanging();

    /// <summary>The new controller and its behaviour can be read from the pawn.</summary>
    void OnControllerChanged();
}
