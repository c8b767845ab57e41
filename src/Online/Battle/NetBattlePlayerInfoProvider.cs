using Frontend.Runtime.Impl.GameImpl.Helper.Message;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>The list of the teams in an online battle, where the player can report somebody.</summary>
public sealed class NetBattlePlayerInfoProvider : BattlePlayerInfoProvider
{
    public override bool IsReportable() => true;

    public override void OnReportPlayer(TeamInfo player, string reason) => SendBattleMessageHelper.CmdReportUser((uint)player.PlayerUid, reason);
}
