namespace Vantrel.Core;

public enum BattleLogType { Chat = 0, Report = 1 }

/// <summary>A line that was said or reported in the battle.</summary>
/// <param name="Time">By the player's clock.</param>
public readonly record struct BattleLogEntry(BattleLogType Type, string Message, DateTime Time);
