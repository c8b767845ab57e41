namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>The teams of an online battle, with the option to report players.</summary>
public sealed class NetBattlePlayerInfoProvider : BattlePlayerInfoProvider
{
    /// <summary>Whether players can be reported. Not after the battle's result, since the connection is closed then.</summary>
    public override bool IsReportable() => !GameModeManager.Instance.IsBattleResulted;

    public override void OnReportPlayer(TeamInfo player, string reason) => SendBattleMessageHelper.CmdReportUser((uint)player.PlayerUid, reason);
}
