namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>The list of the teams in an online battle, where the player can report somebody.</summary>
public sealed class NetBattlePlayerInfoProvider : BattlePlayerInfoProvider
{
    /// <summary>With the result the line is closed.</summary>
    public override bool IsReportable() => !GameModeManager.Instance.IsBattleResulted;

    public override void OnReportPlayer(TeamInfo player, string reason) => SendBattleMessageHelper.CmdReportUser((uint)player.PlayerUid, reason);
}
