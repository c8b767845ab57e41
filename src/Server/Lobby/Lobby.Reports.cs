/*
 * Takes reports from battle servers, lets players and moderators judge them, and expels players.
 * AddReportAsync stores a case, ListReportsAsync offers it, and WatchReportAsync opens its
 * recording as a room, which makes the watcher a juror. JudgeAsync accepts votes only from jurors,
 * while a moderator's ban needs no viewing. Enough votes lead to BanAsync or CloseReportAsync. As
 * _reviews is lost on a restart, jurors must then watch again before they can vote.
 */
using Network.Common;
using Network.Lobby;
using Network.ServerRpc;

namespace Vantrel.Server;

// Review of reported players by other players and by moderators, and expulsion of players.
public sealed partial class Lobby
{
    /// <summary>
    /// Jurors of cases, and the subnets that have voted. Only in memory: nobody should find on the disk from where somebody has voted.
    /// </summary>
    private readonly Dictionary<int, Review> _reviews = [];

    /// <summary>
    /// The recording must bear the sender's own ContainerGuid, because OpenReviewAsync later asks
    /// for exactly that battle server to show it.
    /// </summary>
    private async Task AddReportAsync(BattleNode node, CmdReportGameReplay report)
    {
        // Drop the report if the disk is full: its designs would take the space that the database needs.
        if (_disk.Find(_data, 0) < 0)
            return;

        // The battle is decoded here only to check it and to find its designs. The bytes are
        // stored as they came, and OpenReviewAsync decodes them again.
        byte[] battle = Convert.FromBase64String(report.GameReplayShare);
        ReplayFileShare share = Wire.Read<ReplayFileShare>(battle);
        if (report.BeReported is not { } reported || share is not { OneRoom: { } room, FileIdentifier: { } file } || file.ContainerGuid != node.ContainerGuid)
            throw new BadDataException($"battle server {node.ContainerGuid} sent a report that lacks something");

        // DeviceUid serves as the user key here, so it must have the form used in _players, or a
        // ban would not find the session.
        var entry = new ReportCase { UserKey = reported.DeviceUid, NickName = reported.NickName, Battle = battle };
        entry.Reasons.AddRange(report.Reporters.Take(MessageBounds.MAX_REPORTERS).Select(reporter => new ReportReason
        {
            ReporterKey = reporter.AccountInfo?.DeviceUid ?? "",
            Reason = _censor.CensorWord(MessageBounds.Clamp(reporter.Reason, MessageBounds.REPORT_REASON))
        }));
        // The room may be closed by now, and its subnet is then null. The limit is turned from
        // megabytes into bytes: 100 becomes 104,857,600. The cast to long comes before the shift,
        // as an int would overflow from 2048 on.
        uint uid = BattleRecorder.RoomOf(file.FileName);
        if (!await _reports.AddAsync(entry, _chunks.FindAll(uid, FindRoomOf(node, uid)?.Subnet, room.OptUserDefinedData), (long)Settings.DesignMegabytes << 20))
            _log.LogWarning("The report on {Player} was not kept: designs from battles awaiting a verdict already take up {Most} MB.", reported.NickName, Settings.DesignMegabytes);
    }

    /// <summary>Sends cases that the player may judge. The list is empty for players who may not judge.</summary>
    private Task ListReportsAsync(LobbyPeer peer, LobbyUser user) => RunExclusiveAsync(peer, async () =>
    {
        var list = new RspListBeReportedUser();
        int left = LinkPeer.MaxReliableLength - MessageOverhead;

        // Cases on which the player's subnet has voted are left out, as JudgeAsync would refuse
        // another vote from there.
        List<OpenCase> open = !MayJudge(user) ? []
            : await _reports.ListOpenAsync(user.Key, user.Role == UserRole.Moderator,
                [.. _reviews.Where(review => review.Value.Subnets.Contains(user.Subnet)).Select(static review => review.Key)]);
        foreach (OpenCase report in open)
        {
            var row = new IndexBeReporter { Id = (uint)report.Id, NickName = report.NickName, AgreePlayerNumber = report.Agreed, DisagreePlayerNumber = report.Disagreed };
            row.Reasons.AddRange(report.Reasons.Where(static reason => reason.Length > 0));
            // With 100 bytes left, a row of 80 needs 104 with its overhead, so the list ends
            // before it. Later rows are not tried, even if they are shorter.
            left -= Wire.Write(row).Length + RowOverhead;
            if (left < 0)
                break;
            list.IndexBeReporters.Add(row);
        }

        peer.Send(list);
        return ErrorCode.ErrorCodeSuccess;
    });

