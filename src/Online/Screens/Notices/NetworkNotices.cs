using System.Globalization;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;

namespace Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;

/// <summary>Notice that the server runs a different version of the game.</summary>
public sealed class NetworkVersionXmlComponent : NetworkNoticeBarComponent<NetworkOldVersionEvent>
{
    protected override Control Root => view.VersionBar;
    protected override Button CloseButton => view.CloseVersionButton;
}

/// <summary>Notice that the lobby is closed for maintenance.</summary>
public sealed class NetworkMaintainXmlComponent : DisconnectedNoticeBarComponent<NetworkMaintainEvent>
{
    protected override Control Root => view.MaintainBar;
    protected override Button CloseButton => view.CloseMaintainButton;

    /// <summary>Inserts the times into the notice. Does not use string.Format, since the operator's text may contain other braces.</summary>
    internal static string Describe(string content, long start, long end) =>
        (LocalizationManager.Get("ServerMaintain") + content).Replace("{0}", ToLocal(start), StringComparison.Ordinal).Replace("{1}", ToLocal(end), StringComparison.Ordinal);

    protected override void OnEventReceived(NetworkMaintainEvent payload)
    {
        base.OnEventReceived(payload);
        view.MaintainLabel.Text = Describe(payload.Content, payload.StartTime, payload.EndTime);
    }

    private static string ToLocal(long unixSeconds) =>
        DateTimeOffset.FromUnixTimeSeconds(Math.Clamp(unixSeconds, 0, 253402300799)).ToLocalTime().ToString("yyyy-MM-dd HH:mm zzz", CultureInfo.InvariantCulture);
}

/// <summary>Notice that another game has logged in as this player. Only one can be online.</summary>
public sealed class NetworkRepeatedLoginXmlComponent : DisconnectedNoticeBarComponent<NetworkRepeatedLogInEvent>
{
    protected override Control Root => view.RepeatedLoginBar;
    protected override Button CloseButton => view.HideRepeatedLoginButton;

    public override void AddListeners()
    {
        base.AddListeners();
        view.CloseRepeatedLoginButton.Click += static (_, _) => GameModeManager.Instance.AskToQuit();
    }
}

/// <summary>The rules for online play. The player has to agree to them before he can play online.</summary>
public sealed class NetworkEulaXmlComponent : NetworkNoticeBarComponent<NetworkRequireEulaEvent>
{
    protected override Control Root => view.EulaOverlay;
    protected override Button CloseButton => view.CloseEulaButton;

    public override void AddListeners()
    {
        base.AddListeners();
        view.AgreeEulaButton.Click += OnAgree;
        view.DeclineEulaButton.Click += OnDecline;
    }

    private void OnAgree(object? sender, RoutedEventArgs e)
    {
        OnClose();
        LobbyService.AgreeEula();
    }

    private void OnDecline(object? sender, RoutedEventArgs e) => OnClose();
}
