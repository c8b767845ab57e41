namespace Vantrel.Core;

/// <summary>
/// The player's account with the server in use, and every request to that server's web side. Without a server nobody is ever signed in
/// and every request fails at once, silently.
/// </summary>
public sealed partial class AccountManager : IManager<AccountManager>
{
    /// <summary>Where the server has its pages; empty without any.</summary>
    public static string baseUrl => backendUrl;

    /// <summary>Where its requests go: to the same place.</summary>
    public static string backendUrl => Servers.Current?.web ?? "";

    /// <summary>False if there is nothing to ask. Whoever would send something does without it then.</summary>
    public static bool IsConfigured => backendUrl.Length > 0;

    /// <summary>Where the server has a picture or another file. Null without a server or an id.</summary>
    public static string? FileUrl(string? id) => IsConfigured && !string.IsNullOrEmpty(id) ? $"{backendUrl}/{WebPaths.At(WebPaths.Files, id)}" : null;

    /// <summary>The player has signed in with the account service since the start.</summary>
    public static bool IsHttpLoginSucceed => IsValid && Instance.IsAuthenticated.Get();

    /// <summary>Whoever speaks with the services answers here for shared maps. Null while nobody does; what shares maps stays hidden then.</summary>
    public IMapShareSource? MapShareSource { get; set; }

    public PropValue<bool> IsAuthenticated { get; } = new(false);
    public PropValue<string> SessionEmail { get; } = new("");
    public PropValue<string> SessionDisplayName { get; } = new("");

    /// <summary>Counts the logins: a change means that whatever belongs to the account has to be asked for anew.</summary>
    public PropValue<int> SessionRevision { get; } = new(0);

    /// <summary>The maps that were shared last. This and what follows needs a <see cref="MapShareSource"/>.</summary>
    public Task<List<MapShareBrowseItem>?> GetNewestMapDefines() => MapShareSource!.GetNewestMapDefines();

    public Task<List<MapShareBrowseItem>?> SearchMapDefinesByName(string definedName) => MapShareSource!.SearchMapDefinesByName(definedName);

    public Task<ImportMapUserDefineCallback> ImportMapShareCode(string shareId, bool isCheckItems) => MapShareSource!.ImportMapShareCode(shareId, isCheckItems);
}
