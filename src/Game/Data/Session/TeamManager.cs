namespace Vantrel.Core;

/// <summary>The teams, and who is whose enemy.</summary>
public static class TeamManager
{
    public const int MultiTeamBase = 1001;
    public const int MultiTeamCount = 30;

    public static readonly Color FriendTeamColor = new(0.2f, 0.6f, 1);
    public static readonly Color EnemyTeamColor = new(1, 0.3f, 0.2f);
    public static readonly Color NeutralColor = new(0.4f, 0.4f, 0.4f, 0.5f);

    /// <summary>The two sides of a battle, none for units without a side, and 30 sides for battles in which all fight against all.</summary>
    [LuaApi]
    public enum Team
    {
        red = 0, blue = 1, none = 2,
        team0 = 1001, team1, team2, team3, team4, team5, team6, team7, team8, team9,
        team10, team11, team12, team13, team14, team15, team16, team17, team18, team19,
        team20, team21, team22, team23, team24, team25, team26, team27, team28, team29
    }

    public static bool IsMultiTeam(Team team) => (int)team > 1000;

    public static Team GetMultiTeam(int index) => (Team)(MultiTeamBase + index);

    public static bool IsEnemy(Team a, Team b) => a != Team.none && b != Team.none && a != b;

    /// <summary>The enemy of the local player's team, in a battle of two sides.</summary>
    public static Team GetEnemyTeam() => GameDataManager.PlayerTeam == Team.red ? Team.blue : Team.red;

    public static Team GetOpposite(Team team) => team switch
    {
        Team.red => Team.blue,
        Team.blue => Team.red,
        _ => Team.none
    };
}
