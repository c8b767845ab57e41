/*
 * Lists and imports shared maps by sending requests through WorkshopUgcManager.SendAuthed, which
 * adds the player's token. An import first turns the share code into a remote path, then downloads
 * the map from there, converts it and has the account manager check it. Failures go back to the
 * caller, as null for a list and as a localized text for an import.
 */
using Frontend.Runtime.Impl.WorkshopImpl.Util;
using Network.Lobby;
using Vantrel.Core.Delegate;
using WorkshopNetwork.Common;
using WorkshopNetwork.Lobby;

namespace Frontend.Runtime.Impl.WorkshopImpl.Manager;

/// <summary>
/// The maps that players of this server share, for the map workshop. Unlike the browser of all designs, it shows no messages itself.
/// </summary>
internal sealed class ServerMapShares : IMapShareSource
{
    public Task<List<MapShareBrowseItem>?> GetNewestMapDefines() => ListAsync(EUgcQueryType.EUgcQueryTypeNewest, "");
    public Task<List<MapShareBrowseItem>?> SearchMapDefinesByName(string definedName) => ListAsync(EUgcQueryType.EUgcQueryTypeSearch, definedName);

    public async Task<ImportMapUserDefineCallback> ImportMapShareCode(string shareId, bool isCheckItems)
    {
        RspQueryUgcRemotePath? remotePath = await WorkshopUgcManager.SendAuthed<CmdQueryUgcRemotePath, RspQueryUgcRemotePath>(WebPaths.UgcRemotePath, new CmdQueryUgcRemotePath { ShareCode = shareId });
        // No reply at all is reported as a network error, whereas an error code from the server
        // serves as the key of its own text.
        if (remotePath is null)
            return Refuse("NetworkException");
        if (remotePath.ErrorCode != ErrorCode.ErrorCodeSuccess)
            return Refuse(remotePath.ErrorCode.ToString());
        // The code of a shared vehicle is valid on the server but of no use here, so it is refused
        // as if it did not exist.
        if (remotePath.UgcType != EUgcType.EUgcTypeMap)
            return Refuse(nameof(ErrorCode.ErrorCodeShareCodeNotExist));

        try
        {
            // Download returns null if the transfer fails but throws if the file is damaged, which
            // is why the two cases get different texts.
            if (await GRpcRequest.Download<RoomMapUserDefined>($"{remotePath.Url}/{remotePath.RemotePath}") is not { } map)
                return Refuse("NetworkException");

            return AccountManager.Instance.CheckMapUserDefine(isCheckItems, NetworkDelegateUtil.ImportMapUserDefinedDelegate(map));
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.Network, $"A shared map cannot be read: {e.Message}");
            return Refuse("SharedDesignDamaged");
        }
    }

    private static ImportMapUserDefineCallback Refuse(string textKey) => new(null, null, LocalizationManager.Get(textKey));

    private static async Task<List<MapShareBrowseItem>?> ListAsync(EUgcQueryType query, string name)
    {
        RspQueryUgc? reply = await WorkshopUgcManager.SendAuthed<CmdQueryUgc, RspQueryUgc>(WebPaths.UgcQuery, new CmdQueryUgc { QueryType = query, UgcType = EUgcType.EUgcTypeMap, Keyword = name });
        // Null means that the request failed. A search without matches gives an empty list
        // instead.
        return reply is { ErrorCode: ErrorCode.ErrorCodeSuccess }
            ? reply.UgcInfos.ConvertAll(static map => new MapShareBrowseItem { DefineName = map.DefinedName, ShareCode = map.ShareCode, DownloadCount = map.DownloadCount })
            : null;
    }
}
