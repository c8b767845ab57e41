namespace Vantrel.Core;

/// <summary>Records what the player's unit does in the battle.</summary>
public interface IBattleRecorder
{
    /// <summary>
    /// Adds the unit's result to those for the reward screen, once for each unit. Called when the unit's battle is over.
    /// </summary>
    void TrySaveBattleResult();
}
