namespace Vantrel.Core;

/// <summary>Snapshot of a participant for the team list.</summary>
public sealed record TeamInfo(
    int PlayerUid, bool IsLocalPlayer, bool IsPersonElsewhere, string NickName, VehicleInfo? VehicleInfo, string VehicleName, int TotalDamage, int TotalDestroyed, bool IsAlive, Texture? Flag)
{
    /// <summary>
    /// Players who wait for their first vehicle count as alive. After the result everybody does, since the result removes all units.
    /// </summary>
    public static TeamInfo Of(AbstractBattlePlayer player) => new(
        player.Uid, player.IsLocalPlayer(), player.IsPersonElsewhere, player.NickName, player.VehicleInfo, player.GetVehicleName(), player.GetTotalDamage(), player.GetTotalDestroyed(),
        IsAlive: player.Vehicle is not { IsDestroyed: true } || GameModeManager.Instance.IsBattleResulted,
        FlagManager.Instance.GetBattleIcon(player.GetNationFlagGuid(), player.VehicleInfo, isBot: player is OfflineBotBattlePlayer));
}

/// <summary>
/// Provides both sides of the team list, and what the player may do to others
/// there, such as kicking. Offline, the player can do nothing to others.
/// </summary>
public abstract class AbstractTeamInfoProvider
{
    public abstract List<TeamInfo> GetRedTeamList();

    public abstract List<TeamInfo> GetBlueTeamList();

    /// <summary>Text key of the player's side in the list.</summary>
    public virtual string OwnSide => "Teammate";

    /// <summary>Whether the player may kick and ban others.</summary>
    public virtual bool IsHost() => false;

    /// <summary>True if players can be reported.</summary>
    public virtual bool IsReportable() => false;

    public virtual bool OnKickPlayer(TeamInfo player) => false;

    public virtual bool OnBanPlayer(TeamInfo player) => false;

    public virtual void OnReportPlayer(TeamInfo player, string reason) { }

    protected static List<TeamInfo> CollectPlayers(Func<AbstractBattlePlayer, bool> belongs) => [.. GameModeManager.Instance.GetBattlePlayerList().Where(belongs).Select(TeamInfo.Of)];
}

public class BattlePlayerInfoProvider : AbstractTeamInfoProvider
{
    public override List<TeamInfo> GetRedTeamList() => CollectPlayers(static player => player.GetTeam() == TeamManager.Team.red);

    public override List<TeamInfo> GetBlueTeamList() => CollectPlayers(static player => player.GetTeam() == TeamManager.Team.blue);
}

/// <summary>Team list of a free for all: the player on one side, everybody else on the other.</summary>
public sealed class FreeForAllInfoProvider : AbstractTeamInfoProvider
{
    public override string OwnSide => "You";

    public override List<TeamInfo> GetRedTeamList() => CollectPlayers(static player => !player.IsLocalPlayer());

    public override List<TeamInfo> GetBlueTeamList() => CollectPlayers(static player => player.IsLocalPlayer());
}
