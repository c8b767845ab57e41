/*
 * The buttons and the polled hotkeys both call RollCommand and ReDoCommand on the game mode, which
 * keeps the command history. Refresh derives the enabled state of the buttons from that history,
 * once on activation and then whenever the game mode reports changed commands or a loaded map.
 */
using Avalonia.Controls;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.MapWorkshop;

/// <summary>Undo and redo, by buttons and keys.</summary>
public sealed class MapWorkshopUndoRedoUIComponent : MapWorkshopUIComponent, IUpdatable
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
        Listen(gameMode.OnCommandsChanged, _ => Refresh());
        Listen(gameMode.OnMapLoaded, Refresh);
    }

    public override void BindL10n()
    {
        ToolTip.SetTip(view.UndoButton, LocalizationManager.Get("PreviousStep"));
        ToolTip.SetTip(view.RedoButton, LocalizationManager.Get("NextStep"));
    }

    public void Update(float dt)
    {
        // Hotkeys bypass the enabled state of the buttons, so either command can be called here
        // with an empty history.
        switch (WorkshopUndoRedoHotkeys.Poll())
        {
            case EUndoRedoHotkey.Undo: gameMode.RollCommand(); break;
            case EUndoRedoHotkey.Redo: gameMode.ReDoCommand(); break;
        }
    }

    private void Refresh()
    {
        var history = gameMode.GetCommands();
        view.UndoButton.IsEnabled = history.ExecutedCommands.Count > 0;
        view.RedoButton.IsEnabled = history.RolledCommands.Count > 0;
    }
}
