/*
 * Shows battle log entries as rows, each inserted at the top of a container. Refresh empties the
 * container and replays the log of the current mode, so the last entry of the log ends up on top;
 * without a mode nothing is listed. Chat and report events add their rows in the same way.
 */
using System.Globalization;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Chat and messages of the battle, newest first.</summary>
public sealed class VehiclePickBattleLogComponent : VehiclePickXmlComponentBase
{
    public override void AddListeners()
    {
        base.AddListeners();
        Listen<BattleChatReceiveEvent>(OnChat);
        Listen<GameModeInformationEvent>(OnReport);
    }

    public void Refresh()
    {
        view.VPBattleLogContainer.Children.Clear();
        foreach (BattleLogEntry entry in GameModeManager.Instance.GetGameMode()?.BattleLog ?? [])
            AddOnTop(entry);
    }

    private void OnChat(BattleChatReceiveEvent chat) => AddOnTop(new BattleLogEntry(BattleLogType.Chat, chat.Message, Now));
    private void OnReport(GameModeInformationEvent report) => AddOnTop(new BattleLogEntry(BattleLogType.Report, report.Line, Now));

    /// <summary>
    /// Entries made from events carry the time of their arrival, as only the text is taken from the
    /// event.
    /// </summary>
    private static DateTime Now => DateTime.UtcNow.ToLocalTime();

    private void AddOnTop(BattleLogEntry entry)
    {
        Control row = ctrl.GetTemplate("tpl-log-entry")!.Clone();
        row.Part<TextBlock>("log-time").Text = entry.Time.ToString("HH:mm:ss", CultureInfo.InvariantCulture);
        TextBlock text = row.Part<TextBlock>("log-text");
        text.Text = entry.Message;
        text.Classes.Set("soft", entry.Type == BattleLogType.Report);
        view.VPBattleLogContainer.Children.Insert(0, row);
    }
}
