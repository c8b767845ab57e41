/*
 * Runs the small menu that opens at a row of the scoreboard. Open stores the provider and the
 * player, and the button handlers act on that pair until the next Open. Kick and ban call the
 * provider and close the menu, while a report first goes through a dialog that asks for a reason.
 */
using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Actions on another player in the team list: kick or ban as the host, or report with a reason.</summary>
internal sealed class TeamActionPrompt
{
    private readonly GameModePanel_ViewBinding _view;
    private AbstractTeamInfoProvider _provider = null!;
    private TeamInfo _player = null!;

    /// <summary>
    /// The handlers read `_provider` when clicked, not when attached, so one set of handlers serves
    /// whichever player is open. Create one prompt per activation, as each instance adds its own
    /// handlers.
    /// </summary>
    public TeamActionPrompt(GameModePanel_ViewBinding view)
    {
        _view = view;
        view.TeamKickButton.Click += (_, _) => Decide(_provider.OnKickPlayer);
        view.TeamBanButton.Click += (_, _) => Decide(_provider.OnBanPlayer);
        view.TeamReportButton.Click += (_, _) => AskForReason();
        view.TeamReportSubmitButton.Click += (_, _) => Report();
        view.TeamReportCancelButton.Click += (_, _) => view.TeamReportDialog.IsVisible = false;
        view.TeamActionCloseButton.Click += (_, _) => Close();
    }

    /// <summary>Opens at a row, if there is anything that the player may do.</summary>
    public void Open(AbstractTeamInfoProvider provider, TeamInfo player, Control row)
    {
        // A host may kick or ban another player even if that player cannot be reported; the report
        // button is then hidden. Someone who is not the host gets the menu only for a reportable
        // player.
        bool isReportable = player.IsPersonElsewhere && provider.IsReportable();
        if (player.IsLocalPlayer || !provider.IsHost() && !isReportable)
            return;

        (_provider, _player) = (provider, player);
        // The row's centre in overlay coordinates. TranslatePoint gives null if the two controls
        // share no visual tree, and the menu then opens at the top left corner.
        Point middle = row.TranslatePoint(new Rect(row.Bounds.Size).Center, _view.TeamOverlay) ?? default;
        _view.TeamActionNickLabel.Text = player.NickName;
        _view.TeamKickButton.IsVisible = _view.TeamBanButton.IsVisible = provider.IsHost();
        _view.TeamReportButton.IsVisible = isReportable;
        _view.TeamActionPrompt.Margin = new Thickness(middle.X, middle.Y, 0, 0);
        _view.TeamActionPrompt.IsVisible = true;
    }

    /// <summary>
    /// Hides the report dialog too, as its visibility keeps the scoreboard open when the key is
    /// released.
    /// </summary>
    public void Close() => _view.TeamActionPrompt.IsVisible = _view.TeamReportDialog.IsVisible = false;

    /// <summary>
    /// The result of the action is ignored: the menu closes either way.
    /// </summary>
    private void Decide(Func<TeamInfo, bool> action)
    {
        action(_player);
        Close();
    }

    private void AskForReason()
    {
        _view.TeamReportNickLabel.Text = _player.NickName;
        _view.TeamReportReasonField.Text = "";
        _view.TeamReportDialog.IsVisible = true;
    }

    private void Report()
    {
        // Matches neither null nor an empty text, so the dialog stays open and the player can
        // still type a reason.
        if (_view.TeamReportReasonField.Text is not { Length: > 0 } reason)
        {
            GameDialog.ShowToast(LocalizationManager.Get("ReportReasonMissing"));
            return;
        }

        _provider.OnReportPlayer(_player, reason);
        GameDialog.ShowToast(LocalizationManager.Format("PlayerReported", _player.NickName));
        Close();
    }
}
