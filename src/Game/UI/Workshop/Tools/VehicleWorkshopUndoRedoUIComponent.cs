/*
 * Passes undo and redo from the buttons and keys to the game mode, and shows only what is possible
 * at the moment. The commands do not update the buttons themselves: Refresh runs when the game
 * mode reports a change of its commands or when the edit type changes.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Undo and redo, by buttons and keys. Parts and meshes have separate histories.</summary>
public sealed class VehicleWorkshopUndoRedoUIComponent : VehicleWorkshopUIComponent, IUpdatable
{
    public override void OnActivate()
    {
        view.UndoButton.Click += (_, _) => gameMode.RollCommand();
        view.RedoButton.Click += (_, _) => gameMode.ReDoCommand();
        Refresh();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(gameMode.OnCommandsChanged, Refresh);
        // Parts and meshes have their own histories, so another edit type can change what may be
        // undone.
        Listen(gameMode.CurEditType, (_, _) => Refresh());
    }

    public override void BindL10n()
    {
        ToolTip.SetTip(view.UndoButton, LocalizationManager.Get("PreviousStep"));
        ToolTip.SetTip(view.RedoButton, LocalizationManager.Get("NextStep"));
    }

    public void Update(float dt)
    {
        if (!CanUseUndoShortcuts)
            return;

        switch (WorkshopUndoRedoHotkeys.Poll())
        {
            case EUndoRedoHotkey.Undo: gameMode.RollCommand(); break;
            case EUndoRedoHotkey.Redo: gameMode.ReDoCommand(); break;
        }
    }

    private void Refresh()
    {
        // Fetched anew each time, as a stored history could belong to the previous edit type.
        var history = gameMode.GetCommands();
        bool canUndo = history.ExecutedCommands.Count > 0, canRedo = history.RolledCommands.Count > 0;
        // Steps that aren't possible are hidden, not greyed out. With three executed and no rolled
        // commands, the bar shows Undo alone; with neither, the bar disappears.
        SetVisible(view.UndoButton, canUndo);
        SetVisible(view.RedoButton, canRedo);
        SetVisible(view.CommandBar, canUndo || canRedo);
    }
}
