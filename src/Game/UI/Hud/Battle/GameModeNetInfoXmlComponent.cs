/*
 * Polls the ping each quarter tick, and rewrites the labels and the colour class only when a valid
 * value differs from the last.
 */
namespace Vantrel.Core;

/// <summary>Ping to the server of an online battle and, for troubleshooting, the battle's ID.</summary>
public sealed class GameModeNetInfoXmlComponent : GameModeXmlComponent, IQuarterTickable
{
    private const int PingGoodThreshold = 80;
    private const int PingWarnThreshold = 150;

    private static readonly string[] PingClasses = ["gm-ping--good", "gm-ping--warn", "gm-ping--bad"];

    /// <summary>
    /// Starts at 0, which no accepted ping equals, so the first valid one is shown.
    /// </summary>
    private int _lastPing;

    public override void OnActivate() => view.PingLabel.IsVisible = !GameDataManager.OfflineMode.Get();

    public void QuarterTick(float interval)
    {
        if (GameModeManager.Instance.GetGameMode() is not { } mode)
            return;

        int ping = mode.GetNetworkPing();
        if (ping < 1 || ping == _lastPing)
            return;

        _lastPing = ping;
        view.PingLabel.Text = $"{ping} ms";
        // 79 is good, 80 to 149 a warning, and 150 or more bad.
        string now = PingClasses[ping < PingGoodThreshold ? 0 : ping < PingWarnThreshold ? 1 : 2];
        foreach (string name in PingClasses)
            view.PingLabel.Classes.Set(name, name == now);
        view.BattleMetaLabel.Text = GameLog.Enabled ? mode.GetNetworkBattleMeta() : "";
    }
}
