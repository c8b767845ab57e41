namespace Vantrel.Core;

/// <summary>The part of the player's unit that keeps count of what it does in the battle.</summary>
public interface IBattleRecorder
{
    /// <summary>The unit's battle is over: adds its result to those that the reward screen will show, once for each unit.</summary>
    void TrySaveBattleResult();
}
