using Frontend.Runtime.Impl.WorkshopImpl.Util;
using Network.Lobby;
using Vantrel.Core.Delegate;
using Vantrel.Core.GameMode;
using WorkshopNetwork.Common;
using WorkshopNetwork.Lobby;
using ErrorCode = WorkshopNetwork.Common.ErrorCode;

namespace Frontend.Runtime.Impl.WorkshopImpl.Manager;

/// <summary>
/// Shares designs of vehicles and maps through the server, and downloads shared ones by their share codes. Tells the player if an
/// operation fails.
/// </summary>
public sealed class WorkshopUgcManager
{
    /// <summary>Raised when the player has shared a design or voted, so that the server's list has changed.</summary>
    public event Action? Changed;

    public void UploadUserVehicle(DIYUserDefined design) =>
        UploadAsync(EUgcType.EUgcTypeVehicle, Wire.Write(NetworkDelegateUtil.ExportUserDefinedDelegate(design)), "UploadUserVehicle").Forget("Sharing a vehicle");

    public void UploadMapUserDefine(DIYMapUserDefined design) =>
        UploadAsync(EUgcType.EUgcTypeMap, Wire.Write(NetworkDelegateUtil.ExportMapUserDefinedDelegate(design)), "UploadUserMap").Forget("Sharing a map");

    /// <summary>Gets the server's list of shared designs. If that fails, tells the player and returns null.</summary>
    public async Task<List<UgcInfo>?> QueryUgc(EUgcQueryType queryType, EUgcType ugcType, string keyword)
    {
        RspQueryUgc? reply = await AskAsync<CmdQueryUgc, RspQueryUgc>(WebPaths.UgcQuery, new CmdQueryUgc { QueryType = queryType, UgcType = ugcType, Keyword = keyword }, "QueryUgc");
        CompleteLoading();
        return reply?.UgcInfos;
    }

    public void VoteUgc(string guid, EVoteType voteType)
    {
        Vote().Forget("Voting for a design");

        async Task Vote()
        {
            if (await AskAsync<CmdVote, RspVote>(WebPaths.UgcVote, new CmdVote { Guid = guid, VoteType = voteType }, "VoteUgc") is null)
                return;

            GameLog.Info(LogModule.Network, $"Complete Vote : {guid} Type: {voteType}");
            CompleteLoading();
            Changed?.Invoke();
        }
    }

    /// <summary>Downloads a design and saves it among the player's own.</summary>
    public void ImportUgc(string shareCode) => Fetch(shareCode, HandleImportUgc);

    /// <summary>Opens the design in the current workshop without saving it.</summary>
    public void PreviewUgc(string shareCode) => Fetch(shareCode, HandlePreviewUgc);

    public void CopyShareCode(string shareCode)
    {
        SceneHost.Current.Service<DisplayService>().Display.Clipboard = shareCode;
        GameDialog.Tell(LocalizationManager.Format("ShareCodeClipboard", shareCode));
    }

    private static void StartLoading(string key) => VtrEventManager.DispatchEvent(new GameMainCommonShowLoadingEvent { CommonInfo = LocalizationManager.Get(key) });

    private static void CompleteLoading() => VtrEventManager.FastDispatchEvent<GameMainCommonHideLoadingEvent>();

    private static void Report(string log, string textKey)
    {
        GameLog.Error(LogModule.Network, log);
        CompleteLoading();
        GameDialog.Tell(LocalizationManager.Get(textKey));
    }

    /// <summary>
    /// Sends a request and returns the reply. Null if it failed: then the player has been told, and the loading screen is hidden.
    /// </summary>
    private static async Task<TRsp?> AskAsync<TCmd, TRsp>(string path, TCmd command, string loadingKey)
        where TCmd : WireRecord, IUserAccountCommand where TRsp : WireRecord, IErrorCodeResponse, new()
    {
        StartLoading(loadingKey);
        TRsp? reply = await SendAuthed<TCmd, TRsp>(path, command);
        if (reply?.ErrorCode == ErrorCode.ErrorCodeSuccess)
            return reply;

        if (reply is null)
            Report("Encounter network error when handling workshop ugc", "NetworkError");
        else
            Report($"Encounter error when handling workshop ugc due to error code {reply.ErrorCode}", reply.ErrorCode.ToString());
        return null;
    }

    /// <summary>Adds the player's token to the command. If the server rejects the token, refreshes it and tries once more.</summary>
    internal static async Task<TRsp?> SendAuthed<TCmd, TRsp>(string path, TCmd command)
        where TCmd : WireRecord, IUserAccountCommand where TRsp : WireRecord, IErrorCodeResponse, new()
    {
        string url = $"{AccountManager.backendUrl}/{path}";
        command.UserAccount = GetUserAccount();
        TRsp? reply = await GRpcRequest.SendRequest<TCmd, TRsp>(url, command);
        if (reply?.ErrorCode != ErrorCode.ErrorCodeInvalidUser || !await AccountManager.Instance.RefreshAccessTokenAsync())
            return reply;

        command.UserAccount = GetUserAccount();
        return await GRpcRequest.SendRequest<TCmd, TRsp>(url, command);
    }

