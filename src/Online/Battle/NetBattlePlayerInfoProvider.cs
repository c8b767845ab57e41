namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>The teams of an online battle, with the option to report players.</summary>
public sealed class NetBattlePlayerInfoProvider : BattlePlayerInfoProvider
{
    /// <summary>False after the result: the connection is closed by then.</summary>
    public override bool IsReportable() => !GameModeManager.Instance.IsBattleResulted;

    public override void OnReportPlayer(TeamInfo player, string reason) => SendBattleMessageHelper.CmdReportUser((uint)player.PlayerUid, reason);
}
