using System.Diagnostics;

namespace Vantrel.Core;

/// <summary>
/// The one log of the game. It keeps the newest entries for the developer overlay, tells listeners about each,
/// and goes quiet on an error that keeps repeating. Any thread may write.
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

    /// <summary>Hashes of the exceptions that have been written out.</summary>
    private static readonly HashSet<int> KnownExceptions = [];

    private static LogEntry[] _buffer = new LogEntry[DefaultBufferCapacity];
    private static int _head;
    private static int _count;
    private static long _written;
    private static bool _isInitialized;

    /// <summary>Gets a copy of every entry, on the thread that wrote it. Listeners must not touch the interface from there.</summary>
    public static event Action<LogEntry>? OnLogReceived;

    /// <summary>The same for those who watch a whole run: <see cref="Init"/> leaves them alone.</summary>
    internal static event Action<LogEntry>? Recorded;

    /// <summary>Whether information is recorded. Errors always are.</summary>
    public static bool Enabled { get; set; } = true;

    public static int Count => _count;

    /// <summary>So many entries have ever been written. Changes with each, and when the log is cleared.</summary>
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

    /// <summary>Like <see cref="ErrorWithCause"/>, but ends the message with what the exception says, and where it was thrown.</summary>
    /// <param name="what">What was tried, as in "Failed to load the map due to".</param>
    public static void Error(LogModule module, string what, Exception e) => ErrorWithCause(module, $"{what} {e.Message} at {e.StackTrace}", e);

    /// <summary>For a message that is complete. The first time that the exception occurs, the entry's stack trace begins with it and its inner ones.</summary>
    public static void ErrorWithCause(LogModule module, string message, Exception e) => WriteError(module, message, e);

    /// <summary>Starts afresh: no entries, no listeners, and the engine's own log comes in here.</summary>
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

    /// <summary>Decides at start whether information is recorded: in debug builds, or if the player put a file "log.debug" into the user folder.</summary>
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

    /// <summary>Copies the oldest entries that fit, oldest first, and returns how many.</summary>
    public static int GetEntries(LogEntry[] dest, int offset) => GetEntries(dest, null, null, offset);

    /// <summary>The same for one module, one level, or both.</summary>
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

    /// <summary>Forgets all entries; muted errors are heard again.</summary>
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

    /// <inheritdoc cref="GameLogCommand.ExecuteCommand"/>
    public static CommandResult ExecuteCommand(string command) => GameLogCommand.ExecuteCommand(command);

    /// <summary>The form in which the log file gets an entry. Its tag keeps it from coming back from there.</summary>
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
