/*
 * Assembles the commander mode's screen from twelve child components, and offers a base class for
 * parts of that screen. The screen class keeps no state of its own. The base class fetches the
 * game mode in PreActivate, and its state properties and watch helpers read that reference, so
 * they can be used only after that call. Unit cards made here send clicks back to the game mode as
 * selection and camera requests.
 */
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Screen of the commander mode. Its components show the game mode's state, and forward the player's input.</summary>
public sealed class CommanderRtsXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "commanderrtspanel_ui.udoc";
    public override int GetUIOrder() => 0;
    public override Type GetViewType() => typeof(CommanderRtsPanel_ViewBinding);
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    public override void OnActivate()
    {
        AddChild<CommanderRtsSceneInputComponent>();
        AddChild<CommanderRtsPhaseComponent>();
        AddChild<CommanderRtsTeamComponent>();
        AddChild<CommanderRtsDeploymentComponent>();
        AddChild<CommanderRtsPresetMenuComponent>();
        AddChild<CommanderRtsVehicleStripComponent>();
        AddChild<CommanderRtsUnitListComponent>();
        AddChild<CommanderRtsSelectionComponent>();
        AddChild<CommanderRtsCommandComponent>();
        AddChild<CommanderRtsMinimapComponent>();
        AddChild<CommanderRtsWorldMarkerComponent>();
        AddChild<CommanderRtsOrderLineComponent>();
    }
}

/// <summary>A part of the commander's screen.</summary>
public abstract class CommanderRtsComponent : UIChildComponent<CommanderRtsXmlCtrl, CommanderRtsPanel_ViewBinding>
{
    /// <summary>
    /// Null until PreActivate has run, so a constructor or field initializer of a subclass must not
    /// touch it, nor IsBattle or IsActing.
    /// </summary>
    protected CommanderGameMode gameMode { get; private set; } = null!;
    protected bool IsBattle => gameMode.CurrentStage.Get() == ERtsStage.Battle;
    protected bool IsActing => gameMode.ActedPawn.Get() is not null;

    /// <summary>Highlights as many marks as the unit has veterancy ranks.</summary>
    public static void RefreshVeterancyMarks(Panel container, ERtsVeterancyRank rank)
    {
        // Visits the marks above the rank too, which clears them when a container is refreshed
        // with a lower rank. With three marks and a rank of value 2, marks 0 and 1 light up and
        // mark 2 goes dark.
        for (int i = 0; i < container.Children.Count; i++)
            container.Children[i].Classes.Set("cm-veterancy-mark--active", i < (int)rank);
    }

    public override void PreActivate()
    {
        base.PreActivate();
        gameMode = GameModeManager.Instance.GetGameMode<CommanderGameMode>()!;
    }

    protected static string LetterOf(TeamManager.Team team) => team == TeamManager.Team.blue ? "A" : "B";

    // The listeners below are removed when the screen closes.
    protected void Watch<T>(PropValue<T> value, Action changed) => Listen(value, (_, _) => changed());

    protected void WatchSelection(Action changed) => Listen(gameMode.SelectedUnits, (_, _) => changed());

    protected void WatchUnits(Action<CommanderPreviewInfo> added, Action<CommanderPreviewInfo> removed)
    {
        // Both lambdas capture the same delegate, which the removal needs in order to find what
        // was added.
        Listen(() => gameMode.UnitAdded += added, () => gameMode.UnitAdded -= added);
        Listen(() => gameMode.UnitRemoved += removed, () => gameMode.UnitRemoved -= removed);
    }

    protected void WatchRanks(Action<CommanderPreviewInfo> changed) =>
        Listen(() => gameMode.UnitVeterancyRankChanged += changed, () => gameMode.UnitVeterancyRankChanged -= changed);

    /// <summary>Adds a unit's card. A click selects the unit; a double click also moves the camera to the selection.</summary>
    protected Button AddUnitCard(Panel grid, CommanderPreviewInfo unit)
    {
        var card = (Button)RootUI.GetTemplate("tpl-commander-unit-item")!.CloneInto(grid);
        card.Tag = unit;
        card.Classes.Add(unit.OwnerTeam == TeamManager.Team.blue ? "cm-unit-card--blue" : "cm-unit-card--red");
        ToolTip.SetTip(card, card.Part<TextBlock>("unit-name").Text = unit.VehicleInfo.GetDisplayName());
        card.Part<TextBlock>("unit-team").Text = LetterOf(unit.OwnerTeam);
        RefreshCardRank(card, unit);

        int clicks = 0;
        // Click carries no press count, so it is noted here. The tunnel route runs before the
        // button handles the press itself and marks it as handled, which would hide it from an
        // ordinary bubbling handler.
        card.AddHandler(InputElement.PointerPressedEvent, (_, e) => clicks = e.ClickCount, RoutingStrategies.Tunnel);
        card.Click += (_, _) =>
        {
            // Selecting comes first because FocusSelection works on the current selection. A
            // double click passes here twice, with counts 1 and 2, and the camera request follows
            // the second.
            gameMode.SelectUnit(unit, BoxSelectionUtil.IsAdditiveHeld);
            if (clicks > 1)
                gameMode.FocusSelection();
        };
        return card;
    }

    protected static void RefreshCardRank(Button card, CommanderPreviewInfo unit) => RefreshVeterancyMarks(card.Part<Panel>("unit-veterancy"), unit.VeterancyRank);
}
