namespace Vantrel.Core;

public enum BattleLogType { Chat = 0, Report = 1 }

/// <summary>A line of the battle log.</summary>
/// <param name="Time">Local time.</param>
public readonly record struct BattleLogEntry(BattleLogType Type, string Message, DateTime Time);
