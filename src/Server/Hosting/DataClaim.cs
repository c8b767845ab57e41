using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// While a server runs, no other can use the same data: a newer one would change the database under it, and any would take for unfinished
/// what is still on its way.
/// </summary>
internal sealed class DataClaim : IDisposable
{
    private readonly FileStream _file;

    public DataClaim(IOptions<ServerSettings> settings)
    {
        string data = settings.Value.Data;
        try
        {
            // The system lets go of it however the server ends.
            _file = new FileStream(Path.Combine(data, "running"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
        }
        catch (IOException e)
        {
            throw new InvalidOperationException($"Another server runs on {data}. Stop it, or choose another folder with --Data.", e);
        }
    }

    public void Dispose() => _file.Dispose();
}
