namespace Vantrel.Core;

/// <summary>What a bot knows of the aircraft that it flies.</summary>
public sealed class FlightBotThinkData
{
    public required TeamManager.Team team;
    public required FlightSimulation flightSimulation;

    /// <summary>Null for an aircraft on show.</summary>
    public required Identity? identity;
    public required BattleFlightPawn flightPawn;
    public required FlightInitSystem flightInitSystem;

    /// <summary>Autopilot and path follower; null unless the bot's logic plans paths.</summary>
    public FlightAutopilot? autopilot;
    public FlightPathFollowerBase? pathFollower;
}

/// <summary>
/// Controls an aircraft that the local player does not fly. The aircraft owns it; <see cref="FlightBotController"/> runs it.
/// </summary>
public abstract class FlightBotLogic
{
    public FlightBotThinkData thinkData { get; private set; } = null!;

    /// <summary>The enemy that the bot fights now, or null.</summary>
    internal virtual BaseInitSystem? CurrentTarget => null;

    /// <summary>Called when the bot takes the controls, perhaps not for the first time.</summary>
    public virtual void Initialize(FlightBotThinkData data) => thinkData = data;

    /// <summary>Called every physics step.</summary>
    public virtual void Think(FlightBotThinkData botThink) { }

    public virtual void OnQuarterTicked(float deltaTime) { }
    public virtual void OnAttacked(BaseInitSystem attacker) { }

    /// <summary>Called when the bot gives up the controls.</summary>
    public virtual void OnDestroyed() { }

    public virtual void OnCollisionEnter(Collision collision) { }
}
