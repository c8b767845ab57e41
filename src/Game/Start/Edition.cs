namespace Vantrel.Core;

/// <summary>Overrides the edition in the first scene, for the command line and tests. Null keeps the scene's value.</summary>
public sealed record Edition
{
    public const string Usage = "[--mobile] [--supervised] [--definition] [--editor]";

    /// <summary>Whether layout, input and quality are as on a phone.</summary>
    public bool? IsMobile { get; init; }

    /// <summary>Whether this is the regulated edition: no flags, no mods.</summary>
    public bool? IsSupervised { get; init; }
    public EClientType? ClientType { get; init; }

    /// <summary>Whether the game begins with the developers' entry point, <see cref="GameEnvStartUp"/>, in the garage.</summary>
    public bool IsEditor { get; init; }

    public static Edition FromArguments(IReadOnlyList<string> arguments) => new()
    {
        IsEditor = arguments.Contains("--editor"),
        IsMobile = arguments.Contains("--mobile") ? true : null,
        IsSupervised = arguments.Contains("--supervised") ? true : null,
        ClientType = arguments.Contains("--definition") ? EClientType.Definition : null
    };

    internal void ApplyTo(GamePreLoadRoot root)
    {
        root.isMobile = IsMobile ?? root.isMobile;
        root.isDebugSupervisedVersion = IsSupervised ?? root.isDebugSupervisedVersion;
        root.clientType = ClientType ?? root.clientType;
    }
}
