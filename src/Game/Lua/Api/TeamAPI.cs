namespace Vantrel.Core;

/// <summary>The side that the local player fights for.</summary>
public static class TeamAPI
{
    public static void SetPlayerTeamAsRedTeam() => GameDataManager.PlayerTeam = TeamManager.Team.red;
    public static void SetPlayerTeamAsBlueTeam() => GameDataManager.PlayerTeam = TeamManager.Team.blue;
    public static TeamManager.Team GetEnemyTeam() => TeamManager.GetEnemyTeam();
    public static TeamManager.Team GetNoneTeam() => TeamManager.Team.none;
}
