using System.Diagnostics;

namespace Vantrel.Core;

/// <summary>
/// The log of the game. Keeps the newest entries for the developer tools, notifies listeners, and mutes an error that keeps repeating.
/// Any thread.
/// </summary>
public static class GameLog
{
    public const int DefaultBufferCapacity = 300;
    public const int MaxLogLength = 10000;
    public const int ErrorMuteThreshold = 100;
    public const string TruncatedSuffix = "<truncated>";
    public const string GameLogTag = "[GameLog]";

    private static readonly string[] ModulePrefixes =
        [.. Enum.GetValues<LogModule>().Select(m => m == LogModule.Unknown ? GameLogTag + " " : $"{GameLogTag}[{m}] ")];

    private static readonly Lock Gate = new();
    private static readonly Stopwatch Clock = Stopwatch.StartNew();
    private static readonly Dictionary<int, int> ErrorCounts = [];

    /// <summary>Hashes of the exceptions that have been logged with their stack trace.</summary>
    private static readonly HashSet<int> KnownExceptions = [];

    private static LogEntry[] _buffer = new LogEntry[DefaultBufferCapacity];
    private static int _head;
    private static int _count;
    private static long _written;
    private static bool _isInitialized;

    /// <summary>Raised with each entry, on the thread that wrote it. Listeners must not access the UI there.</summary>
    public static event Action<LogEntry>? OnLogReceived;

    /// <summary>Like <see cref="OnLogReceived"/>, but for listeners that observe a whole run: <see cref="Init"/> does not remove them.</summary>
    internal static event Action<LogEntry>? Recorded;

    /// <summary>Whether entries of level Info are recorded.</summary>
    public static bool Enabled { get; set; } = true;

    public static int Count => _count;

    /// <summary>Number of entries ever written. It also increases when the log is cleared, so that every change can be noticed.</summary>
    public static long Written => Interlocked.Read(ref _written);

    public static void Info(string message) => Info(LogModule.Unknown, message);

    public static void Info(LogModule module, string message)
    {
        if (!Enabled)
            return;

        Write(LogLevel.Info, module, message, null);
        EngineLog.Info(FormatMessage(module, message));
    }

    public static void Error(string message) => Error(LogModule.Unknown, message);

    public static void Error(LogModule module, string message) => WriteError(module, message, null);

    /// <summary>Like <see cref="ErrorWithCause"/>, but appends the exception's message and stack trace.</summary>
    /// <param name="what">The failed action, as in "Failed to load the map due to".</param>
    public static void Error(LogModule module, string what, Exception e) => ErrorWithCause(module, $"{what} {e.Message} at {e.StackTrace}", e);

    /// <summary>
    /// Logs the message as it is, without appending the exception's text. When an exception is logged for the first time, the entry's stack
    /// trace begins with it and its inner exceptions.
    /// </summary>
    public static void ErrorWithCause(LogModule module, string message, Exception e) => WriteError(module, message, e);

    /// <summary>Resets the log, and subscribes to the engine's own log.</summary>
    public static void Init()
    {
        lock (Gate)
        {
            _buffer = new LogEntry[DefaultBufferCapacity];
            _head = 0;
            _count = 0;
            ErrorCounts.Clear();
            KnownExceptions.Clear();
            OnLogReceived = null;
            _isInitialized = true;
        }

        EngineLog.Written -= OnEngineLogMessage;
        EngineLog.Written += OnEngineLogMessage;
    }

    /// <summary>Enables Info entries in debug builds, or if the player has put a file "log.debug" into the user folder.</summary>
    public static void InitRuntimeLogState()
    {
        bool on = true;
#if DEBUG
        Info(LogModule.System, "Enable debug log because of debug build");
#else
        on = File.Exists(Path.Combine(GamePaths.User, "log.debug"));
        if (on)
            Info(LogModule.System, "Enable debug log because of local file");
#endif
        Info(LogModule.System, $"Set Log Enabled: {on}");
        Enabled = on;
    }

    /// <summary>Copies as many entries as fit, the oldest first, and returns their number.</summary>
    public static int GetEntries(LogEntry[] dest, int offset) => GetEntries(dest, null, null, offset);

