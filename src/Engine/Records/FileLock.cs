namespace Vantrel.Engine;

/// <summary>
/// Settles which of several running games may use something. It is an empty file held open; the system lets go of it when the
/// process ends in whatever way, so a lock is never left behind.
/// </summary>
public sealed class FileLock : IDisposable
{
    /// <summary>How each system says that somebody else holds the file.</summary>
    private static readonly int HeldElsewhere = OperatingSystem.IsWindows() ? unchecked((int)0x80070020) : 11;

    private readonly FileStream? _file;

    private FileLock(FileStream? file) => _file = file;

    /// <summary>Null if another game holds the lock.</summary>
    /// <param name="retry">It may be somebody who only looks at the file, or a game that is about to end.</param>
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
            // Where not even an empty file can be made, there is nothing to quarrel about.
            return e.HResult == HeldElsewhere ? null : new FileLock(null);
        }
    }

    public void Dispose() => _file?.Dispose();
}
