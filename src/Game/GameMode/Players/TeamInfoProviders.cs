namespace Vantrel.Core;

/// <summary>A participant as the list of the teams shows them, at one moment.</summary>
public sealed record TeamInfo(
    int PlayerUid, bool IsLocalPlayer, bool IsPersonElsewhere, string NickName, VehicleInfo? VehicleInfo, string VehicleName, int TotalDamage, int TotalDestroyed, bool IsAlive, Texture? Flag)
{
    /// <summary>Who still waits for a first vehicle, or whose next one is being put together, is not dead. Nor does the result kill anybody.</summary>
    public static TeamInfo Of(AbstractBattlePlayer player) => new(
        player.Uid, player.IsLocalPlayer(), player.IsPersonElsewhere, player.NickName, player.VehicleInfo, player.GetVehicleName(), player.GetTotalDamage(), player.GetTotalDestroyed(),
        IsAlive: player.Vehicle is not { IsDestroyed: true } || GameModeManager.Instance.IsBattleResulted,
        FlagManager.Instance.GetBattleIcon(player.GetNationFlagGuid(), player.VehicleInfo, isBot: player is OfflineBotBattlePlayer));
}

/// <summary>Says who stands on which side of the list, and what the player may do to the others. Offline that is nothing.</summary>
public abstract class AbstractTeamInfoProvider
{
    public abstract List<TeamInfo> GetRedTeamList();

    public abstract List<TeamInfo> GetBlueTeamList();

    /// <summary>What the player's side of the list is called: a text key.</summary>
    public virtual string OwnSide => "Teammate";

    /// <summary>The player may kick and ban.</summary>
    public virtual bool IsHost() => false;

    /// <summary>There is somebody who takes reports.</summary>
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

/// <summary>The player against everybody else.</summary>
public sealed class FreeForAllInfoProvider : AbstractTeamInfoProvider
{
    public override string OwnSide => "You";

    public override List<TeamInfo> GetRedTeamList() => CollectPlayers(static player => !player.IsLocalPlayer());

    public override List<TeamInfo> GetBlueTeamList() => CollectPlayers(static player => player.IsLocalPlayer());
}
