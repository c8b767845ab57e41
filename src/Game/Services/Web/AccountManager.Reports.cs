using Vantrel.Core.Data;

namespace Vantrel.Core;

// Outbox of the latest battle reports for the server's statistics. It is stored on the disk, so that they arrive even if the server is away for a
// time, or the game is closed right after a battle. Each has an ID, so that the server can recognise a report that is sent again.
public sealed partial class AccountManager
{
    internal const string WaitingReportsKey = "BATTLE_REPORTS";
    private const int MaxQueuedReports = 100;

    /// <summary>Seconds to wait after a failed attempt to send a report.</summary>
    private const float ReportInterval = 60;

    private bool _isReporting;

    private static List<QueuedReport> WaitingReports
    {
        get => WebJson.Read<List<QueuedReport>>(KeyValueStore.Shared.GetString(WaitingReportsKey, "[]")) ?? [];
        set => KeyValueStore.Shared.Set(WaitingReportsKey, WebJson.Write(value));
    }

    public Task ReportBattle(ReportBattleRequest battle) => ReportAsync(WebPaths.ReportBattle, battle);

    public Task ReportMatchResult(ReportMatchResultRequest result) => ReportAsync(WebPaths.ReportMatchResult, result);

    private async Task ReportAsync<T>(string path, T report) where T : BattleReport
    {
        report.reportId = Guid.NewGuid();
        WaitingReports = [.. WaitingReports.TakeLast(MaxQueuedReports - 1), new QueuedReport { user = CachedUserId ?? "", path = path, json = WebJson.Write(report) }];
        await SendReportsAsync();
    }

    /// <summary>Sends the reports of the current account, one after the other.</summary>
    private async Task SendReportsAsync()
    {
        if (_isReporting)
            return;

        _isReporting = true;
        try
        {
            while (IsHttpLoginSucceed && WaitingReports.Count > 0)
            {
                string? me = await GetOrFetchUserId();
                QueuedReport? next = WaitingReports.Find(report => report.user == me || report.user.Length == 0);
                if (me is not null && next is null)
                    return;
                if (me is not null && Read<ServerResponse>("POST", next!.path, await SendJsonWithRefreshAsync($"{backendUrl}/{next.path}", next.json)) is { code: not WebCode.Unauthorized })
                    WaitingReports = [.. WaitingReports.Where(report => report.json != next.json)];
                else
                    await Frame.DelayReal(ReportInterval, Object.Token);
            }
        }
        finally
        {
            _isReporting = false;
        }
    }

    private sealed class QueuedReport
    {
        /// <summary>Id of the account that the report belongs to. Empty if the server had not sent it yet.</summary>
        public string user = "";
        public string path = "", json = "";
    }
}
