namespace Vantrel.Core;

public enum LogLevel { Info = 0, Warning = 1, Error = 2 }

/// <summary>The area that wrote an entry.</summary>
public enum LogModule
{
    Unknown = 0, Resource = 1, Network = 2, Battle = 3, Lobby = 4, UI = 5,
    Audio = 6, Vehicle = 7, Physics = 8, Input = 9, Security = 10, Platform = 11,
    Localization = 12, DIY = 13, GameMode = 14, System = 15, Navigation = 16, Todo = 17
}

/// <param name="Timestamp">Seconds since the log's clock started.</param>
/// <param name="StackTrace">Only errors have one.</param>
public readonly record struct LogEntry(float Timestamp, LogLevel Level, LogModule Module, string Message, string? StackTrace);
