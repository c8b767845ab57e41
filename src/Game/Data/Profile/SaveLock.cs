namespace Vantrel.Core;

/// <summary>
/// The right to write the player's files. Of two games that run at once the first one has it; the second plays with what it
/// has read and keeps nothing until the first has ended, since each would overwrite what the other has earned.
/// </summary>
public sealed class SaveLock : SceneService
{
    private const float NoticeMs = 8000;

    /// <summary>Saves come often, and a full disk stays full.</summary>
    private const double SecondsBetweenNotices = 300;

    private const int MaxNamesShown = 5;

    private readonly Dictionary<string, Exception> _skippedFiles = [];
    private readonly Lock _gate = new();
    private FileLock? _lock;
    private double _nextNotice;

    private static string CrashMarkerPath => Path.Combine(GamePaths.Saves, "running");
    private static string LockPath => Path.Combine(GamePaths.Saves, "saves.lock");

    /// <summary>Also asks whether the other game has ended meanwhile. On any thread.</summary>
    public bool CanWrite
    {
        get
        {
            lock (_gate)
                return UnavailableFile is null && (_lock ??= FileLock.TryTake(LockPath)) is not null;
        }
    }

    /// <summary>Another game was running at this start. It may have saved what this one had already read, also if it has ended since.</summary>
    public bool WasLockedAtStart { get; private set; }

    /// <summary>The game before this one did not come to its end. The same may wait for this one.</summary>
    public bool HasCrashed { get; private set; }

    /// <summary>
    /// A file that could not be opened at this start, or that somebody else has written since. It is as good as ever, so nothing may replace it.
    /// This game saves nothing more, and leaves that to the next one.
    /// </summary>
    public string? UnavailableFile
    {
        get;
        set
        {
            SetCrashMarker(false);
            lock (_gate)
            {
                field = value;
                _lock?.Dispose();
                _lock = null;
            }
        }
    }

    /// <summary>A file could not be read at this start, nor could its spare copy: the player begins anew, and should know why.</summary>
    public bool HasLostFiles { get; set; }

    /// <summary>There are files that <see cref="AddSkippedFile"/> was told of. What seems to be missing may be in them.</summary>
    public bool HasSkippedFiles
    {
        get
        {
            lock (_skippedFiles)
                return _skippedFiles.Count > 0;
        }
    }

    /// <summary>
    /// A file that the player can change by hand has a mistake, or somebody holds it: the game goes on without it. On any thread.
    /// He hears of it once the game is ready.
    /// </summary>
    public void AddSkippedFile(string path, Exception fault)
    {
        lock (_skippedFiles)
            _skippedFiles[path] = fault;
    }

    /// <summary>Whether <see cref="AddSkippedFile"/> was told of a file.</summary>
    public bool IsLeftOut(string path)
    {
        lock (_skippedFiles)
            return _skippedFiles.Keys.Any(known => known.Equals(path, StringComparison.OrdinalIgnoreCase));
    }

    /// <summary>Names the files that were left out, and the lines in which the mistakes are.</summary>
    public void ShowSkippedFiles()
    {
        if (!HasSkippedFiles)
            return;

        string[] files;
        lock (_skippedFiles)
            files = [.. _skippedFiles.Take(MaxNamesShown).Select(Describe)];
        GameDialog.Tell(string.Join('\n', files.Prepend(LocalizationManager.Get("FilesLeftOut"))));

        static string Describe(KeyValuePair<string, Exception> file) => file.Value is BadDataException { Line: > 0 } mistake
            ? LocalizationManager.Format("LineOfFile", file.Key, mistake.Line)
            : LocalizationManager.Label(file.Key, file.Value.Message);
    }

    /// <summary>The player has to know while there is still time to make room.</summary>
    public void ShowSaveFailure()
    {
        if (!UDocUIManager.IsValid)
            return;

        if (UnavailableFile is { } held)
        {
            GameDialog.Tell(LocalizationManager.Format("SavesHeld", held));
            return;
        }

        if (Host.RealNow < _nextNotice)
            return;

        _nextNotice = Host.RealNow + SecondsBetweenNotices;
        GameDialog.ShowToast(LocalizationManager.Get("SaveFailed"), NoticeMs);
    }

    /// <summary>Leaves a mark while the player plays, for the next game to find if this one breaks off. A second game leaves that to the first.</summary>
    public void SetCrashMarker(bool isPlaying)
    {
        if (_lock is null && UnavailableFile is null)
            return;

        try
        {
            if (isPlaying)
                File.WriteAllBytes(CrashMarkerPath, []);
            else
                RetryingFile.Delete(CrashMarkerPath);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"Whether this game breaks off stays unknown to the next one: {e.Message}");
        }
    }

    public override void Dispose() => _lock?.Dispose();

    protected override void OnStart()
    {
        _lock = FileLock.TryTake(LockPath, retry: true);
        WasLockedAtStart = !CanWrite;
        HasCrashed = !WasLockedAtStart && File.Exists(CrashMarkerPath);
        if (WasLockedAtStart)
            EngineLog.Warning($"Another running game uses {GamePaths.Saves}. This one saves nothing until that has ended.");
    }
}
