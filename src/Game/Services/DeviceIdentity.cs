using System.Security.Cryptography;
using System.Text;

namespace Vantrel.Core;

/// <summary>
/// A random number by which this installation knows itself. It lives in a file of its own, so that clearing caches and settings
/// leaves it alone. Screens show only <see cref="Digest"/>: other things are derived from the number.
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

    /// <summary>A few letters that differ from one machine to the next and tell nothing else.</summary>
    public static string Digest => Hash(Machine)[..DigestLetters];

    /// <summary>What a server knows this installation by. Two servers cannot find out that they mean the same one.</summary>
    public static string For(ServerEntry server) => Hash($"{Machine} at {server.lobbyHost.ToLowerInvariant()}");

    /// <summary>Whoever sets up a hall copies one disk to all its machines, and the number with it. Their names differ.</summary>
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
