namespace Vantrel.Core;

/// <summary>Writes each of the first messages into a separate file, which is complete even if the game crashes right afterwards.</summary>
public sealed class StartupLog : IManager<StartupLog>
{
    public int maxLogSinceStartup = 500;

    private int _currentLog;

    /// <summary>Number of messages so far, up to the limit.</summary>
    public int currentLog => Math.Min(_currentLog, maxLogSinceStartup);
    public string logFolder { get; private set; } = "";

    public void StopLog() => EngineLog.Written -= Write;

    protected override void OnFirstFrame()
    {
        logFolder = AssetBundleManager.GetModDir().CreateSubdirectory(ResourceConsts.LOGS_DIR).FullName;
        EngineLog.Written += Write;
    }

    protected override void OnRemoved()
    {
        StopLog();
        base.OnRemoved();
    }

    /// <summary>Writes a message into its file. Called on the thread that logs.</summary>
    private void Write(EngineLogEntry entry)
    {
        int number = Interlocked.Increment(ref _currentLog);
        if (number >= maxLogSinceStartup)
            StopLog();
        if (number > maxLogSinceStartup)
            return;

        try
        {
            File.WriteAllText(Path.Combine(logFolder, $"startup-{number}.log"),
                $"[{entry.Level}]\nTime:{entry.Utc.ToLocalTime()}\nMessage:{entry.Message} \nStack Trace: {entry.Exception?.StackTrace}");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            StopLog();
            EngineLog.Warning($"The start cannot be logged to {logFolder}: {e.Message}");
        }
    }
}
