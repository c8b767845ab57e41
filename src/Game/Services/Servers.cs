using System.Net;
using System.Net.NetworkInformation;

namespace Vantrel.Core;

/// <summary>
/// The servers of this game: from the command line, else the address that the player has entered, else from <c>servers.json</c> in the
/// user folder. Without any, the game opens no connections.
/// </summary>
public static class Servers
{
    public const string CustomAddressKey = "NETWORK_CUSTOM_IP", FileName = "servers.json", Usage = "[--server ADDRESS]";

    private static List<ServerEntry> _entries = [];
    private static bool _isDeclined;

    /// <summary>The stored address when the game started. Null if the command line named another server.</summary>
    private static string? _storedAtStart;

    /// <summary>The servers that the game may use. If there are two, the player can choose.</summary>
    public static IReadOnlyList<ServerEntry> All => _entries;

    /// <summary>The server in use, if any.</summary>
    public static ServerEntry? Current { get; private set; }

    /// <summary>Whether a server is in use, and is on this computer or this computer has a network.</summary>
    public static bool IsReachable => Current is { } server && (server.lobbyHost is "localhost" || IPAddress.TryParse(server.lobbyHost, out IPAddress? address) && IPAddress.IsLoopback(address)
        || NetworkInterface.GetIsNetworkAvailable());

    /// <summary>Whether there is a server to play on. If not, the player is told why, or asked for the address of one.</summary>
    public static bool CheckReachable()
    {
        if (IsReachable)
            return true;

        if (Current is not null || _isDeclined)
            GameDialog.Tell(LocalizationManager.Get(_isDeclined ? "ServerDeclined" : "NoNetworkYet"));
        else if (KeyValueStore.Shared.GetString(CustomAddressKey) is var address && ServerEntry.TryParse(address, out ServerEntry? next))
            AskForAddress(LocalizationManager.Format("ServerChosen", next.name), address);
        else
            AskForAddress(LocalizationManager.Get("NoServerYet"), "");
        return false;
    }

    /// <summary>Sets the server from the next start on, and tells the player the result.</summary>
    /// <param name="server">An address, "local" or "sand"; "prod" removes the stored one.</param>
    public static void Override(string server)
    {
        if (server == "prod")
        {
            KeyValueStore.Shared.Delete(CustomAddressKey);
            GameLog.Info(LogModule.System, "Set network to prod ip");
            GameDialog.Tell(LocalizationManager.Get("ServerUnchosen"));
            return;
        }

        string address = server switch { "sand" => BuildSetting.Get("SandboxLobbyHost"), "local" => "localhost", _ => server };
        if (!ServerEntry.TryParse(address, out ServerEntry? entry) || entry.fingerprint.Length is not (0 or 64))
        {
            AskForAddress(LocalizationManager.Format("ServerAddressWrong", address), address);
            return;
        }

        KeyValueStore.Shared.Set(CustomAddressKey, address);
        GameLog.Info(LogModule.System, "Set network to custom ip: " + address);
        GameDialog.Tell(LocalizationManager.Format("ServerChosen", entry.name));
    }

    /// <summary>
    /// Tells the player that a server does not answer. An address that was typed in the game can be corrected in the same dialog. If it has
    /// been changed or removed since the start, the player reads instead what applies after a restart.
    /// </summary>
    public static void ReportNoAnswer(string server)
    {
        string notice = LocalizationManager.Format("ServerDoesNotAnswer", server), address = KeyValueStore.Shared.GetString(CustomAddressKey);
        if (address.Length == 0 || _storedAtStart is null)
        {
            GameDialog.Tell(address.Length == 0 && _storedAtStart is { Length: > 0 } ? LocalizationManager.Get("ServerUnchosen") : notice);
        }
        else if (address != _storedAtStart && ServerEntry.TryParse(address, out ServerEntry? next))
        {
            GameDialog.Tell(LocalizationManager.Format("ServerChosen", next.name));
        }
        else
        {
            // An earlier attempt may have shown the same notice: replace it.
            GameDialog.HideQuestion(notice);
            AskForAddress(notice, address, isOptional: true);
        }
    }

    public static void Configure(string[] arguments)
    {
        int option = Array.IndexOf(arguments, "--server");
        _storedAtStart = option >= 0 && option + 1 < arguments.Length ? null : KeyValueStore.Shared.GetString(CustomAddressKey);
        string address = _storedAtStart ?? arguments[option + 1];
        if (address.Length == 0)
            _entries = ReadFile();
        else if (ServerEntry.TryParse(address, out ServerEntry? entry))
            _entries = [entry];
        else
            GameLog.Error(LogModule.Network, $"'{address}' is no address of a server. It looks like https://example.org:{DefaultPorts.Web}#sha256=… or example.org.");

        _isDeclined = false;
        Choose(EServerOption.SG);
    }

    /// <summary>Raised when a server is chosen, even if it is the same one. Connections to another server must be replaced.</summary>
    public static event Action? CurrentChanged;

    public static ServerEntry? Of(EServerOption region) => _entries.ElementAtOrDefault((int)region) ?? _entries.FirstOrDefault();

    /// <summary>Selects the server for a region.</summary>
    public static void Choose(EServerOption region)
    {
        Current = Of(region);
        CurrentChanged?.Invoke();
    }

    /// <summary>Ignores the configured servers until the next start, at the player's wish.</summary>
    public static void Decline()
    {
        _entries = [];
        _isDeclined = true;
        Choose(EServerOption.SG);
    }

    /// <summary>Whether the address belongs to a known server. Web requests go to no others.</summary>
    public static bool IsKnown(Uri address) => _entries.Any(server => server.Reaches(address));

    /// <param name="question">The question or notice above the field.</param>
    /// <param name="address">The field's initial text. Confirming it unchanged only closes the question.</param>
    /// <param name="isOptional">Whether the question is mainly a notice.</param>
    private static void AskForAddress(string question, string address, bool isOptional = false) => GameDialog.ShowInput(question, typed =>
    {
        // Accept full-width blanks and digits, which Japanese keyboards type, and the whole command "Network prod", which the text above the
        // field may name.
        typed = Diacritics.ToHalfWidth(typed ?? "").Replace("Network ", "", StringComparison.OrdinalIgnoreCase).Trim();
        if (typed.Length > 0 && typed != address)
            Override(typed);
    }, address, isOptional);

    private static List<ServerEntry> ReadFile()
    {
        string path = Path.Combine(GamePaths.User, FileName);
        if (!File.Exists(path))
            return [];

        try
        {
            List<ServerEntry> entries = RecordJson.Read<ServerList>(File.ReadAllText(path)).servers;
            entries.ForEach(static entry => entry.Complete());
            return entries;
        }
        catch (Exception e) when (e is BadDataException or IOException)
        {
            GameLog.Error(LogModule.Network, $"{path} cannot be read: {e.Message}");
            return [];
        }
    }

    /// <summary>Format of the file: <c>{ "servers": [ { "web": "https://…" } ] }</c>. The second server is for the second region.</summary>
    internal sealed class ServerList
    {
        public List<ServerEntry> servers = [];
    }
}
