namespace Vantrel.Core;

/// <summary>The side that the local player fights for.</summary>
[LuaApi]
public static class TeamAPI
{
    /// <summary>Puts the player on the red side.</summary>
    public static void SetPlayerTeamAsRedTeam() => GameDataManager.PlayerTeam = TeamManager.Team.red;

    /// <summary>
    /// Puts the player on the blue side. Call it before the map is loaded, or replays will take the player for one of the red side.
    /// </summary>
    public static void SetPlayerTeamAsBlueTeam() => GameDataManager.PlayerTeam = TeamManager.Team.blue;

    /// <summary>The side of the player's enemies, in a battle of two sides.</summary>
    public static TeamManager.Team GetEnemyTeam() => TeamManager.GetEnemyTeam();

    /// <summary>The value for units that belong to no side.</summary>
    public static TeamManager.Team GetNoneTeam() => TeamManager.Team.none;
}
