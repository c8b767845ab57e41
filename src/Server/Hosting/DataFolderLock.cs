using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// Locks the data folder for one server. A second server would delete the unfinished uploads of the first and, if its version is newer, change
/// the database that the first still uses.
/// </summary>
internal sealed class DataFolderLock(IOptions<ServerSettings> settings, TimeProvider time) : IDisposable
{
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(100);

    private FileStream? _file;

    /// <summary>Waits for the lock, as commands and ending servers only hold it for a moment.</summary>
    public async Task TakeAsync()
    {
        string data = settings.Value.Data;
        for (long start = time.GetTimestamp(); ; await Task.Delay(Pause, time))
        {
            try
            {
                // The system releases the lock even after a crash.
                _file = new FileStream(Path.Combine(data, "running"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
                return;
            }
            catch (IOException e)
            {
                if (time.GetElapsedTime(start).TotalSeconds >= settings.Value.DataPatience)
                    throw new InvalidOperationException(
                        $"Another server runs on {data}. Stop it, or choose another folder with --Data. It takes commands only from the user who runs it.", e);
            }
        }
    }

    public void Dispose() => _file?.Dispose();
}
