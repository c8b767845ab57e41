using System.Reflection;

namespace Vantrel.Core;

/// <summary>The result of a console command. The log has the details.</summary>
public enum CommandResult
{
    /// <summary>The command was executed, maybe with an error, or there was nothing to do.</summary>
    Done,

    Unknown,

    /// <summary>Refused: not allowed in an online battle.</summary>
    OnlyOffline,

    /// <summary>Refused: not allowed while a game mode runs.</summary>
    OnlyAlone
}

/// <summary>
/// The commands of the developer console: parses a line of text and calls a method with typed arguments. Logs the result. Main thread only.
/// </summary>
public static class GameLogCommand
{
    private static readonly List<CommandInfo> Commands = [];

    /// <summary>Whether a command may run in the present state of the game. By default, every command may.</summary>
    internal static Func<CommandScope, bool> Allows { private get; set; } = static _ => true;

    /// <summary>All commands, sorted by name, and then by the number of parameters.</summary>
    public static IReadOnlyList<CommandInfo> GetCommands() => Commands;

    /// <summary>Adds a command that is not available in online battles.</summary>
    /// <inheritdoc cref="AddCommand(CommandScope, string, string, System.Delegate, string[])"/>
    public static void AddCommand(string command, string description, System.Delegate handler, params string[] parameterNames) =>
        AddCommand(CommandScope.Offline, command, description, handler, parameterNames);

    /// <summary>Adds a command. One with the same name and parameters is replaced.</summary>
    /// <param name="reach">Where the command may run.</param>
    /// <param name="handler">Any method whose parameters are strings, numbers, booleans, vectors or enums.</param>
    /// <param name="parameterNames">Names shown in the console; by default those in the code.</param>
    public static void AddCommand(CommandScope reach, string command, string description, System.Delegate handler, params string[] parameterNames)
    {
        if (string.IsNullOrWhiteSpace(command))
            return;

        var added = new CommandInfo(reach, command.Trim(), description, handler, parameterNames);
        if (added.ParameterTypes.FirstOrDefault(type => !CommandArguments.CanRead(type)) is { } odd)
        {
            GameLog.Error(LogModule.System, $"Unsupported parameter type {odd.Name} in command '{added.Command}'");
            return;
        }

        Commands.RemoveAll(known => IsNamed(known, added.Command) && known.ParameterTypes.SequenceEqual(added.ParameterTypes));
        int index = Commands.FindIndex(known => Compare(known, added) > 0);
        Commands.Insert(index < 0 ? Commands.Count : index, added);
    }

    public static CommandResult ExecuteCommand(string command)
    {
        List<string> words = CommandArguments.Split(command ?? "");
        if (words.Count == 0)
            return CommandResult.Done;

        string name = words[0];
        string[] arguments = [.. words.Skip(1)];
        List<CommandInfo> known = Commands.FindAll(info => IsNamed(info, name) && info.IsValid());
        List<CommandInfo> fitting = known.FindAll(info => info.ParameterTypes.Count == arguments.Length);
        if (fitting.Count == 0)
        {
            GameLog.Error(LogModule.System, known.Count > 0
                ? $"Command '{name}' doesn't take {arguments.Length} parameter(s)."
                : $"Unknown command: '{name}'");
            return CommandResult.Unknown;
        }

        string problem = "";
        foreach (CommandInfo info in fitting)
        {
            if (TryRead(arguments, info, out object?[] values, ref problem))
                return Allows(info.Scope) ? Run(info, values) : Refuse(info);
        }

        GameLog.Error(LogModule.System, problem);
        return CommandResult.Unknown;
    }

    private static bool TryRead(string[] arguments, CommandInfo info, out object?[] values, ref string problem)
    {
        values = new object?[arguments.Length];
        for (int i = 0; i < arguments.Length; i++)
        {
            if (CommandArguments.TryRead(arguments[i], info.ParameterTypes[i], out values[i]))
                continue;

            problem = $"Couldn't parse '{arguments[i]}' to {CommandArguments.NameOf(info.ParameterTypes[i])}";
            return false;
        }

        return true;
    }

    private static CommandResult Refuse(CommandInfo info)
    {
        bool isAlone = info.Scope == CommandScope.NoGameMode;
        GameLog.Error(LogModule.System, $"Command '{info.Command}' {(isAlone ? "works only in the garage." : "does not work in a battle online.")}");
        return isAlone ? CommandResult.OnlyAlone : CommandResult.OnlyOffline;
    }

    private static CommandResult Run(CommandInfo info, object?[] values)
    {
        try
        {
            if (info.Call(values) is { } result)
                GameLog.Info(LogModule.System, $"Returned: {result}");
        }
        catch (TargetInvocationException e)
        {
            GameLog.ErrorWithCause(LogModule.System, "Command error: " + e.GetBaseException().Message, e);
        }

        return CommandResult.Done;
    }

    private static bool IsNamed(CommandInfo info, string name) => info.Command.Equals(name, StringComparison.OrdinalIgnoreCase);

    private static int Compare(CommandInfo a, CommandInfo b)
    {
        int order = string.Compare(a.Command, b.Command, StringComparison.OrdinalIgnoreCase);
        return order != 0 ? order : a.ParameterTypes.Count - b.ParameterTypes.Count;
    }
}
