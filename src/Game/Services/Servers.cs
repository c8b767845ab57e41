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

    /// <summary>Whether there is a server to play on. If not, the player hears how to get one.</summary>
    public static bool AskForOne()
    {
        if (IsReachable)
            return true;

        string reason = Current is not null ? "NoNetworkYet" : _isDeclined ? "ServerDeclined" : "NoServerYet";
        GameDialog.Tell(LocalizationManager.Get(reason));
        return false;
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
            GameLog.Error(LogModule.Network, $"'{address}' is no address of a server. It looks like https://example.org:{UsualPorts.Web}#sha256=… or example.org.");

        _isDeclined = false;
        Choose(EServerOption.SG);
    }

    /// <summary>Whoever speaks with <see cref="Current"/> has another one to speak with.</summary>
    public static event Action? Chosen;

    public static ServerEntry? Of(EServerOption region) => _entries.ElementAtOrDefault((int)region) ?? _entries.FirstOrDefault();

    /// <summary>Takes the server of the player's region.</summary>
    public static void Choose(EServerOption region)
    {
        Current = Of(region);
        Chosen?.Invoke();
    }

    /// <summary>The player does not want the servers that are set. They stay set for the next start.</summary>
    public static void DoWithout()
    {
        _entries = [];
        _isDeclined = true;
        Choose(EServerOption.SG);
    }

    /// <summary>Whether the game may speak with whoever is there.</summary>
    public static bool IsKnown(Uri address) => _entries.Any(server => server.Reaches(address));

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
