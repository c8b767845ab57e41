namespace Vantrel.Core;

/// <summary>
/// Where a command of the console, or of an external program, may run. Commands that change a battle, or show more than its rules allow,
/// must not run online. That is also the default.
/// </summary>
public enum CommandScope
{
    /// <summary>In the garage, and in offline battles.</summary>
    Offline,

    /// <summary>Only while no game mode runs, since the command would break it.</summary>
    NoGameMode,

    Everywhere
}
