namespace Vantrel.Core;

/// <summary>One command of the developer console, with one set of parameters.</summary>
public sealed class CommandInfo
{
    private readonly System.Delegate _handler;

    internal CommandInfo(CommandScope reach, string command, string description, System.Delegate handler, string[] parameterNames)
    {
        _handler = handler;
        Scope = reach;
        Command = command;
        Description = description;
        ParameterTypes = [.. handler.Method.GetParameters().Select(parameter => parameter.ParameterType)];
        ParameterNames = [.. handler.Method.GetParameters().Select((parameter, i) => i < parameterNames.Length ? parameterNames[i] : parameter.Name ?? "")];
        Signature = Describe();
    }

    public CommandScope Scope { get; }
    public string Command { get; }
    public string Description { get; }
    public IReadOnlyList<Type> ParameterTypes { get; }
    public IReadOnlyList<string> ParameterNames { get; }

    /// <summary>The command with its parameters and description, as in <c>SetFov [Float fov]: Set the fov the main camera</c>.</summary>
    public string Signature { get; }

    /// <summary>Whether the command can be called: not if the object that owns its handler has been destroyed.</summary>
    public bool IsValid() => _handler.Target is not EngineObject owner || owner.Exists();

    internal object? Call(object?[] arguments) => _handler.DynamicInvoke(arguments);

    private string Describe()
    {
        IEnumerable<string> parameters = ParameterTypes.Zip(ParameterNames, (type, name) => $" [{CommandArguments.NameOf(type)} {name}]");
        string description = Description.Length > 0 ? ": " + Description : "";
        return Command + string.Concat(parameters) + description;
    }
}
