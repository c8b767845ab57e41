using System.Net;
using System.Net.NetworkInformation;

namespace Vantrel.Core;

/// <summary>
/// The servers that this game knows: named on the command line, else by the console command "Network", else in <c>servers.json</c> of the
/// user folder. Without any, the game opens no connection and misses none.
/// </summary>
public static class Servers
{
    public const string CustomAddressKey = "NETWORK_CUSTOM_IP", FileName = "servers.json", Usage = "[--server ADDRESS]";

    private static List<ServerEntry> _entries = [];
    private static bool _isDeclined;

    /// <summary>The player can choose among them if there are two.</summary>
    public static IReadOnlyList<ServerEntry> All => _entries;

    /// <summary>Null without a server.</summary>
    public static ServerEntry? Current { get; private set; }

    /// <summary>This computer has a network, or needs none to get there.</summary>
    public static bool IsReachable => Current is { } server && (server.lobbyHost is "localhost" || IPAddress.TryParse(server.lobbyHost, out IPAddress? address) && IPAddress.IsLoopback(address)
        || NetworkInterface.GetIsNetworkAvailable());

    /// <summary>Whether there is a server to play on. If not, the player hears why, or is asked for the address of one.</summary>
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

    /// <summary>Sets the server from the next start on, and tells the player what has come of it.</summary>
    /// <param name="server">Its address, "local" or "sand"; "prod" to forget the one that was set.</param>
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

    /// <summary>Tells the player that a server does not answer. An address that was typed in the game can be corrected in the same dialog.</summary>
    public static void ReportNoAnswer(string server)
    {
        string notice = LocalizationManager.Format("ServerDoesNotAnswer", server), address = KeyValueStore.Shared.GetString(CustomAddressKey);
        if (address.Length == 0)
        {
            GameDialog.Tell(notice);
            return;
        }

        // The game may try again and again by itself.
        GameDialog.HideQuestion(notice);
        AskForAddress(notice, address);
    }

    public static void Configure(string[] arguments)
    {
        int option = Array.IndexOf(arguments, "--server");
        string address = option >= 0 && option + 1 < arguments.Length ? arguments[option + 1] : KeyValueStore.Shared.GetString(CustomAddressKey);
        if (address.Length == 0)
            _entries = ReadFile();
        else if (ServerEntry.TryParse(address, out ServerEntry? entry))
            _entries = [entry];
        else
            GameLog.Error(LogModule.Network, $"'{address}' is no address of a server. It looks like https://example.org:{DefaultPorts.Web}#sha256=… or example.org.");

        _isDeclined = false;
        Choose(EServerOption.SG);
    }

    /// <summary>Whoever speaks with <see cref="Current"/> has another one to speak with.</summary>
    public static event Action? CurrentChanged;

    public static ServerEntry? Of(EServerOption region) => _entries.ElementAtOrDefault((int)region) ?? _entries.FirstOrDefault();

    /// <summary>Takes the server of the player's region.</summary>
    public static void Choose(EServerOption region)
    {
        Current = Of(region);
        CurrentChanged?.Invoke();
    }

    /// <summary>The player does not want the servers that are set. They stay set for the next start.</summary>
    public static void Decline()
    {
        _entries = [];
        _isDeclined = true;
        Choose(EServerOption.SG);
    }

    /// <summary>Whether the game may speak with whoever is there.</summary>
    public static bool IsKnown(Uri address) => _entries.Any(server => server.Reaches(address));

    /// <param name="question">What the player is asked, or told of the address.</param>
    /// <param name="address">Stands in the field at first. Confirming it unchanged only closes the question.</param>
    private static void AskForAddress(string question, string address) => GameDialog.ShowInput(question, typed =>
    {
        // Japanese keyboards write blanks and figures wide. The text above the field may name the whole command "Network prod".
        typed = Diacritics.ToHalfWidth(typed ?? "").Replace("Network ", "", StringComparison.OrdinalIgnoreCase).Trim();
        if (typed.Length > 0 && typed != address)
            Override(typed);
    }, address);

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

    /// <summary>What the file holds: <c>{ "servers": [ { "web": "https://…" } ] }</c>. The second one is for the second region.</summary>
    internal sealed class ServerList
    {
        public List<ServerEntry> servers = [];
    }
}
