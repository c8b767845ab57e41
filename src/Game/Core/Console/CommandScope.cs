namespace Vantrel.Core;

/// <summary>
/// Where a console command, or a request of an external program, may run. Commands that change a battle, or reveal more than its rules
/// allow, must not run online. By default, commands are <see cref="Offline"/>.
/// </summary>
public enum CommandScope
{
    /// <summary>Everywhere but in online battles.</summary>
    Offline,

    /// <summary>Only while no game mode runs, since the command would break it.</summary>
    NoGameMode,

    Everywhere
}
