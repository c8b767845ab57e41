namespace Vantrel.Core;

/// <summary>The size and the abilities of a bot, for whoever works out its ways.</summary>
public static class NavMeshSettingsUtil
{
    public const float AgentRadius = 4, AgentHeight = 2, AgentSlope = 12, AgentClimb = 0.2f;

    /// <param name="seaLevel">Where it is too deep to wade, the ways are those of ships.</param>
    public static NavSettings ForBots(float seaLevel = float.NegativeInfinity) => new()
    {
        AgentRadius = AgentRadius,
        AgentHeight = AgentHeight,
        AgentSlope = AgentSlope,
        AgentClimb = AgentClimb,
        Layers = SceneLayers.NonWaterEnvironmentMasks,
        SeaLevel = seaLevel
    };
}
