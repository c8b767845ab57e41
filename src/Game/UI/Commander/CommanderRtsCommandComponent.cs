/*
 * Forwards the commander's buttons to the game mode and mirrors its state back onto them. Handlers
 * only call the game mode and never touch the buttons themselves. RefreshState reads everything
 * anew, once at the end of OnActivate and then whenever the pending action, the camera mode or the
 * selection changes.
 */
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Buttons for selection, orders and camera modes.</summary>
public sealed class CommanderRtsCommandComponent : CommanderRtsComponent
{
    private readonly List<Button> _cameraModeButtons = [];

    public override void OnActivate()
    {
        view.BoxSelectButton.Click += (_, _) => gameMode.BeginBoxSelection();
        // The team is read at the time of the click, so a later change of side is respected.
        view.SelectAllButton.Click += (_, _) => gameMode.SelectAllUnits(gameMode.CurrentOwnerTeam.Get());
        view.ClearSelectionButton.Click += (_, _) => gameMode.ClearSelection();
        view.FocusButton.Click += (_, _) => gameMode.FocusSelection();
        view.MoveButton.Click += (_, _) => gameMode.IssueCommand(ERtsUnitCommand.Move);
        view.AttackButton.Click += (_, _) => gameMode.IssueCommand(ERtsUnitCommand.AttackMove);
        view.DefenceButton.Click += (_, _) => gameMode.IssueCommand(ERtsUnitCommand.Defend);
        view.HoldButton.Click += (_, _) => gameMode.IssueCommand(ERtsUnitCommand.Hold);
        view.CancelCommandButton.Click += (_, _) => gameMode.CancelPendingCommand();
        view.TakeControlButton.Click += (_, _) => gameMode.ActSelectedUnit();
        view.StopControlButton.Click += (_, _) => gameMode.StopActPawn();

        // These buttons are found by their style class, so one that is added to the view with this
        // class works without further code. It has to be a Button below the root.
        _cameraModeButtons.AddRange(view.Root.GetLogicalDescendants().OfType<Button>().Where(static button => button.Classes.Contains("rts-camera-mode-button")));
        _cameraModeButtons.ForEach(button => button.Click += (_, _) => gameMode.ToggleCameraMode());
        // Must come after the camera buttons are collected, or they would miss their initial mark.
        RefreshState();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Watch(gameMode.PendingWorldPositionAction, RefreshState);
        Watch(gameMode.CameraMode, RefreshState);
        WatchSelection(RefreshState);
    }

    private void RefreshState()
    {
        // Cancelling is offered only while an order or other action still waits for a position in
        // the world.
        view.CancelCommandButton.IsVisible = gameMode.PendingWorldPositionAction.Get() is not null;
        // These buttons act on selected units, so they are disabled together when nothing is
        // selected.
        foreach (Button order in (ReadOnlySpan<Button>)[view.FocusButton, view.MoveButton, view.AttackButton, view.DefenceButton, view.HoldButton, view.TakeControlButton])
            order.IsEnabled = gameMode.SelectedUnits.Count > 0;
        // The buttons all toggle the same mode, so they are marked together, and only in the
        // strategic one.
        foreach (Button button in _cameraModeButtons)
            button.Classes.Set("g-selected", gameMode.CameraMode.Get() == ERtsCameraMode.Strategic);
    }
}
