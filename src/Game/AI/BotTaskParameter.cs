namespace Vantrel.Core;

/// <summary>How all bots of the battle behave.</summary>
public struct BotTaskParameter
{
    /// <summary>Whoever patrols goes to an enemy instead of a place of the map.</summary>
    public bool IsStraightToTarget;
}
