using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>An editor's undo and redo. It owns its commands. One that throws stays in the list where it was.</summary>
public sealed class CommandContainer<TCommand, TGameMode>(TGameMode gameMode) where TCommand : BaseGameModeCommand<TGameMode>
{
    /// <summary>The last one is undone next.</summary>
    public List<TCommand> ExecutedCommands { get; } = [];

    /// <summary>The last one is redone next.</summary>
    public List<TCommand> RolledCommands { get; } = [];

    /// <summary>Makes a change. After a new one, nothing can be redone.</summary>
    public void ExecuteCommand(TCommand command, bool isReDo = false)
    {
        command.OnExecute(gameMode, isReDo);
        ExecutedCommands.Add(command);
        if (isReDo)
            return;

        RolledCommands.ForEach(static rolled => rolled.Dispose());
        RolledCommands.Clear();
    }

    /// <summary>Undoes the last change. False if there is none, or while the player drags something: that is no step yet, and relies on all before it.</summary>
    public bool RollCommand(out string commandName) => RollCommand(out commandName, out _);

    public bool RollCommand(out string commandName, [NotNullWhen(true)] out TCommand? rolledCommand)
    {
        (commandName, rolledCommand) = ("", TransformGizmoManager.IsHeld ? null : ExecutedCommands.LastOrDefault());
        if (rolledCommand is null)
            return false;

        rolledCommand.OnRollExecute(gameMode);
        ExecutedCommands.RemoveAt(ExecutedCommands.Count - 1);
        RolledCommands.Add(rolledCommand);
        commandName = rolledCommand.GetName();
        return true;
    }

    /// <summary>Makes the last undone change again. False as for undoing.</summary>
    public bool ReDoCommand(out string commandName) => ReDoCommand(out commandName, out _);

    public bool ReDoCommand(out string commandName, [NotNullWhen(true)] out TCommand? redoneCommand)
    {
        (commandName, redoneCommand) = ("", TransformGizmoManager.IsHeld ? null : RolledCommands.LastOrDefault());
        if (redoneCommand is null)
            return false;

        ExecuteCommand(redoneCommand, isReDo: true);
        RolledCommands.RemoveAt(RolledCommands.Count - 1);
        commandName = redoneCommand.GetName();
        return true;
    }

    /// <summary>The editor goes on with something else, or ends.</summary>
    public void Clear()
    {
        foreach (TCommand command in ExecutedCommands.Concat(RolledCommands))
            command.Dispose();
        ExecutedCommands.Clear();
        RolledCommands.Clear();
    }
}