    private async Task WatchReportAsync(LobbyPeer peer, LobbyUser user, uint id)
    {
        // The lambda below sets this, as RunExclusiveAsync returns only an error. It stays null if
        // the viewing is refused.
        LobbyRoom? room = null;
        ErrorCode error = await RunExclusiveAsync(peer, async () =>
        {
            (ErrorCode refusal, ReportCase? report) = await FindJudgeableAsync(user, id);
            if (report is not null)
                (refusal, room) = await OpenReviewAsync(user, report);
            return refusal;
        });
        peer.Send(new RspWatchBeReportedUser { ErrorCode = error });
        if (room is not null)
            SendToBattle(peer, room);
    }

    private async Task<(ErrorCode Error, LobbyRoom? Room)> OpenReviewAsync(LobbyUser user, ReportCase report)
    {
        ReplayFileShare share = Wire.Read<ReplayFileShare>(report.Battle);
        OneRoom content = share.OneRoom!;
        // Keep the map, vehicles and rules of the battle, but replace its mode, so that the battle
        // server plays the recording. OpenRoomAsync does not list rooms of this mode.
        content.BattleModeSetting = new BattleModeSetting
        {
            BattleMode = EBattleMode.EBattleModeReplay,
            BaseGameBattleSetting = new BaseGameBattleSetting(),
            OptReplayGameBattleSetting = new ReplayGameBattleSetting { ReplayFile = share.FileIdentifier, BeReportedId = (uint)report.Id, BeReportedNickName = report.NickName }
        };
        (ErrorCode error, LobbyRoom? room) = await OpenRoomAsync(content, password: "", user,
            container: share.FileIdentifier!.ContainerGuid, pieces: await _reports.ReadPiecesAsync(report.Id));

        // The recording is gone or too old to be shown, so nobody can judge it any more.
        if (error == ErrorCode.ErrorCodeInvalidReplay)
            await CloseReportAsync(report.Id);
        // Whoever could not get a room has not seen the battle and must not become a juror.
        if (error != ErrorCode.ErrorCodeSuccess)
            return (error, room);

        // All jurors of a case share one Review, which the first of them creates.
        if (!_reviews.TryGetValue(report.Id, out Review? review))
            _reviews.Add(report.Id, review = new Review());
        review.Jurors.Add(user.Key);
        return (error, room);
    }

    /// <summary>
    /// Looks the case up again, as it may have been closed since the player watched it.
    /// </summary>
    private async Task JudgeReportAsync(LobbyPeer peer, LobbyUser user, CmdOperateBeReportedUser verdict) => peer.Send(new RspOperateBeReportedUser
    {
        ErrorCode = await RunExclusiveAsync(peer, async () =>
        {
            (ErrorCode refusal, ReportCase? report) = await FindJudgeableAsync(user, verdict.BeReportedId);
            return report is null ? refusal : await JudgeAsync(user, report, verdict.ReportOp);
        })
    });

    /// <summary>Handles one request of each player at a time, so that nobody keeps the database from the others.</summary>
    private static async Task<ErrorCode> RunExclusiveAsync(LobbyPeer peer, Func<Task<ErrorCode>> answer)
    {
        // A second request is refused, not queued. Listing, watching and judging share this flag,
        // so a verdict is also refused while a list is being fetched.
        if (peer.IsReviewing)
            return ErrorCode.ErrorCodeFrequentRequest;

        peer.IsReviewing = true;
        try
        {
            return await answer();
        }
        finally
        {
            // Reset this even after an exception, or the peer's later requests would all be
            // refused.
            peer.IsReviewing = false;
        }
    }

    /// <summary>
    /// Guests may not judge. If ReviewAccountDays is 30, an account may judge from the moment it is
    /// exactly 30 days old.
    /// </summary>
    private bool MayJudge(LobbyUser user) =>
        user.Role == UserRole.Moderator || user.Role == UserRole.Player && user.Since.AddDays(Settings.ReviewAccountDays) <= _time.GetUtcNow();

    /// <summary>
    /// The right to judge is checked before the database is asked. Nobody may judge a case about
    /// themselves, not even a moderator.
    /// </summary>
    private async Task<(ErrorCode Refusal, ReportCase? Report)> FindJudgeableAsync(LobbyUser user, uint id) =>
        !MayJudge(user) ? (ErrorCode.ErrorCodeInvalidUser, null)
        : await _reports.FindOpenAsync(id, user.Role == UserRole.Moderator) is not { } report ? (ErrorCode.ErrorCodeInvalidReplay, null)
        : report.UserKey == user.Key ? (ErrorCode.ErrorCodeInvalidUser, null)
        : (ErrorCode.ErrorCodeSuccess, report);