    /// <summary>The account for a request. The token identifies the player; the server ignores the other fields.</summary>
    private static UserAccount GetUserAccount() => new() { AccessToken = TokenStorage.AccessToken ?? "" };

    private static void HandleImportUgc(object design)
    {
        if (design is DIYUserDefined vehicle)
            SaveVehicle(vehicle).Forget("Saving a shared vehicle");
        else if (design is DIYMapUserDefined map)
            UserDIYMapDataManager.Instance.SetDIYUserDefined(map, overwriteWithoutConfirm: false, TellSuccess);

        static async Task SaveVehicle(DIYUserDefined vehicle)
        {
            if (await UserDIYDataManager.Instance.SetDIYUserDefined(vehicle, isCreateThumbnail: true, overwriteWithoutConfirm: false))
                TellSuccess();
        }

        static void TellSuccess() => GameDialog.ShowToast(LocalizationManager.Get("ImportShareCodeSucceed"));
    }

    private static void HandlePreviewUgc(object design)
    {
        BaseGameMode? mode = GameModeManager.HasActiveGameMode ? GameModeManager.Instance.GetGameMode() : null;
        if (design is DIYUserDefined vehicle && mode is VehicleDIYGameMode workshop)
        {
            UserDIYDataManager.Instance.AssignFreeName(vehicle);
            workshop.AsyncLoadNewUserDefined(vehicle).Forget("Looking at a shared vehicle");
        }
        else if (design is DIYMapUserDefined map && mode is MapDIYGameMode)
        {
            UserDIYMapDataManager.Instance.AssignFreeName(map);
            VtrEventManager.DispatchEvent(new MapWorkshopImportMapEvent { MapUserDefined = map });
        }
    }

    private static void Fetch(string shareCode, Action<object> onImported)
    {
        ImportShareCode(shareCode, onImported).Forget("Fetching a shared design");
        VtrEventManager.FastDispatchEvent<NetworkHideUgcMainUIEvent>();
    }

    private static async Task ImportShareCode(string shareCode, Action<object> onImported)
    {
        RspQueryUgcRemotePath? remotePath = await AskAsync<CmdQueryUgcRemotePath, RspQueryUgcRemotePath>(WebPaths.UgcRemotePath, new CmdQueryUgcRemotePath { ShareCode = shareCode }, "FetchingDesign");
        if (remotePath is null)
            return;

        object? design;
        List<BridgeSharedContent>? missing;
        try
        {
            (design, missing) = await DownloadAsync($"{remotePath.Url}/{remotePath.RemotePath}", remotePath.UgcType);
        }
        catch (BadDataException e)
        {
            Report($"A shared design cannot be read: {e.Message}", "SharedDesignDamaged");
            return;
        }

        if (design is null && missing is null)
        {
            Report("Encounter network error when handling workshop ugc", "NetworkError");
            return;
        }

        CompleteLoading();   // first: the workshops show their own loading screen
        if (design is not null)
            onImported(design);
        else
            AccountManager.OfferMissingPackages(missing!);
    }

    /// <summary>
    /// Downloads a design. Returns the design, or the content that it needs and that is missing on this client; neither if the download failed.
    /// </summary>
    /// <exception cref="BadDataException">The design is damaged or invalid.</exception>
    private static async Task<(object? Design, List<BridgeSharedContent>? Missing)> DownloadAsync(string url, EUgcType kind)
    {
        if (kind == EUgcType.EUgcTypeVehicle && await GRpcRequest.Download<RoomUserDefined>(url) is { } vehicle)
        {
            ImportUserDefineCallback check = AccountManager.Instance.CheckUserDefine(NetworkDelegateUtil.ImportUserDefinedDelegate(vehicle));
            if (check.UserDefined is { } design)
                UserDIYDataManager.Instance.AssignOwnGuid(design);
            return (check.UserDefined, check.MismatchContents);
        }

        if (kind == EUgcType.EUgcTypeMap && await GRpcRequest.Download<RoomMapUserDefined>(url) is { } map)
        {
            ImportMapUserDefineCallback check = AccountManager.Instance.CheckMapUserDefine(isCheckItems: true, NetworkDelegateUtil.ImportMapUserDefinedDelegate(map));
            if (check.MapUserDefined is { } design)
                UserDIYMapDataManager.Instance.AssignOwnGuid(design);
            return (check.MapUserDefined, check.MismatchContents);
        }

        return (null, null);
    }

    private async Task UploadAsync(EUgcType kind, byte[] design, string loadingKey)
    {
        // Check the size here: the server refuses a much longer request without an error code, which would look like a network error.
        if (design.Length > CmdUploadUgc.LargestFile)
        {
            Report($"A design of {design.Length} bytes is too large to share", nameof(ErrorCode.ErrorCodeOverSizeLimit));
            return;
        }

        var command = new CmdUploadUgc { BinaryFile = design, UgcType = kind, AuthorNickName = CommonDataManager.Instance.GetNickName() };
        if (await AskAsync<CmdUploadUgc, RspUploadUgc>(WebPaths.UgcUpload, command, loadingKey) is not { } reply)
            return;

        GameLog.Info(LogModule.Network, $"Share code : {reply.ShareCode}");
        CompleteLoading();
        CopyShareCode(reply.ShareCode);
        Changed?.Invoke();
    }
}
