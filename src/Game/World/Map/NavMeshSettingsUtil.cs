namespace Vantrel.Core;

/// <summary>Navmesh settings of bots: agent size, slope and climb.</summary>
public static class NavMeshSettingsUtil
{
    public const float AgentRadius = 4, AgentHeight = 2, AgentSlope = 12, AgentClimb = 0.2f;

    /// <param name="seaLevel">Height of the sea. Deep water becomes an area for ships.</param>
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