    private async Task<ErrorCode> JudgeAsync(LobbyUser user, ReportCase report, EReportOp verdict)
    {
        switch (verdict)
        {
            case EReportOp.EReportOpBan when user.Role == UserRole.Moderator:
                await BanAsync(report, Settings.ModeratorBanDays);
                return ErrorCode.ErrorCodeSuccess;

            case EReportOp.EReportOpAgree or EReportOp.EReportOpDisagree:
                if (!_reviews.TryGetValue(report.Id, out Review? review) || !review.Jurors.Contains(user.Key))
                    return ErrorCode.ErrorCodeInvalidReplay;
                // Enter the subnet before the await, so that a second vote from there is refused
                // while the first is being stored.
                if (!review.Subnets.Add(user.Subnet))
                    return ErrorCode.ErrorCodeFrequentRequest;
                if (await _reports.VoteAsync(report.Id, user.Key, verdict == EReportOp.EReportOpAgree) is not { } lead)
                {
                    // The vote was not accepted, so the subnet gets its vote back.
                    review.Subnets.Remove(user.Subnet);
                    return ErrorCode.ErrorCodeFrequentRequest;
                }

                // If ReviewLead is 3, a lead of 3 bans the player and -3 closes the case. Anything
                // between leaves it open for more votes.
                if (lead >= Settings.ReviewLead)
                    await BanAsync(report, Settings.ReviewBanDays);
                else if (lead <= -Settings.ReviewLead)
                    await CloseReportAsync(report.Id);
                return ErrorCode.ErrorCodeSuccess;

            // A ban requested by a player who is not a moderator ends here too.
            default:
                return ErrorCode.ErrorCodeInvalidUser;
        }
    }

    private Task CloseReportAsync(int id)
    {
        // Forget the jurors before the await, so that votes arriving meanwhile are refused.
        _reviews.Remove(id);
        return _reports.CloseAsync(id);
    }

    /// <summary>Ends the session of an account: it is banned or deleted, or its password or role has changed.</summary>
    public void EndSession(string accountId, bool isBanned) => Expel(LobbyUser.AccountPrefix + accountId, isBanned);

    /// <summary>Bans the reported player, and closes all cases about them.</summary>
    private async Task BanAsync(ReportCase report, double days)
    {
        string userKey = report.UserKey;
        DateTimeOffset until = Bans.EndOf(_time.GetUtcNow(), days);
        _reviews.Remove(report.Id);
        await _reports.CloseAllAsync(userKey);
        // A key without an account ID belongs to a guest, whose ban is stored with the reports.
        if (LobbyUser.AccountIdOf(userKey) is { } account)
            await _accounts.BanAsync(account, until, keepLonger: true);
        else
            await _reports.BanGuestAsync(userKey, until);
        _log.LogInformation("{Player} is banned until {Until}.", userKey, until);

        // Expel only once the ban is stored. Otherwise the player could log in again in between,
        // as the login would find no ban yet.
        Expel(userKey, isBanned: true);
    }

    private void Expel(string userKey, bool isBanned)
    {
        _chat.Forget(userKey);
        if (isBanned)
            Banned(userKey);

        // Only logins whose check is under way need this entry; later ones meet the stored ban or
        // the changed account itself.
        if (_checks > 0)
            _expelled[userKey] = (isBanned ? ErrorCode.ErrorCodeBanUser : ErrorCode.ErrorCodeInvalidAuthTicket, ++_expulsions);
        // The steps above also apply to players who are offline; the rest needs a session.
        if (!_players.TryGetValue(userKey, out LobbyPeer? peer))
            return;

        LogOut(peer);
        // Without a ban, the link closes with no message.
        if (isBanned)
            peer.Send(new RspLogIn { ErrorCode = ErrorCode.ErrorCodeBanUser });
        peer.Link.CloseGracefully();
    }

    private sealed class Review
    {
        /// <summary>Players for whom the lobby has opened the recording. Only they may vote.</summary>
        public HashSet<string> Jurors { get; } = [];

        /// <summary>Subnets that have voted: each has one vote, whoever plays there.</summary>
        public HashSet<ulong> Subnets { get; } = [];
    }
}
