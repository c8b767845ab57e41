using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Panel of the selected units: a card for each, and the portrait of the first.</summary>
public sealed class CommanderRtsSelectionComponent : CommanderRtsComponent, IUpdatable
{
    /// <summary>In real seconds. Avalonia's time limit for the second click of a double click.</summary>
    private const float DoubleClickTime = 0.5f;

    private readonly VehicleThumbnailBinder _thumbBinder = new();
    private readonly Dictionary<CommanderPreviewInfo, Button> _cards = [];
    private CommanderPreviewInfo? _portraitUnit;

    /// <summary>Whether the cards are outdated. They are updated at most once a frame, as a selection box adds its units one by one.</summary>
    private bool _isDirty;

    /// <summary>Time until which the cards must not move: the second click of a double click would otherwise hit another card or the field.</summary>
    private float _refreshBlockedUntil;

    public override void OnActivate() =>
        view.UnitGrid.AddHandler(InputElement.PointerPressedEvent, (_, _) => _refreshBlockedUntil = GameTime.RealNow + DoubleClickTime, RoutingStrategies.Tunnel);

    public override void AddListeners()
    {
        base.AddListeners();
        WatchSelection(() => _isDirty = true);
        WatchRanks(unit => _isDirty |= gameMode.SelectedUnits.Contains(unit));
        Watch(gameMode.CurrentStage, () => _isDirty = true);
        RefreshSelection();
    }

    public void Update(float dt)
    {
        if (_isDirty && GameTime.RealNow >= _refreshBlockedUntil)
            RefreshSelection();
    }

    public override void OnDeactivate()
    {
        _thumbBinder.DisposeAll();
        base.OnDeactivate();
    }

    private void RefreshSelection()
    {
        _isDirty = false;
        List<CommanderPreviewInfo> selected = gameMode.SelectedUnits;

        // Reuse existing cards: rebuilding forty for each loss is noticeable, and a double click must hit the same card twice.
        foreach ((CommanderPreviewInfo unit, Button card) in _cards.Where(entry => !selected.Contains(entry.Key)).ToArray())
        {
            view.UnitGrid.Children.Remove(card);
            _cards.Remove(unit);
        }

        foreach ((int index, CommanderPreviewInfo unit) in selected.Index())
        {
            if (!_cards.TryGetValue(unit, out Button? card))
                _cards.Add(unit, card = AddUnitCard(view.UnitGrid, unit));
            if (view.UnitGrid.Children.IndexOf(card) is var at && at != index)
                view.UnitGrid.Children.Move(at, index);
            RefreshCardRank(card, unit);
        }

        view.SelectedUnitsLabel.Text = StringManager.Instance.GetString(selected.Count);
        view.SelectionPanel.IsVisible = selected.Count > 0;
        RefreshPrimaryUnit(selected.FirstOrDefault());
    }

    private void RefreshPrimaryUnit(CommanderPreviewInfo? unit)
    {
        Control panel = view.SelectedUnitInfoPanel;
        panel.IsVisible = unit is not null;
        if (unit != _portraitUnit)
            _thumbBinder.Load(MinimapUtil.Find<Icon>(panel, "rts-unit-portrait"), (_portraitUnit = unit)?.VehicleInfo, order: int.MaxValue);
        if (unit is null)
            return;

        view.SelectedUnitNameLabel.Text = unit.VehicleInfo.GetDisplayName();
        view.SelectedUnitTeamLabel.Text = LetterOf(unit.OwnerTeam);
        panel.Classes.Set("rts-unit-info--red", unit.OwnerTeam == TeamManager.Team.red);
        RefreshVeterancyMarks(MinimapUtil.Find<Panel>(panel, "rts-unit-veterancy")!, unit.VeterancyRank);
    }
}
