using Avalonia.Controls;
using Avalonia.LogicalTree;
using Frontend.Runtime.Impl.GameImpl.Battle;
using Frontend.Runtime.Impl.GameImpl.Event;
using Frontend.Runtime.Impl.GameImpl.Lobby;
using Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;
using Network.Lobby;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Network;

/// <summary>The lobby's screens, with the lobby of a real server behind them.</summary>
public sealed class RoomScreenTests : IDisposable
{
    private readonly SignedInGame _player = new();

    private HeadlessGame Game => _player.Game;
    private NetworkPanel_ViewBinding View => Game.View<NetworkPanel_ViewBinding>();

    public void Dispose()
    {
        string[] errors = [.. Game.Errors];
        _player.Dispose();
        Assert.Empty(errors);
    }

    [Fact]
    public void A_player_agrees_finds_no_room_and_opens_one()
    {
        VtrEventManager.FastDispatchEvent<NetworkBridgeOpenRoomListEvent>();
        Game.Click(View.DeclineEulaButton);
        Assert.False(View.RoomOverlay.IsVisible);
        VtrEventManager.FastDispatchEvent<NetworkBridgeOpenRoomListEvent>();
        Game.Click(View.AgreeEulaButton);
        Game.RunUntil(() => View.NoRoomButton.IsVisible, 20);
        Assert.Equal(ELogInStage.LogInSucceed, LobbyService.LogInStage);

        Game.Click(View.NoRoomButton);
        Game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), 5);
        Game.Click(Game.View<BattleConfig_ViewBinding>().ConfirmButton);
        Game.RunUntil(() => BattleService.OneRoom is not null, 60);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG));
        Assert.Equal(EBattleMode.EBattleModeTotalWar, BattleService.OneRoom!.BattleModeSetting!.BattleMode);
    }
}
