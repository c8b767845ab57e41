using Avalonia.Controls;
using Avalonia.Interactivity;
using Vantrel.Core;

namespace Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;

/// <summary>Base class of notices that an event shows and the player closes.</summary>
/// <typeparam name="T">The event.</typeparam>
public abstract class NetworkNoticeBarComponent<T> : NetworkPanelXmlComponent where T : IVtrEvent
{
    protected abstract Control Root { get; }
    protected abstract Button CloseButton { get; }

    public override void AddListeners()
    {
        base.AddListeners();
        CloseButton.Click += OnCloseClicked;
        Listen<T>(OnEventReceived);
    }

    protected virtual void OnClose() => Root.IsVisible = false;

    protected virtual void OnEventReceived(T payload) => Root.IsVisible = true;

    private void OnCloseClicked(object? sender, RoutedEventArgs e) => OnClose();
}

/// <summary>Base class of notices that explain why the player is not in the lobby. Hidden when he is back.</summary>
/// <inheritdoc cref="NetworkNoticeBarComponent{T}"/>
public abstract class DisconnectedNoticeBarComponent<T> : NetworkNoticeBarComponent<T> where T : IVtrEvent
{
    public override void AddListeners()
    {
        base.AddListeners();
        Listen<NetworkLoggedInEvent>(_ => Root.IsVisible = false);
    }
}
