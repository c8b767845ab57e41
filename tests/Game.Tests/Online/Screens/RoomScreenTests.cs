/*
 * Tests the lobby's room list, consent, room form, password dialog and match queue in a headless
 * game that is signed in to a running server. The first test feeds the list with a made-up event,
 * and the others go through login and, for rooms, into a real battle. BattleService and
 * LobbyKcpClientManager hold static state that the tests read to see where the player stands: a
 * non-null BattleService.G means that a battle has begun. Several tests cut the lobby connection
 * on purpose before confirming a form, which must then connect again by itself.
 */
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Frontend.Runtime.Impl.GameImpl.Battle;
using Frontend.Runtime.Impl.GameImpl.Event;
using Frontend.Runtime.Impl.GameImpl.Helper.Message;
using Frontend.Runtime.Impl.GameImpl.Helper.Payload;
using Frontend.Runtime.Impl.GameImpl.Lobby;
using Frontend.Runtime.Impl.GameImpl.Manager;
using Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;
using Microsoft.Extensions.DependencyInjection;
using Network.Lobby;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Server;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Network;

/// <summary>The lobby's screens, connected to the lobby of a real server.</summary>
public sealed class RoomScreenTests : IDisposable
{
    private readonly SignedInGame _player = new();

    private HeadlessGame Game => _player.Game;
    private NetworkPanel_ViewBinding View => Game.View<NetworkPanel_ViewBinding>();

    public void Dispose() => _player.EndWithoutErrors(Game);

    [Fact]
    public void Rooms_are_searched_and_sorted_and_a_locked_one_asks_for_its_password()
    {
        VehicleInfo tank = VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true)[0];
        MapData map = MapDataManager.Instance.GetMapList(MapData.Mode.InfiniteMode)[0];
        var rooms = new NetworkRoomListEvent();
        rooms.RoomList.Add(Room(7, "Quiet", players: 2, map.version));
        // Loud has more players (5 against 2) but is added last, so the expected order differs
        // from the order of arrival. It also asks for a map version one above the installed one.
        rooms.RoomList.Add(Room(8, "Loud", players: 5, map.version + 1));
        VtrEventManager.DispatchEvent(rooms);
        // Shown directly, so that neither consent nor a login is needed and the event is the only
        // source of rooms.
        View.RoomOverlay.IsVisible = true;
        Game.Run(0.2f);
        Assert.Equal(["#8  Loud", "#7  Quiet"], Names());

        // Only rooms whose map is installed in the right version remain: 7 matches, 8 is one
        // version ahead.
        View.ShowInstalledToggle.Value = true;
        Game.Run(0.1f);
        Assert.Equal(["#7  Quiet"], Names());
        View.ShowInstalledToggle.Value = false;
        Game.Click(View.RoomSearchField);
        // Capitals must find "Loud" too. The list is read after a pause, not right after the last
        // key.
        Game.Type("LOU");
        Game.Run(0.4f);
        Assert.Equal(["#8  Loud"], Names());

        // The search has left Loud as the first row. It has a password, so the button must ask for
        // it instead of joining.
        Game.Click(View.RoomList.GetRealizedContainers().First().Part<Button>("room-join-btn"));
        Assert.True(View.PasswordOverlay.IsVisible);
        Game.Click(View.PasswordCloseButton);
        // The close button ended only the password dialog; Escape then closes the room list behind
        // it.
        Game.Press(Key.Escape);
        Assert.False(View.RoomOverlay.IsVisible);

        // Realized containers come in no promised order, so they are sorted by their index to give
        // the order on the screen.
        string?[] Names() => [.. View.RoomList.GetRealizedContainers().OrderBy(View.RoomList.IndexFromContainer).Select(static row => row.Part<TextBlock>("room-name").Text)];

