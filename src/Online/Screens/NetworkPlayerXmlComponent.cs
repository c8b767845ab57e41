using System.Globalization;
using Vantrel.Core;

namespace Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;

/// <summary>Updates the ping to the lobby in the bar with the numbers of players. The bar itself is hidden.</summary>
public sealed class NetworkPlayerXmlComponent : NetworkPanelXmlComponent, IQuarterTickable
{
    private const int MinPingMs = 10, MaxPingMs = 460;

    private int _shownPing = int.MinValue;

    public override void OnActivate() => view.PlayerBar.IsVisible = false;

    public void QuarterTick(float interval)
    {
        if (!LobbyKcpClientManager.IsValid)
            return;

        int ping = ToShownPing(LobbyKcpClientManager.Instance.GetPing());
        if (ping == _shownPing)
            return;

        _shownPing = ping;
        view.PingLabel.Text = ping.ToString(CultureInfo.InvariantCulture);
    }

    internal static int ToShownPing(double seconds) => (int)Math.Clamp(seconds * 1000, MinPingMs, MaxPingMs);
}
