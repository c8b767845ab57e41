namespace Vantrel.Core;

/// <summary>How all bots of the battle behave.</summary>
public struct BotTaskParameter
{
    /// <summary>They drive straight at their targets and look for no cover.</summary>
    public bool IsStraightToTarget;
}
