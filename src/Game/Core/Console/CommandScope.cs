namespace Vantrel.Core;

/// <summary>
/// Where the console or a program may do something. Whatever changes a battle, or shows more of it than its rules give, is not for battles
/// online. That also holds for what does not say.
/// </summary>
public enum CommandScope
{
    /// <summary>In the garage, and in battles without others.</summary>
    Offline,

    /// <summary>Only where no mode runs: it would not survive this.</summary>
    NoGameMode,

    Everywhere
}
