namespace Vantrel.Engine;

/// <summary>
/// Lock between several running games: an empty file held open. The system closes it when the process ends in whatever way, so a lock is
/// never left behind.
/// </summary>
public sealed class FileLock : IDisposable
{
    /// <summary>Error code by which each system says that the file is already held.</summary>
    private static readonly int HeldElsewhere = OperatingSystem.IsWindows() ? unchecked((int)0x80070020) : 11;

    private readonly FileStream? _file;

    private FileLock(FileStream? file) => _file = file;

    /// <summary>Null if the file is already held.</summary>
    /// <param name="retry">Tries for a while: the holder may be a program that only looks at the file, or a game that is about to end.</param>
    public static FileLock? TryTake(string path, bool retry = false)
    {
        try
        {
            return new FileLock(retry
                ? RetryingFile.OpenAlone(path, FileMode.OpenOrCreate)
                : new FileStream(path, FileMode.OpenOrCreate, FileAccess.Write, FileShare.None));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Where not even an empty file can be created, there is nothing to protect.
            return e.HResult == HeldElsewhere ? null : new FileLock(null);
        }
    }

    public void Dispose() => _file?.Dispose();
}
