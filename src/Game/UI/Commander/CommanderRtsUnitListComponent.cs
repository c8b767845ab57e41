/*
 * Gives each unit two cards, one in the deployment grid and one in the battle roster, paired in
 * _cards. Units present at activation and those reported later both enter through AddCards; after
 * that, a change of team or stage or a death shows or hides cards without rebuilding them.
 * RefreshAll updates totals and visibility, while RefreshVisibility covers just the cards and the
 * roster count.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Cards of the commanded team's units: all deployed ones, and in battle those still alive.</summary>
public sealed class CommanderRtsUnitListComponent : CommanderRtsComponent, IQuarterTickable
{
    private readonly Dictionary<CommanderPreviewInfo, (Button Deployment, Button Force)> _cards = [];
    private Panel _forceGrid = null!;
    private TextBlock _forceCount = null!;

    public override void OnActivate()
    {
        _forceGrid = MinimapUtil.Find<Panel>(view.BattleHudLayer, "rts-force-roster-grid")!;
        _forceCount = MinimapUtil.Find<TextBlock>(view.BattleHudLayer, "rts-force-roster-count")!;
        gameMode.Units.ForEach(AddCards);
        // AddCards already refreshes for each unit; this call fills the labels when there are no
        // units yet.
        RefreshAll();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        WatchUnits(AddCards, RemoveCards);
        WatchSelection(RefreshSelection);
        WatchRanks(RefreshRank);
        Watch(gameMode.CurrentOwnerTeam, RefreshAll);
        Watch(gameMode.CurrentStage, RefreshAll);
    }

    public void QuarterTick(float interval)
    {
        // Deaths are found by polling: a dead unit stays in _cards, and its roster card is hidden
        // at the next tick.
        if (IsBattle)
            RefreshVisibility();
    }

    private void AddCards(CommanderPreviewInfo unit)
    {
        // Add throws for a unit that already has cards, so a unit must not be reported again
        // before its removal.
        _cards.Add(unit, (AddUnitCard(view.DeploymentUnitGrid, unit), AddUnitCard(_forceGrid, unit)));
        RefreshAll();
    }

    private void RemoveCards(CommanderPreviewInfo unit)
    {
        _cards.Remove(unit, out (Button Deployment, Button Force) cards);
        view.DeploymentUnitGrid.Children.Remove(cards.Deployment);
        _forceGrid.Children.Remove(cards.Force);
        RefreshAll();
    }

    private void RefreshAll()
    {
        int blue = gameMode.CountUnits(TeamManager.Team.blue), red = gameMode.CountUnits(TeamManager.Team.red);
        view.BlueCountLabel.Text = $"A  {blue}";
        view.RedCountLabel.Text = $"B  {red}";
        view.DeploymentUnitCountLabel.Text = $"A {blue}  /  B {red}";
        RefreshVisibility();
    }

    private void RefreshVisibility()
    {
        TeamManager.Team own = gameMode.CurrentOwnerTeam.Get();
        foreach ((CommanderPreviewInfo unit, (Button deployment, Button force)) in _cards)
        {
            // With blue commanded, a dead blue unit keeps its deployment card but loses the roster
            // one, and a red unit shows neither.
            deployment.IsVisible = unit.OwnerTeam == own;
            force.IsVisible = unit.OwnerTeam == own && unit.IsAlive;
        }

        _forceCount.Text = StringManager.Instance.GetString(gameMode.CountUnits(own, onlyLiving: true));
    }

    private void RefreshSelection()
    {
        foreach ((CommanderPreviewInfo unit, (Button deployment, Button force)) in _cards)
        {
            bool isSelected = gameMode.SelectedUnits.Contains(unit);
            deployment.Classes.Set("cm-unit-card--selected", isSelected);
            force.Classes.Set("cm-unit-card--selected", isSelected);
        }
    }

    private void RefreshRank(CommanderPreviewInfo unit)
    {
        // The unit must have cards, as the indexer throws otherwise.
        RefreshCardRank(_cards[unit].Deployment, unit);
        RefreshCardRank(_cards[unit].Force, unit);
    }
}
