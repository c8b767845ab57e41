using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// While a server runs, no other can use the same data: a newer one would change the database under it, and any would take for unfinished
/// what is still on its way.
/// </summary>
internal sealed class DataFolderLock(IOptions<ServerSettings> settings, TimeProvider time) : IDisposable
{
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(100);

    private FileStream? _file;

    /// <summary>Commands, and servers that are ending, have the folder for a moment.</summary>
    public async Task TakeAsync()
    {
        string data = settings.Value.Data;
        for (long start = time.GetTimestamp(); ; await Task.Delay(Pause, time))
        {
            try
            {
                // The system lets go of it however the server ends.
                _file = new FileStream(Path.Combine(data, "running"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
                return;
            }
            catch (IOException e)
            {
                if (time.GetElapsedTime(start).TotalSeconds >= settings.Value.DataPatience)
                    throw new InvalidOperationException($"Another server runs on {data}. Stop it, or choose another folder with --Data. It takes commands only from the user who runs it.", e);
            }
        }
    }

    public void Dispose() => _file?.Dispose();
}
