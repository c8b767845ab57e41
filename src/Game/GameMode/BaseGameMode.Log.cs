namespace Vantrel.Core;

// The battle log: chat and reports.
public abstract partial class BaseGameMode
{
    private const int MaxBattleLogEntries = 100;

    private readonly List<BattleLogEntry> _battleLog = [];

    /// <summary>The newest lines, oldest first.</summary>
    public IReadOnlyList<BattleLogEntry> BattleLog => _battleLog;

    private void OnChat(BattleChatReceiveEvent chat) => AddBattleLog(BattleLogType.Chat, chat.Message);

    private void OnReport(GameModeInformationEvent report) => AddBattleLog(BattleLogType.Report, report.Line);

    private void AddBattleLog(BattleLogType type, string message)
    {
        if (_battleLog.Count >= MaxBattleLogEntries)
            _battleLog.RemoveAt(0);
        _battleLog.Add(new BattleLogEntry(type, message, DateTime.UtcNow.ToLocalTime()));
    }
}
