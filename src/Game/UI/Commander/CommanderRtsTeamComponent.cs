/*
 * A click on a tab asks the game mode for the side; the watch on CurrentOwnerTeam then calls
 * RefreshTeam, which marks the tab and swaps the side colours. The counts are polled by
 * QuarterTick instead, and leave out dead units once the battle has begun.
 */
namespace Vantrel.Core;

/// <summary>The two tabs that choose the side, each with the number of its units.</summary>
public sealed class CommanderRtsTeamComponent : CommanderRtsComponent, IQuarterTickable
{
    /// <summary>
    /// Counts now on the tabs. Null differs from any pair and so forces a write.
    /// </summary>
    private (int Blue, int Red)? _shown;

    public override void OnActivate()
    {
        view.BlueTeamButton.Click += (_, _) => gameMode.SetCommandTeam(TeamManager.Team.blue);
        view.RedTeamButton.Click += (_, _) => gameMode.SetCommandTeam(TeamManager.Team.red);
        RefreshTeam();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Watch(gameMode.CurrentOwnerTeam, RefreshTeam);
    }

    public override void BindL10n()
    {
        // The tab texts include a translated word, so they must be rewritten even when the numbers
        // are the same.
        _shown = null;
        RefreshCounts();
    }

    public void QuarterTick(float interval) => RefreshCounts();

    private void RefreshTeam()
    {
        bool isBlue = gameMode.CurrentOwnerTeam.Get() == TeamManager.Team.blue;
        view.BlueTeamButton.Classes.Set("g-selected", isBlue);
        view.RedTeamButton.Classes.Set("g-selected", !isBlue);
        (view.Root.Resources["SideA"], view.Root.Resources["SideB"]) = isBlue ? (HudColors.Friend, HudColors.Enemy) : (HudColors.Enemy, HudColors.Friend);
    }

    private void RefreshCounts()
    {
        (int Blue, int Red) counts = (gameMode.CountUnits(TeamManager.Team.blue, onlyLiving: IsBattle), gameMode.CountUnits(TeamManager.Team.red, onlyLiving: IsBattle));
        if (counts == _shown)
            return;

        _shown = counts;
        string team = LocalizationManager.Get("Team");
        view.BlueTeamButton.Content = $"{team} A  {counts.Blue}";
        view.RedTeamButton.Content = $"{team} B  {counts.Red}";
    }
}
