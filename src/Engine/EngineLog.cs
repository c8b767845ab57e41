namespace Vantrel.Engine;

public enum EngineLogLevel { Info, Warning, Error }

public readonly record struct EngineLogEntry(EngineLogLevel Level, string Message, Exception? Exception, DateTime Utc)
{
    public override string ToString() => Exception is null ? $"{Level}: {Message}" : $"{Level}: {Message}\n{Exception}";
}

/// <summary>The engine's log, for any thread. Subscribe to <see cref="Written"/> to store or show its entries.</summary>
public static class EngineLog
{
    private static readonly Lock Gate = new();

    /// <summary>Raised on the thread that writes the entry, on one thread at a time.</summary>
    public static event Action<EngineLogEntry>? Written;

    public static void Info(string message) => Write(EngineLogLevel.Info, message, null);
    public static void Warning(string message) => Write(EngineLogLevel.Warning, message, null);
    public static void Error(string message, Exception? exception = null) => Write(EngineLogLevel.Error, message, exception);

    private static void Write(EngineLogLevel level, string message, Exception? exception)
    {
        lock (Gate)
            Written?.Invoke(new EngineLogEntry(level, message, exception, DateTime.UtcNow));
    }
}
