/*
 * Lists the valid commands and runs the line in the input field. Refresh fills _commandEntries and
 * the list view, whose rows are bound by index into it. A click on a row copies its command into
 * the input, and Enter or the button runs it through GameLog. After that the callback from
 * SetOnSwitchToLog is called, if there is one.
 */
using Avalonia.Controls;
using Avalonia.Input;

namespace Vantrel.Core;

/// <summary>The tab with all console commands and an input line. After a command it shows the log, which contains the result.</summary>
public sealed class GameLogConsoleComponent : UIChildComponent<GameLogOverlayCtrl, GameLogOverlay_ViewBinding>
{
    private readonly List<CommandInfo> _commandEntries = [];
    private Action? _onSwitchToLog;

    public void SetOnSwitchToLog(Action callback) => _onSwitchToLog = callback;

    public override void OnActivate()
    {
        view.CommandListView.MakeRow = MakeCommand;
        view.CommandListView.BindRow = BindCommandItem;
        view.ExecuteButton.Click += (_, _) => ExecuteCurrentCommand();
        view.CommandInput.KeyDown += (_, e) =>
        {
            if (e.Key != Avalonia.Input.Key.Enter)
                return;

            e.Handled = true;
            ExecuteCurrentCommand();
        };
    }

    public void Refresh()
    {
        _commandEntries.Clear();
        _commandEntries.AddRange(GameLogCommand.GetCommands().Where(static command => command.IsValid()));
        view.CommandListView.ShowRows(_commandEntries.Count);
    }

    /// <summary>
    /// Does nothing for a blank line: the input is not cleared and the tab stays.
    /// </summary>
    public void ExecuteCurrentCommand()
    {
        string line = view.CommandInput.Value;
        if (string.IsNullOrWhiteSpace(line))
            return;

        // Logged before the command runs, so that the line stands above the command's own output.
        GameLog.Info(LogModule.System, $"> {line}");
        GameLog.ExecuteCommand(line);
        view.CommandInput.Value = "";
        _onSwitchToLog?.Invoke();
    }

    private Control MakeCommand()
    {
        Control row = RootUI.GetTemplate("tpl-command-item")!.Clone();
        UDocUIUtil.OnClick(row, () =>
        {
            // Fills the input without running it, so that arguments can be added at the end, where
            // the caret goes.
            view.CommandInput.Value = ((CommandInfo)row.Tag!).Command;
            view.CommandInput.CaretIndex = view.CommandInput.Value.Length;
            view.CommandInput.Focus();
        });
        return row;
    }

    private void BindCommandItem(Control row, int index)
    {
        CommandInfo command = _commandEntries[index];
        row.Tag = command;
        row.Part<TextBlock>("gl-command-item-name").Text = command.Signature;
        row.Part<TextBlock>("gl-command-item-desc").Text = command.Description;
    }
}
