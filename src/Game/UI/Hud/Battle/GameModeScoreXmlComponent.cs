/*
 * Turns score events into the two score labels and the widths of the two progress bars. Activation
 * applies zeros, so the HUD starts with empty bars until the first score event arrives. A separate
 * event shows or hides the score bar without touching the numbers.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Score of both teams, and the progress of each towards its goal.</summary>
public sealed class GameModeScoreXmlComponent : GameModeXmlComponent
{
    public override void OnActivate() => Apply(0, 0, 0, 0);

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<GameModeUpdateGameScoreEvent>(OnScore);
        Listen<ModeToggleScoreEvent>(OnToggle);
    }

    private void OnScore(GameModeUpdateGameScoreEvent score) =>
        Apply(score.FriendTeamScore, score.EnemyTeamScore, score.TotalFriendTeamScore, score.TotalEnemyTeamScore);

    private void OnToggle(ModeToggleScoreEvent toggle) => view.ScoreBar.IsVisible = toggle.IsShownScore;

    private void Apply(int friend, int enemy, int totalFriend, int totalEnemy)
    {
        view.FriendScoreLabel.Text = StringManager.Instance.GetString(friend);
        view.EnemyScoreLabel.Text = StringManager.Instance.GetString(enemy);
        SetShare(view.FriendFill, friend, totalFriend);
        SetShare(view.EnemyFill, enemy, totalEnemy);
    }

    /// <summary>
    /// A goal below 1 gives an empty bar and avoids dividing by zero. The cast keeps the fraction:
    /// 30 of 120 gives 0.25, where integer division would give 0.
    /// </summary>
    private static void SetShare(Control fill, int score, int total) => FractionPanel.SetW(fill, total >= 1 ? (double)score / total : 0);
}
