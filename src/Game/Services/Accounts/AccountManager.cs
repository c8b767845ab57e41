namespace Vantrel.Core;

/// <summary>
/// The player's account on the current server, and the requests to that server's web side. Without a server there is no login, and every
/// request fails at once without a message.
/// </summary>
public sealed partial class AccountManager : IManager<AccountManager>
{
    /// <summary>Base address of the server's pages. Empty without a server.</summary>
    public static string baseUrl => backendUrl;

    /// <summary>Base address of the server's requests. The same as <see cref="baseUrl"/>.</summary>
    public static string backendUrl => Servers.Current?.web ?? "";

    /// <summary>Whether there is a server with a web side.</summary>
    public static bool IsConfigured => backendUrl.Length > 0;

    /// <summary>The address of a picture or another file on the server. Null without a server or an id.</summary>
    public static string? FileUrl(string? id) => IsConfigured && !string.IsNullOrEmpty(id) ? $"{backendUrl}/{WebPaths.At(WebPaths.Files, id)}" : null;

    /// <summary>Whether the player is signed in with the account service.</summary>
    public static bool IsHttpLoginSucceed => IsValid && Instance.IsAuthenticated.Get();

    /// <summary>Source of shared maps, set by the online layer. While it is null, the map workshop does not offer them.</summary>
    public IMapShareSource? MapShareSource { get; set; }

    public PropValue<bool> IsAuthenticated { get; } = new(false);
    public PropValue<string> SessionEmail { get; } = new("");
    public PropValue<string> SessionDisplayName { get; } = new("");

    /// <summary>Counts logins and logouts. After a change, all data of the account has to be requested anew.</summary>
    public PropValue<int> SessionRevision { get; } = new(0);

    /// <summary>The maps that were shared last. This and the following methods need a <see cref="MapShareSource"/>.</summary>
    public Task<List<MapShareBrowseItem>?> GetNewestMapDefines() => MapShareSource!.GetNewestMapDefines();

    public Task<List<MapShareBrowseItem>?> SearchMapDefinesByName(string definedName) => MapShareSource!.SearchMapDefinesByName(definedName);

    public Task<ImportMapUserDefineCallback> ImportMapShareCode(string shareId, bool isCheckItems) => MapShareSource!.ImportMapShareCode(shareId, isCheckItems);
}
