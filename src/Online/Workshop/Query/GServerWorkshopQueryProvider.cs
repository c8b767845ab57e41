/*
 * Turns each query into a command, sends it over the shared KCP link and waits for the answer.
 * RequestAsync connects, registers a waiter, sends and waits; Read then turns the answer's error
 * code into a success or a logic error. Requests and answers meet only in the channel fields, so
 * whoever receives the messages must call the Complete methods on the same instance, and
 * OnDisconnected when the connection ends.
 */
using WorkshopNetwork.Common;
using WorkshopNetwork.Lobby;

namespace Frontend.Runtime.Impl.WorkshopImpl.Query;

/// <summary>Sends queries over the workshop's KCP connection. Used if its HTTP server cannot be reached.</summary>
public sealed class GServerWorkshopQueryProvider : WorkshopQueryProvider
{
    /// <summary>
    /// Covers only the wait for the answer, since the time starts after connecting and sending.
    /// </summary>
    private const int REQUEST_TIMEOUT_MS = 10000;
    private static readonly TimeSpan RspTimeout = TimeSpan.FromMilliseconds(REQUEST_TIMEOUT_MS);

    /// <summary>
    /// One channel per answer type: if page queries A and B are waiting, the first page answer goes
    /// to A and the second to B, whatever other types arrive in between. So each answer must be
    /// passed in once, in order of arrival.
    /// </summary>
    private readonly ResponseChannel<RspQueryModPackage> _packages = new();
    private readonly ResponseChannel<RspQueryUpgrade> _upgrades = new();
    private readonly ResponseChannel<RspQueryBlockModPackage> _blocks = new();
    private readonly ResponseChannel<RspQueryModPackageFromMetas> _fromMetas = new();
    private readonly ResponseChannel<RspQuerySharedContent> _sharedContent = new();
    /// <summary>
    /// Matched by GUID, so answers for different packages may come in any order. Two requests for
    /// the same package are served oldest first.
    /// </summary>
    private readonly UrlResponseChannel _urls = new();

    public override async Task<WorkshopQueryResult<WorkshopModPackagePage>> QueryPackagesAsync(int page, string? keyword) => Read(
        await RequestAsync(_packages.AddWaiter, new CmdQueryModPackage { ClientMeta = BuildClientMeta(), Page = page, Keyword = keyword ?? "" }),
        static rsp => rsp.ErrorCode, static rsp => new WorkshopModPackagePage { Items = rsp.ModPackageInfos, MaxPage = rsp.MaxPage });

    public override async Task<WorkshopQueryResult<WorkshopDownloadInfo>> QueryDownloadUrlAsync(ModPackageFileMeta fileMeta) => Read(
        await RequestAsync(() => _urls.AddWaiter(fileMeta.Guid), new CmdQueryModPackageUrl { FileMeta = fileMeta }),
        static rsp => rsp.ErrorCode, static rsp => new WorkshopDownloadInfo(rsp.FileMeta!, rsp.Url, rsp.Hash));

    public override async Task<WorkshopQueryResult<List<ModPackageFileMeta>>> QueryUpgradesAsync(IReadOnlyList<ModPackageFileMeta> installed)
    {
        var command = new CmdQueryUpgrade();
        command.FileMetas.AddRange(installed);
        return Read(await RequestAsync(_upgrades.AddWaiter, command), static rsp => rsp.ErrorCode, static rsp => rsp.FileMetas);
    }

    public override async Task<WorkshopQueryResult<List<string>>> QueryBlockedGuidsAsync() => Read(
        await RequestAsync(_blocks.AddWaiter, new CmdQueryBlockModPackage { ClientMeta = BuildClientMeta() }), static rsp => rsp.ErrorCode, static rsp => rsp.Guids);

    public override async Task<WorkshopQueryResult<List<ModPackageQueryInfo>>> QueryFromMetasAsync(IReadOnlyList<ModPackageFileMeta> fileMetas)
    {
        var command = new CmdQueryModPackageFromMetas { ClientMeta = BuildClientMeta() };
        command.FileMetas.AddRange(fileMetas);
        return Read(await RequestAsync(_fromMetas.AddWaiter, command), static rsp => rsp.ErrorCode, static rsp => rsp.ModPackageInfos);
    }

    public override async Task<WorkshopQueryResult<List<ModPackageQueryInfo>>> QuerySharedContentAsync(IReadOnlyList<SharedContent> sharedContents)
    {
        var command = new CmdQuerySharedContent { ClientMeta = BuildClientMeta() };
        command.SharedContents.AddRange(sharedContents);
        return Read(await RequestAsync(_sharedContent.AddWaiter, command), static rsp => rsp.ErrorCode, static rsp => rsp.ModPackageInfos);
    }

    // Called with the answers from the connection.
    public void CompleteQueryModPackage(RspQueryModPackage rsp) => _packages.Complete(rsp);
    public void CompleteQueryUpgrade(RspQueryUpgrade rsp) => _upgrades.Complete(rsp);
    public void CompleteQueryBlockModPackage(RspQueryBlockModPackage rsp) => _blocks.Complete(rsp);
    public void CompleteQueryModPackageFromMetas(RspQueryModPackageFromMetas rsp) => _fromMetas.Complete(rsp);
    public void CompleteQuerySharedContent(RspQuerySharedContent rsp) => _sharedContent.Complete(rsp);
    public void CompleteQueryModPackageUrl(RspQueryModPackageUrl rsp) => _urls.Complete(rsp);

    /// <summary>Fails all waiting requests, or they would get the answers of the next connection.</summary>
    public void OnDisconnected()
    {
        // Waiting callers get a transport error now instead of at their timeout, which lets the
        // failover try the other provider. A new channel must be added here, too.
        _packages.FailAll();
        _upgrades.FailAll();
        _blocks.FailAll();
        _fromMetas.FailAll();
        _sharedContent.FailAll();
        _urls.FailAll();
    }

    /// <param name="addWaiter">Adds the waiting request. Called just before sending, since most answers are matched by their order.</param>
    private static async Task<WorkshopQueryResult<TRsp>> RequestAsync<TCmd, TRsp>(Func<Waiter<TRsp>> addWaiter, TCmd command) where TCmd : WireRecord where TRsp : class
    {
        WorkshopKcpClientManager link = WorkshopKcpClientManager.Instance;
        if (!await link.AsyncEnsureConnectServer())
            return WorkshopQueryResult<TRsp>.Transport("kcp connect failed");

        // No await may come between adding the waiter and sending. If two requests waited for the
        // connection with their waiters already queued, the second could be sent first, and each
        // would get the other's answer. After a failed connection, no waiter is left behind.
        Waiter<TRsp> waiter = addWaiter();
        link.SendMessage(command);
        return await waiter.WaitAsync(RspTimeout);
    }

    /// <summary>
    /// Ok only means that an answer arrived, so its own code is checked next. The value function
    /// runs only after a success code, and may rely on fields that only a successful answer fills.
    /// </summary>
    private static WorkshopQueryResult<T> Read<TRsp, T>(WorkshopQueryResult<TRsp> rsp, Func<TRsp, ErrorCode> code, Func<TRsp, T> value)
    {
        if (!rsp.Ok)
            return rsp.As<T>();
        return code(rsp.Value) == ErrorCode.ErrorCodeSuccess ? WorkshopQueryResult<T>.Success(value(rsp.Value)) : WorkshopQueryResult<T>.Logic(code(rsp.Value));
    }
}
