namespace Vantrel.Core;

/// <summary>How all bots of the battle behave.</summary>
public struct BotTaskParameter
{
    /// <summary>Whether patrols go to an enemy instead of a point of the map.</summary>
    public bool IsStraightToTarget;
}
