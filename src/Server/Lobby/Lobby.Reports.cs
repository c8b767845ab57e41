using Network.Common;
using Network.Lobby;
using Network.ServerRpc;

namespace Vantrel.Server;

// Players judge those whom others have reported.
public sealed partial class Lobby
{
    private async Task FileReportAsync(BattleNode node, CmdReportGameReplay report)
    {
        byte[] battle = Convert.FromBase64String(report.GameReplayShare);
        ReplayFileShare share = Wire.Read<ReplayFileShare>(battle);
        if (report.BeReported is not { } reported || share is not { OneRoom: { } room, FileIdentifier: { } file } || file.ContainerGuid != node.ContainerGuid)
            throw new BadDataException($"battle server {node.ContainerGuid} sent a report that lacks something");

        var entry = new ReportCase { UserKey = reported.DeviceUid, NickName = reported.NickName, Battle = battle };
        entry.Reasons.AddRange(report.Reporters.Take(MessageBounds.MAX_REPORTERS).Select(reporter => new ReportReason
        {
            ReporterKey = reporter.AccountInfo?.DeviceUid ?? "",
            Reason = _censor.CensorWord(MessageBounds.Clamp(reporter.Reason, MessageBounds.REPORT_REASON))
        }));
        entry.Pieces.AddRange((await _chunks.FindAllAsync(room.OptUserDefinedData)).Select(static bytes => new ReportPiece { Bytes = bytes }));
        await _reports.FileAsync(entry);
    }

    private async Task ListReportsAsync(LobbyPeer peer)
    {
        var list = new RspListBeReportedUser();
        int left = LinkPeer.LongestReliable - MessageOverhead;
        foreach (ReportCase report in await _reports.ListOpenAsync())
        {
            var row = new IndexBeReporter
            {
                Id = (uint)report.Id,
                NickName = report.NickName,
                AgreePlayerNumber = report.Votes.Count(static vote => vote.IsAgreed),
                DisagreePlayerNumber = report.Votes.Count(static vote => !vote.IsAgreed)
            };
            row.Reasons.AddRange(report.Reasons.Select(static reason => reason.Reason).Where(static reason => reason.Length > 0));
            left -= Wire.Write(row).Length + RowOverhead;
            if (left < 0)
                break;
            list.IndexBeReporters.Add(row);
        }

        peer.Send(list);
    }

    private async Task WatchReportAsync(LobbyPeer peer, LobbyUser user, uint id)
    {
        (ErrorCode error, ReportCase? report) = await FindJudgeableAsync(user, id);
        LobbyRoom? room = null;
        if (report is not null)
        {
            ReplayFileShare share = Wire.Read<ReplayFileShare>(report.Battle);
            OneRoom content = share.OneRoom!;
            content.BattleModeSetting = new BattleModeSetting
            {
                BattleMode = EBattleMode.EBattleModeReplay,
                BaseGameBattleSetting = new BaseGameBattleSetting(),
                OptReplayGameBattleSetting = new ReplayGameBattleSetting { ReplayFile = share.FileIdentifier, BeReportedId = id, BeReportedNickName = report.NickName }
            };
            (error, room) = await OpenRoomAsync(content, password: "", user, container: share.FileIdentifier!.ContainerGuid, pieces: report.Pieces.Select(static piece => piece.Bytes));

            // Its recording is gone or too old to be shown. Nobody can judge it any more.
            if (error == ErrorCode.ErrorCodeInvalidReplay)
                await _reports.CloseAsync(report.Id);
        }

        peer.Send(new RspWatchBeReportedUser { ErrorCode = error });
        if (room is not null)
            SendToBattle(peer, room);
    }

    private async Task JudgeReportAsync(LobbyPeer peer, LobbyUser user, CmdOperateBeReportedUser verdict)
    {
        (ErrorCode error, ReportCase? report) = await FindJudgeableAsync(user, verdict.BeReportedId);
        if (report is not null)
            error = await JudgeAsync(user, report, verdict.ReportOp);
        peer.Send(new RspOperateBeReportedUser { ErrorCode = error });
    }

    private async Task<(ErrorCode Refusal, ReportCase? Report)> FindJudgeableAsync(LobbyUser user, uint id) =>
        user.Role == UserRole.Guest ? (ErrorCode.ErrorCodeInvalidUser, null)
        : await _reports.FindOpenAsync(id) is not { } report ? (ErrorCode.ErrorCodeInvalidReplay, null)
        : report.UserKey == user.Key ? (ErrorCode.ErrorCodeInvalidUser, null)
        : (ErrorCode.ErrorCodeSuccess, report);

    private async Task<ErrorCode> JudgeAsync(LobbyUser user, ReportCase report, EReportOp verdict)
    {
        switch (verdict)
        {
            case EReportOp.EReportOpBan when user.Role == UserRole.Moderator:
                await _reports.CloseAsync(report.Id);
                await BanAsync(report.UserKey, Settings.ModeratorBanDays);
                return ErrorCode.ErrorCodeSuccess;

            case EReportOp.EReportOpAgree or EReportOp.EReportOpDisagree:
                if (await _reports.VoteAsync(report.Id, user.Key, verdict == EReportOp.EReportOpAgree) is not { } lead)
                    return ErrorCode.ErrorCodeFrequentRequest;
                if (Math.Abs(lead) >= Settings.ReviewLead)
                    await _reports.CloseAsync(report.Id);
                if (lead >= Settings.ReviewLead)
                    await BanAsync(report.UserKey, Settings.ReviewBanDays);
                return ErrorCode.ErrorCodeSuccess;

            default:
                return ErrorCode.ErrorCodeInvalidUser;
        }
    }

    /// <summary>For an account that may no longer have anything open: it is banned or gone, or has a new password.</summary>
    public void EndSession(string accountId, bool isBanned) => Expel(LobbyUser.AccountPrefix + accountId, isBanned);

    private async Task BanAsync(string userKey, double days)
    {
        DateTimeOffset until = _time.GetUtcNow().AddDays(days);
        if (LobbyUser.AccountIdOf(userKey) is { } account)
            await _accounts.BanAsync(account, until);
        else
            await _reports.BanGuestAsync(userKey, until);
        _log.LogInformation("{Player} is banned until {Until}.", userKey, until);

        Expel(userKey, isBanned: true);
    }

    private void Expel(string userKey, bool isBanned)
    {
        if (isBanned)
            Banned(userKey);
        if (_checks > 0)
            _expelled[userKey] = isBanned ? ErrorCode.ErrorCodeBanUser : ErrorCode.ErrorCodeInvalidAuthTicket;
        if (!_players.TryGetValue(userKey, out LobbyPeer? peer))
            return;

        LogOut(peer);
        if (isBanned)
            peer.Send(new RspLogIn { ErrorCode = ErrorCode.ErrorCodeBanUser });
        peer.Link.Dismiss();
    }
}
