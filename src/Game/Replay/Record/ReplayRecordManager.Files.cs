using System.Text.RegularExpressions;
using GServerCrossPlatformGameImplSharedLibs.Message;

namespace Vantrel.Core.Replay;

/// <summary>Description of a replay for lists.</summary>
public readonly record struct ReplayMetadata(string Title, string MapName, uint DurationMs, long RecordUtcMs);

// The folder of the replays.
public sealed partial class ReplayRecordManager
{
    private const int MaxRetainedReplays = 20, MaxMapNameLength = 50;

    /// <summary>Suffix of unfinished recordings: they cannot be played, and must not count towards the limit of replays.</summary>
    private const string Unfinished = ".new";

    public static string ReplayFolder => Path.Combine(GamePaths.User, "replays");

    /// <summary>The files of all replays, the newest first.</summary>
    public static List<FileInfo> GetReplayFiles()
    {
        var folder = new DirectoryInfo(ReplayFolder);
        return folder.Exists ? [.. folder.GetFiles("*" + ReplayFileFormat.Extension).OrderByDescending(static file => file.LastWriteTimeUtc)] : [];
    }

    /// <summary>Title and file name of a replay on this map; the length of file names is limited.</summary>
    public static string TitleOf(MapData? map, DateTimeOffset start) => $"{MessageBounds.Clamp(map?.GetDisplayName(), MaxMapNameLength)}-{start.ToLocalTime():yyyy-MM-dd-HH-mm-ss}";

    /// <summary>Reads the description of a replay. Returns false if its header or index cannot be read.</summary>
    public static bool TryReadMetadata(FileInfo file, out ReplayMetadata metadata)
    {
        metadata = default;
        try
        {
            using var reader = new ReplayFileReader(file.OpenRead());
            metadata = new ReplayMetadata(
                reader.Header.Title.Length > 0 ? reader.Header.Title : Path.GetFileNameWithoutExtension(file.Name),
                reader.Header.MapName,
                reader.Index.Chunks is [.., var last] ? last.EndMs : 0,
                reader.Header.RecordStartUtcMs);
            return true;
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            return false;
        }
    }

    public static bool TryDeleteReplay(FileInfo file)
    {
        try
        {
            RetryingFile.Delete(file.FullName);
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.UI, $"Failed to delete replay {file.Name}: {e.Message}");
            return false;
        }
    }

    public static void DeleteAllReplays() => GetReplayFiles().ForEach(static file => TryDeleteReplay(file));

    /// <summary>A new file with this name, or with a number behind it: two battles may begin in the same second.</summary>
    /// <param name="path">The path of the finished file.</param>
    private static FileStream? TryCreateFile(string title, out string path)
    {
        string name = IOHelper.ReplaceInvalidFileNameChars(title);
        path = Path.Combine(ReplayFolder, name + ReplayFileFormat.Extension);
        try
        {
            Directory.CreateDirectory(ReplayFolder);
            ClearUnfinished();
            for (int number = 2; File.Exists(path) || File.Exists(path + Unfinished); number++)
                path = Path.Combine(ReplayFolder, $"{name} ({number}){ReplayFileFormat.Extension}");
            return new FileStream(path + Unfinished, FileMode.CreateNew, FileAccess.Write, FileShare.Read);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            TellFailure(title, e);
            return null;
        }
    }

    private static void TellFailure(string title, Exception reason)
    {
        GameLog.ErrorWithCause(LogModule.System, $"Replay recording stopped: {reason.Message}", reason);
        GameDialog.ShowToast(LocalizationManager.Format("DesignNotSaved", title, reason.Message), durationMs: 5000);
    }

    /// <summary>Removes unfinished recordings that no running game is writing.</summary>
    private static void ClearUnfinished()
    {
        foreach (string path in Directory.GetFiles(ReplayFolder, "*" + ReplayFileFormat.Extension + Unfinished))
        {
            try
            {
                new FileStream(path, FileMode.Open, FileAccess.ReadWrite, FileShare.None, bufferSize: 0, FileOptions.DeleteOnClose).Dispose();
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // Another running game may still be writing this recording.
            }
        }
    }

    private static void TryDeleteFailedRecording(string path)
    {
        try
        {
            RetryingFile.Delete(path);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.System, $"Failed to delete incomplete replay {Path.GetFileName(path)}: {e.Message}");
        }
    }

    /// <summary>Matches the end of the name that the game gives to a recording: its time, and perhaps a number.</summary>
    [GeneratedRegex(@"-\d{4}(-\d\d){5}( \(\d+\))?$")]
    private static partial Regex OwnName();

    /// <summary>
    /// Whether the game has given a replay its name. Replays that the player has renamed are never deleted
    /// automatically, and keep that name in lists.
    /// </summary>
    /// <param name="title">The title in the file, see <see cref="ReplayMetadata"/>; null if it cannot be read.</param>
    public static bool IsNamedByGame(FileInfo file, string? title)
    {
        // Older versions of the game did not replace characters that other operating systems forbid in file names.
        string name = IOHelper.ReplaceInvalidFileNameChars(Path.GetFileNameWithoutExtension(file.Name));
        return OwnName().IsMatch(name) && name.StartsWith(IOHelper.ReplaceInvalidFileNameChars(title ?? ""), StringComparison.Ordinal);
    }

    /// <summary>
    /// Deletes the oldest replays above the limit. Files dated in the future go first: the clock was
    /// wrong when they were written.
    /// </summary>
    /// <param name="newest">Kept whatever its date: the clock may be wrong now.</param>
    private static void TrimReplaysToRetentionLimit(string newest)
    {
        string name = Path.GetFileName(newest);
        List<FileInfo> files = GetReplayFiles().FindAll(static file => IsNamedByGame(file, TryReadMetadata(file, out ReplayMetadata replay) ? replay.Title : null));
        if (files.Count <= MaxRetainedReplays)
            return;

        DateTime now = DateTime.UtcNow;
        files.OrderByDescending(file => file.Name == name).ThenBy(file => file.LastWriteTimeUtc > now).Skip(MaxRetainedReplays).ToList().ForEach(static file => TryDeleteReplay(file));
        GameLog.Info(LogModule.System, $"Trimmed {files.Count - MaxRetainedReplays} old replay(s) to keep the newest {MaxRetainedReplays}");
    }
}
