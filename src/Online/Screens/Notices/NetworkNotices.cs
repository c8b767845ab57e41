using System.Globalization;
using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;

namespace Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;

/// <summary>The lobby speaks another version of the game.</summary>
public sealed class NetworkVersionXmlComponent : NetworkNoticeBarComponent<NetworkOldVersionEvent>
{
    protected override Control Root => view.VersionBar;
    protected override Button CloseButton => view.CloseVersionButton;
}

/// <summary>The lobby closes for a while.</summary>
public sealed class NetworkMaintainXmlComponent : DisconnectedNoticeBarComponent<NetworkMaintainEvent>
{
    protected override Control Root => view.MaintainBar;
    protected override Button CloseButton => view.CloseMaintainButton;

    /// <summary>The operator's words may name the times, and may just as well hold braces that mean nothing.</summary>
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

/// <summary>Somebody plays with this account on another device. Two cannot.</summary>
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

/// <summary>What holds when playing with others, before the player does so for the first time.</summary>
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
