namespace Vantrel.Core;

/// <summary>
/// The player's choice of a side. Settings store it as a word, which is also a
/// text key. In battle, friends are blue and enemies red on either side.
/// </summary>
public static class TeamChoice
{
    public const string Default = "red";

    private static readonly string[] EnumTeam = [Default, "blue", "Random"];

    public static void AddRow(BattleConfigCtrl ctrl, string team, Action<string> onChanged) =>
        ctrl.AddOptionToggle("StartSide", EnumTeam, Math.Max(0, Array.IndexOf(EnumTeam, team)), index => onChanged(EnumTeam[index]));

    /// <summary>Puts the player on that side. An unknown word means red.</summary>
    public static void Apply(string team)
    {
        if (team == "blue" || team == "Random" && Rand.Game.Chance(0.5f))
            GameDataManager.PlayerTeam = TeamManager.Team.blue;
        else
            GameDataManager.PlayerTeam = TeamManager.Team.red;
    }
}
