/*
 * Leads one signed-in player through the lobby, the social panel and the workshop with a gamepad
 * as the only input: PointAndPress works a button, and Start closes what is open. The steps form
 * one chain, in which each screen must be closed before the next is used. WaitFor and Back frame
 * the social panel, while the lobby and the workshop are checked through their own overlays.
 */
using Avalonia.Controls;
using Frontend.Runtime.Impl.GameImpl.Event;
using Frontend.Runtime.Impl.GameImpl.Lobby;
using Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;
using Frontend.Runtime.Impl.WorkshopImpl.UI.WorkshopUdoc;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Network;

/// <summary>Rooms, friends and workshop for a player who has only a gamepad.</summary>
public sealed class OnlineGamepadTests : IDisposable
{
    private readonly SignedInGame _player = new(prepare: static server => SignedInGame.RunSync(() => server.RegisterAsync("Bob")));

    private HeadlessGame Game => _player.Game;
    private NetworkPanel_ViewBinding Lobby => Game.View<NetworkPanel_ViewBinding>();

    public void Dispose()
    {
        // Withdraw the player's consent, since other tests in this process expect a player who has not agreed yet.
        CommonDataManager.Instance.SetPropertyValue("MultiPlayer", "IsEulaAgreed", false);
        CommonDataManager.Instance.SaveStorage();
        _player.EndWithoutErrors(Game);
    }

    [Fact]
    public void Every_button_is_reached_and_start_leads_back()
    {
        Game.PlugInGamepad();
        VtrEventManager.FastDispatchEvent<NetworkBridgeOpenRoomListEvent>();
        Game.PointAndPress(Lobby.AgreeEulaButton);
        // Consent starts the login, which runs against the server. Both conditions are needed,
        // since the list can only prove empty once the player is logged in.
        Game.RunUntil(() => LobbyService.LogInStage == ELogInStage.LogInSucceed && Lobby.NoRoomButton.IsVisible, 20);
        Game.PointAndPress(Lobby.RefreshButton);
        Game.Press(GamepadButton.Start);
        Assert.False(Lobby.RoomOverlay.IsVisible);

        // The gamepad also works on the button for the chat, which can be dragged.
        Game.RunUntil(() => Lobby.OverlapButton.IsVisible, 5);
        Game.Run(0.1f);
        Game.PointAndPress(Lobby.OverlapButton);
        WaitFor(UDocUIEnum.SOCIAL_PANEL);
        SocialPanel_ViewBinding social = Game.View<SocialPanel_ViewBinding>();
        Game.PointAndPress(social.SocialAccountTab);
        // The button is not usable as soon as the tab opens, so a press before this wait could be
        // lost.
        Game.RunUntil(() => social.CheckInButton.IsEnabled, 20);
        Game.PointAndPress(social.CheckInButton);
        Game.RunUntil(() => Equals(social.CheckInButton.Content, LocalizationManager.Get("CheckInDoneToday")), 20);
        Back(UDocUIEnum.SOCIAL_PANEL);

        // Opened through the manager, not by a button; from here on the gamepad takes over again.
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.NET_WORKSHOP);
        NetWorkshop_ViewBinding workshop = Game.View<NetWorkshop_ViewBinding>();
        // The overlay appears before its content has loaded, so wait for both.
        Game.RunUntil(() => workshop.Overlay.IsVisible && !workshop.Loading.IsVisible, 20);
        Game.PointAndPress(workshop.DownloadTabButton);
        Assert.True(workshop.DownloadView.IsVisible);
        Game.Press(GamepadButton.Start);
        Assert.False(workshop.Overlay.IsVisible);
    }

    /// <summary>
    /// The extra 0.2 after the screen is reported lets it settle before the gamepad points at its
    /// buttons.
    /// </summary>
    private void WaitFor(UDocUIEnum screen)
    {
        Game.RunUntil(() => UDocUIManager.Instance.IsUIShown(screen), 10);
        Game.Run(0.2f);
    }

    /// <summary>
    /// Expects one press of Start to close the screen within 0.1; there is no longer wait that
    /// would hide a slow or second step.
    /// </summary>
    private void Back(UDocUIEnum screen)
    {
        Game.Press(GamepadButton.Start);
        Game.Run(0.1f);
        Assert.False(UDocUIManager.Instance.IsUIShown(screen));
    }
}