        // Rooms share one map, one tank and a password, so they differ only in what the list
        // filters, sorts and shows.
        IndexOneRoom Room(uint uid, string name, uint players, uint mapVersion) => new()
        {
            RoomUid = uid,
            RoomInfo = new RoomMiscInfo { RoomName = name },
            MapInfo = new MapMiscInfo { Guid = map.GetGuid(), Version = mapVersion },
            VehicleInfos = { new VehicleMiscInfo { Guid = tank.GetLoadGUID(), Version = tank.GetVersion() } },
            BattleMode = EBattleMode.EBattleModeParty,
            PlayerNumber = players,
            HasPassword = true
        };
    }

    [Fact]
    public void A_player_agrees_finds_no_room_and_opens_one()
    {
        VtrEventManager.FastDispatchEvent<NetworkBridgeOpenRoomListEvent>();
        Game.Click(View.DeclineEulaButton);
        Assert.False(View.RoomOverlay.IsVisible);
        // Declining is not remembered as an answer: the next opening asks again, and this time the
        // player agrees.
        VtrEventManager.FastDispatchEvent<NetworkBridgeOpenRoomListEvent>();
        Game.LetSettle();
        Game.Click(View.AgreeEulaButton);
        Game.RunUntil(() => View.NoRoomButton.IsVisible, 20);
        Assert.Equal(ELogInStage.LogInSucceed, LobbyService.LogInStage);

        Game.Click(View.NoRoomButton);
        Game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), 5);

        // The connection may be lost by the time the form is filled in.
        LobbyKcpClientManager.Instance.DisConnect();
        BattleConfig_ViewBinding form = Game.View<BattleConfig_ViewBinding>();
        // This changes the rule from ModuleBased to HybridHealthModuleBased, which the end of the
        // test looks for.
        Game.Click(form.ContentContainer.Part<Button>("next"));   // chooses the next damage rule
        // The click comes while the lobby is disconnected, so the form has to restore the
        // connection before the room can be created.
        Game.Click(form.ConfirmButton);
        Game.RunUntil(static () => BattleService.G is not null, 60);
        Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG));
        Assert.Equal(EBattleMode.EBattleModeTotalWar, BattleService.OneRoom!.BattleModeSetting!.BattleMode);

        // If the player chooses no kind of vehicle, the room is for tanks.
        Assert.All(BattleService.OneRoom.VehicleInfos, static vehicle => Assert.Equal(EVehicleType.EVehicleTypeGround, vehicle.VehicleType));

        // The room's rules end with the room.
        Assert.Equal(Vantrel.Core.EDamageMode.HybridHealthModuleBased, GameDataManager.DamageMode);
        // Leaving must put the damage mode back to ModuleBased, or the room's choice would leak
        // into later games.
        GameModeManager.Instance.ExitGameMode();
        Assert.Equal(Vantrel.Core.EDamageMode.ModuleBased, GameDataManager.DamageMode);
    }

    [Fact]
    public void An_invitation_to_a_locked_room_asks_for_its_password()
    {
        // A room needs a battle server to run on, so wait until the host has registered before
        // asking for one.
        Game.RunUntil(() => _player.Server.App.Services.GetRequiredService<BattleHost>().IsRegistered, 20);
        Assert.True(_player.Await(LobbyKcpClientManager.Instance.AsyncLogInLobby()));
        var choice = new StandRoomParameter("Locked", "", MapDataManager.Instance.GetMapData("proving-ground")!, [TestField.Info("t34_85")], BotNumber: 0, AviationCd: 0, KillForAviation: 0);
        // The payload is built first and may be null by its type; the password travels beside it,
        // not inside it.
        SendLobbyMessageHelper.CmdCreateRoom(_player.Await(LobbyCreateRoomPayloadHelper.CreatePartyRoom(choice, canFire: true))!, "open sesame");
        Game.RunUntil(static () => BattleService.G is not null, 60);
        // Kept before leaving, since the invitation below needs the number of this room.
        uint room = BattleService.RoomUid;
        GameModeManager.Instance.ExitGameMode();
        Game.GoOnToGarage();

        // The friends panel would cover the dialogs.
        PlayerHands.Part<NetworkOverlapXmlComponent>().ShowSocialPanel();
        Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.SOCIAL_PANEL), 10);
        SocialUIUtil.TryJoinRoom(room);
        Game.LetSettle();
        Game.Click(View.AgreeEulaButton);
        // The wrong password must not end the attempt: the second Answer can only go on if the
        // field gets the focus again.
        Answer("open barley");
        Answer("open sesame");
        Game.RunUntil(() => BattleService.RoomUid == room, 60);

        // Waiting for the focus makes sure that the dialog is open and takes the keys. The social
        // panel must have made way by then, although it was open when the invitation was accepted.
        void Answer(string password)
        {
            Game.RunUntil(() => View.PasswordField.IsFocused, 20);
            Assert.False(UDocUIManager.Instance.IsUIShown(UDocUIEnum.SOCIAL_PANEL));
            Game.Type(password);
            Game.LetSettle();
            Game.Click(View.PasswordConnectButton);
        }
    }

    [Fact]
    public void A_match_takes_nothing_that_others_lack_and_a_new_login_has_no_place_in_the_queue()
    {
        // Raises both warnings, so that the login below can show that it clears them together.
        VtrEventManager.FastDispatchEvent<NetworkRepeatedLogInEvent>();
        VtrEventManager.DispatchEvent(new NetworkMaintainEvent());
        Assert.True(View.RepeatedLoginBar.IsVisible && View.MaintainBar.IsVisible);
        Assert.True(_player.Await(LobbyKcpClientManager.Instance.AsyncLogInLobby()));
        Assert.False(View.RepeatedLoginBar.IsVisible || View.MaintainBar.IsVisible);

        // Joining a match first opens the form; the player enters the queue only when it is
        // confirmed.
        LobbyKcpClientManager.JoinMatch();
        Game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG), 5);
        // This vehicle exists only in this game, so other players could not load it.
        VehicleInfoManager.Instance.AddPersistentDIYVehicle(VehicleInfoManager.CreateBinaryDIYVehicleInfoFromYaml("own.yaml",
            new YamlDIYVehicleInfoMeta { definedName = "Own", guid = "own", isSupportModule = true }));
        ClientUserVehicleQueue queue = AchievementManager.Instance.GetMatchQueues()[0];
        // One vehicle that others lack and one that they have: the whole choice is turned down
        // with a dialog, and the form stays open for another try.
        queue.vehicleGuids = ["own", Roster.Soldiers[0]];
        Game.Click(Game.View<BattleConfig_ViewBinding>().ConfirmButton);
        Game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG), 5);
        Game.Click(Game.View<GameDialog_ViewBinding>().ConfirmButton);
        Assert.True(UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG));

        // The connection may be lost by the time the form is filled in.
        queue.vehicleGuids = [Roster.Boats[0]];
        LobbyKcpClientManager.Instance.DisConnect();
        Game.Click(Game.View<BattleConfig_ViewBinding>().ConfirmButton);
        Game.RunUntil(() => View.MatchBar.IsVisible, 20);
        // The tech tree hides the bar without giving up the place in the queue, so the bar returns
        // once the screen is removed.
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.TECH_TREE_PANEL);
        Game.RunUntil(() => !View.MatchBar.IsVisible, 5);
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.TECH_TREE_PANEL);
        Game.RunUntil(() => View.MatchBar.IsVisible, 5);
        // With only a boat in the queue, the coast can be played but the river valley cannot.
        Assert.Equal((true, false), (LobbyKcpClientManager.CanMatchOn(MapDataManager.Instance.GetMapDataByGuid("coast")!), LobbyKcpClientManager.CanMatchOn(MapDataManager.Instance.GetMapDataByGuid("river-valley")!)));
        // A fresh login means that the server no longer knows the player's place, so the bar must
        // go even though nobody left the queue.
        VtrEventManager.FastDispatchEvent<NetworkLoggedInEvent>();
        Assert.False(View.MatchBar.IsVisible);
    }
}
