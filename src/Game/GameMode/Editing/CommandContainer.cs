using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>
/// Undo and redo history of an editor. It owns its commands. If undoing or redoing a command throws, the command stays in its list.
/// </summary>
public sealed class CommandContainer<TCommand, TGameMode>(TGameMode gameMode) where TCommand : BaseGameModeCommand<TGameMode>
{
    /// <summary>Commands that can be undone. The last one is undone next.</summary>
    public List<TCommand> ExecutedCommands { get; } = [];

    /// <summary>Commands that can be redone. The last one is redone next.</summary>
    public List<TCommand> RolledCommands { get; } = [];

    /// <summary>Executes a command. After a new one, nothing can be redone.</summary>
    public void ExecuteCommand(TCommand command, bool isReDo = false)
    {
        command.OnExecute(gameMode, isReDo);
        ExecutedCommands.Add(command);
        if (isReDo)
            return;

        RolledCommands.ForEach(static rolled => rolled.Dispose());
        RolledCommands.Clear();
    }

    /// <summary>
    /// Undoes the last command. False if there is none, or during a drag: the unfinished change is no command yet
    /// and relies on all earlier commands.
    /// </summary>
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

    /// <summary>Redoes the command undone last. False if there is none, or during a drag.</summary>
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

    /// <summary>Clears the history, and disposes of its commands.</summary>
    public void Clear()
    {
        foreach (TCommand command in ExecutedCommands.Concat(RolledCommands))
            command.Dispose();
        ExecutedCommands.Clear();
        RolledCommands.Clear();
    }
}
