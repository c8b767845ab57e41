namespace Vantrel.Core;

/// <summary>
/// Keeps plain copies of sound banks, for systems on which the game's own files lie in an archive. A copy is made once, and is
/// valid for this build of the game. Thread-safe.
/// </summary>
/// <param name="userFolder">The copies lie in a folder below it.</param>
/// <param name="buildId">Identifies the build of the game that the copies are for.</param>
public sealed class BankPersistentCache(string userFolder, string buildId)
{
    private readonly string _cacheDir = Path.Combine(userFolder, "BankCache");
    private readonly Dictionary<string, Task<string?>> _inflight = [];
    private readonly Lock _gate = new();
    private Task? _initTask;

    /// <summary>Whether a name is a plain file name: one that comes from a package must not lead to another folder.</summary>
    public static bool IsFileName(string name) => name.Length > 0 && name.AsSpan().IndexOfAny("/\\:\0") < 0;

    /// <summary>The path of the copy, or null if none can be made. Throws if the folder cannot be made.</summary>
    public async Task<string?> GetOrMaterializeAsync(string guid, string sourcePath)
    {
        await EnsureInitializedAsync();
        if (!IsFileName(guid))
            return null;

        string cached = Path.Combine(_cacheDir, guid + ".bank");
        Task<string?>? copy;
        lock (_gate)
        {
            // If the task is complete, the file exists, or the copying has failed and is tried again.
            if (!_inflight.TryGetValue(guid, out copy) || copy.IsCompleted)
                copy = _inflight[guid] = File.Exists(cached) ? Task.FromResult<string?>(cached) : MaterializeAsync(sourcePath, cached);
        }

        return await copy;
    }

    /// <summary>Writes to a temporary file first, so that a bank's name never belongs to an incomplete file.</summary>
    private static async Task<string?> MaterializeAsync(string source, string cached)
    {
        string temporary = cached + ".tmp";
        if (!await IOHelper.DownloadAssetToFileAsync(source, temporary))
            return null;

        // Virus scanners may block the new file, so this must not run on the main thread.
        return await Work.Run(() =>
        {
            if (Try(() => RetryingFile.Move(temporary, cached, overwrite: true), $"promote failed: {temporary} -> {cached}"))
                return cached;

            Try(() => RetryingFile.Delete(temporary), $"tmp cleanup failed: {temporary}");
            return null;
        }, "keeping a sound bank");
    }

    private static bool Try(Action step, string failure)
    {
        try
        {
            step();
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.System, $"BankPersistentCache {failure}: {e.Message}");
            return false;
        }
    }

    /// <summary>Prepares the folder of the copies, once. After a failure, there are no copies until the game is started again.</summary>
    private Task EnsureInitializedAsync()
    {
        lock (_gate)
        {
            try
            {
                if (_initTask is null)
                    RunInit();
                return _initTask ??= Task.CompletedTask;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                GameLog.Error(LogModule.System, $"BankPersistentCache init failed: {e.Message}");
                return _initTask = Task.FromException(e);
            }
        }
    }

    private void RunInit()
    {
        string marker = Path.Combine(_cacheDir, "build.guid"), filledBy = "";
        if (File.Exists(marker) && Try(() => filledBy = File.ReadAllText(marker), $"marker read failed: {marker}") && filledBy == buildId)
            return;

        if (Directory.Exists(_cacheDir))
            Try(() => RetryingFile.DeleteFolder(_cacheDir), $"wipe failed: {_cacheDir}");
        Directory.CreateDirectory(_cacheDir);
        Try(() => File.WriteAllText(marker, buildId), $"marker write failed: {marker}");
    }
}
