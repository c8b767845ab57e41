using System.Security.Cryptography;
using System.Text;

namespace Vantrel.Core;

/// <summary>
/// Random identifier of this installation. It has its own file, so that clearing caches and settings keeps it. Screens show only
/// <see cref="Digest"/>: other secrets are derived from the identifier.
/// </summary>
public static class DeviceIdentity
{
    private const int DigestLetters = 8;

    private static (string Path, string Id) _known;

    public static string Id
    {
        get
        {
            string path = Path.Combine(GamePaths.User, "device-id");
            if (_known.Path != path)
                _known = (path, Read(path));
            return _known.Id;
        }
    }

    /// <summary>A few characters that differ between machines and reveal nothing else.</summary>
    public static string Digest => Hash(Machine)[..DigestLetters];

    /// <summary>
    /// The identifier that a server gets for this installation. Each host gets a different one, so that two hosts cannot recognise the same
    /// installation by it.
    /// </summary>
    public static string For(ServerEntry server) => Hash($"{Machine} at {server.lobbyHost.ToLowerInvariant()}");

    /// <summary>
    /// Identifies this machine. Includes its name: in a gaming hall all machines may be copies of one disk, with the same identifier.
    /// </summary>
    private static string Machine => $"{Id} on {Environment.MachineName}";

    private static string Hash(string text) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text)));

    private static string Read(string path)
    {
        Guid id = Guid.Empty;
        try
        {
            if (!SafeFile.TryRead(path, static bytes => new Guid(bytes), out id))
                SafeFile.Replace(path, (id = Guid.NewGuid()).ToByteArray(), isPrivate: true);
            SafeFile.MakePrivate(path);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            EngineLog.Warning($"The number of this device lasts only until the game ends: {e.Message}");
            if (id == Guid.Empty)
                id = Guid.NewGuid();
        }

        return id.ToString("n");
    }
}
