namespace Vantrel.Core;

/// <summary>
/// Lock file for the player's saves, and a crash marker. If two games run at once, one has the lock; the other can read but saves
/// nothing, since each would overwrite the other's progress.
/// </summary>
public sealed partial class SaveLock : SceneService
{
    private const float NoticeMs = 8000;

    /// <summary>Minimum time between two notices about a failed save: saves are frequent, and a full disk stays full.</summary>
    private const double SecondsBetweenNotices = 300;

    private const int MaxNamesShown = 5;

    private readonly Dictionary<string, Exception> _skippedFiles = [];
    private readonly Lock _gate = new();
    private FileLock? _lock;
    private double _nextNotice;

    private static string CrashMarkerPath => Path.Combine(GamePaths.Saves, "running");
    private static string LockPath => Path.Combine(GamePaths.Saves, "saves.lock");

    /// <summary>Whether this game may save. Also tries to take the lock, since the other game may have ended. Any thread.</summary>
    public bool CanWrite
    {
        get
        {
            lock (_gate)
                return UnavailableFile is null && (_lock ??= FileLock.TryTake(LockPath)) is not null;
        }
    }

    /// <summary>
    /// Whether another game was running when this one started. It may have saved files after this one had read them, even if it has ended
    /// since.
    /// </summary>
    public bool WasLockedAtStart { get; private set; }

    /// <summary>Whether the previous game did not end properly. This game may crash for the same reason.</summary>
    public bool HasCrashed { get; private set; }

    /// <summary>
    /// Paths of the drafts that this game has written. It opens them again without a question, even if the previous game has crashed. The
    /// files' times would not tell which these are: a clock may be set back.
    /// </summary>
    public HashSet<string> OwnDrafts { get; } = [];

    /// <summary>
    /// A file that could not be opened at the start, or whose content is unknown to this game. The content may be good, so it must not be
    /// replaced: this game saves nothing more, and the next one continues with the file.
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

    /// <summary>
    /// True if <see cref="UnavailableFile"/> can be opened, but its content is unknown to this game.
    /// </summary>
    public bool HasForeignChanges { get; set; }

    /// <summary>True if a damaged file had no readable backup at the start. The player should be told.</summary>
    public bool HasLostFiles { get; set; }

    /// <summary>True if <see cref="AddSkippedFile"/> was called. Content that seems missing may be in these files.</summary>
    public bool HasSkippedFiles
    {
        get
        {
            lock (_skippedFiles)
                return _skippedFiles.Count > 0;
        }
    }

    /// <summary>
    /// Reports a file or folder of the player that cannot be used: the game continues without it. Any thread.
    /// </summary>
    public void AddSkippedFile(string path, Exception fault)
    {
        lock (_skippedFiles)
            _skippedFiles[path] = fault;
    }

    /// <summary>Whether <see cref="AddSkippedFile"/> was called for the file.</summary>
    public bool IsLeftOut(string path)
    {
        lock (_skippedFiles)
            return _skippedFiles.Keys.Any(known => known.Equals(path, StringComparison.OrdinalIgnoreCase));
    }

    /// <summary>Shows the player the first few skipped files, and what is wrong with them.</summary>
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

    /// <summary>Tells the player that saving has failed.</summary>
    public void ShowSaveFailure()
    {
        if (!UDocUIManager.IsValid)
            return;

        if (UnavailableFile is { } held)
        {
            GameDialog.Tell(LocalizationManager.Format(HasForeignChanges ? "SavesChanged" : "SavesHeld", held));
            return;
        }

        if (Host.RealNow < _nextNotice)
            return;

        _nextNotice = Host.RealNow + SecondsBetweenNotices;
        GameDialog.ShowToast(LocalizationManager.Get("SaveFailed"), NoticeMs);
    }

    /// <summary>
    /// Sets or deletes the crash marker, which the next game finds if this one ends abnormally.
    /// </summary>
    public void SetCrashMarker(bool isPlaying)
    {
        if (_lock is null && UnavailableFile is null)
            return;

        try
        {
            if (isPlaying)
                WriteCrashMarker();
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
        if (HasCrashed)
            _suspects = ReadCrashMarker();
        if (WasLockedAtStart)
            EngineLog.Warning($"Another running game uses {GamePaths.Saves}. This one saves nothing until that has ended.");
    }
}
