/*
 * Gets shared maps through the account manager's requests and unwraps the list from the reply.
 * Both list methods return null if no content came back, which callers must tell apart from an
 * empty list.
 */
namespace Vantrel.Core;

/// <summary>The maps that players of this server share.</summary>
internal sealed class ServerMapShares(AccountManager server) : IMapShareSource
{
    public async Task<List<MapShareBrowseItem>?> GetNewestMapDefines() => (await server.GetAsync<MapShareBrowseContent>(WebPaths.NewestMaps))?.userDefines;

    public async Task<List<MapShareBrowseItem>?> SearchMapDefinesByName(string definedName) =>
        (await server.PostAsync<MapShareSearchByNameRequest, MapShareSearchContent>(WebPaths.SearchMapsByName, new MapShareSearchByNameRequest { definedName = definedName }))?.resUserDefines;

    public async Task<ImportMapUserDefineCallback> ImportMapShareCode(string shareId, bool isCheckItems)
    {
        (DIYMapUserDefined? design, string? error) = await server.FetchDesignAsync<DIYMapUserDefined>(WebPaths.SearchMap, shareId);
        // Without a design, the error travels in the callback; otherwise CheckMapUserDefine
        // decides the outcome.
        return design is null ? new ImportMapUserDefineCallback(null, null, error) : server.CheckMapUserDefine(isCheckItems, design);
    }
}