    /// <summary>
    /// Copies as many matching entries as fit, the oldest first, and returns their number. A filter that is null matches every entry.
    /// </summary>
    public static int GetEntries(LogEntry[] dest, LogModule? moduleFilter, LogLevel? levelFilter, int offset)
    {
        lock (Gate)
        {
            int copied = 0;
            for (int i = 0; i < _count && offset + copied < dest.Length; i++)
            {
                LogEntry entry = _buffer[(_head + _buffer.Length - _count + i) % _buffer.Length];
                if ((moduleFilter ?? entry.Module) == entry.Module && (levelFilter ?? entry.Level) == entry.Level)
                    dest[offset + copied++] = entry;
            }

            return copied;
        }
    }

    /// <summary>Deletes all entries, and unmutes repeated errors.</summary>
    public static void Clear()
    {
        lock (Gate)
        {
            _head = 0;
            _count = 0;
            _written++;
            ErrorCounts.Clear();
            KnownExceptions.Clear();
        }
    }

    /// <inheritdoc cref="GameLogCommand.AddCommand(string, string, System.Delegate, string[])"/>
    public static void AddCommand(string command, string description, System.Delegate handler, params string[] parameterNames) =>
        GameLogCommand.AddCommand(command, description, handler, parameterNames);

    /// <inheritdoc cref="GameLogCommand.AddCommand(CommandScope, string, string, System.Delegate, string[])"/>
    public static void AddCommand(CommandScope reach, string command, string description, System.Delegate handler, params string[] parameterNames) =>
        GameLogCommand.AddCommand(reach, command, description, handler, parameterNames);

    public static CommandResult ExecuteCommand(string command) => GameLogCommand.ExecuteCommand(command);

    /// <summary>Adds the module's tag to a message for the engine's log. The tag keeps the message from being forwarded back to this log.</summary>
    public static string FormatMessage(LogModule module, string message) => ModulePrefixes[(int)module] + message;

    private static void WriteError(LogModule module, string message, Exception? cause)
    {
        if (IsErrorMuted(message))
            return;

        string stackTrace = Environment.StackTrace;
        if (cause is not null && !IsNew(cause))
            cause = null;
        Write(LogLevel.Error, module, message, cause is null ? stackTrace : $"{cause}\n{stackTrace}");
        EngineLog.Error($"{FormatMessage(module, message)}\n{stackTrace}", cause);
    }

    private static bool IsNew(Exception e)
    {
        int key = e.ToString().GetHashCode();
        lock (Gate)
            return KnownExceptions.Add(key);
    }

    private static void Write(LogLevel level, LogModule module, string message, string? stackTrace)
    {
        if (!_isInitialized)
            Init();

        if (message.Length > MaxLogLength)
            message = string.Concat(message.AsSpan(0, MaxLogLength - TruncatedSuffix.Length), TruncatedSuffix);

        var entry = new LogEntry((float)Clock.Elapsed.TotalSeconds, level, module, message, stackTrace);
        lock (Gate)
        {
            _buffer[_head] = entry;
            _head = (_head + 1) % _buffer.Length;
            _count = Math.Min(_count + 1, _buffer.Length);
            _written++;
        }

        OnLogReceived?.Invoke(entry);
        Recorded?.Invoke(entry);
    }

    private static bool IsErrorMuted(string message)
    {
        int times;
        int key = message.GetHashCode();
        lock (Gate)
            ErrorCounts[key] = times = ErrorCounts.GetValueOrDefault(key) + 1;

        if (times == ErrorMuteThreshold)
            Write(LogLevel.Warning, LogModule.System, $"Error muted after {ErrorMuteThreshold} repeats: {message}", null);
        return times > ErrorMuteThreshold;
    }

    private static void OnEngineLogMessage(EngineLogEntry entry)
    {
        if (entry.Level == EngineLogLevel.Warning || entry.Message.Contains(GameLogTag, StringComparison.Ordinal))
            return;

        if (entry.Level == EngineLogLevel.Info && Enabled)
            Write(LogLevel.Info, LogModule.Unknown, entry.Message, null);
        else if (entry.Level == EngineLogLevel.Error && !IsErrorMuted(entry.Message))
            Write(LogLevel.Error, LogModule.Unknown, entry.Message, entry.Exception?.ToString() ?? Environment.StackTrace);
    }
}
