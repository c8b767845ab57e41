/*
 * Plays the game client against a real server in the same process, with the lobby traffic led
 * through a UDP proxy. Tests send lobby commands, then run the game until static services such as
 * BattleService or GarageManager show the result. Pointing the proxy's Target at port 1 cuts the
 * connection, and pointing it back at the lobby's port restores it. The constructor must have the
 * server, proxy and server list ready before the game starts. Tokens, the list file and the server
 * configuration outlive a game, so Dispose resets them.
 */
using System.Text;
using Frontend.Runtime.Impl.GameImpl.Battle;
using Frontend.Runtime.Impl.GameImpl.Event;
using Frontend.Runtime.Impl.GameImpl.Helper.Message;
using Frontend.Runtime.Impl.GameImpl.Helper.Payload;
using Frontend.Runtime.Impl.GameImpl.Lobby;
using Frontend.Runtime.Impl.GameImpl.Manager;
using Microsoft.Extensions.DependencyInjection;
using Network.Lobby;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Server;
using Vantrel.Tests.LongRuns;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.Workshop;
using Xunit;

namespace Vantrel.Tests;

/// <summary>The game and the real server, over a connection whose datagrams the test records.</summary>
public sealed class LobbyClientTests : IDisposable
{
    /// <summary>
    /// With no loss and no jitter the proxy itself disturbs nothing. Outages come from the tests
    /// that change Target.
    /// </summary>
    private readonly LossyUdpProxy _line = new(seed: 1, loss: 0, delay: 10, jitter: 0);
    /// <summary>
    /// Filled by the proxy's listener and read by a test, both under a lock on the list itself, so
    /// that no datagram is added during a search.
    /// </summary>
    private readonly List<byte[]> _datagrams = [];
    private readonly TestServer _server;
    private readonly TestPlayer _anna;
    private readonly HeadlessGame _game;

    public LobbyClientTests()
    {
        // The limit of 20 rooms leaves space for the ten battles that one test opens in a row,
        // even if earlier rooms still exist.
        _server = SignedInGame.RunSync(() => TestServer.StartAsync(null, "--Battle:EmptyRoomLife", "30", "--Lobby:RoomsPerPlayer", "20"));
        _anna = SignedInGame.RunSync(() => _server.RegisterAsync("Anna"));
        _line.Target = _server.App.Services.GetRequiredService<LobbyHost>().Port;
        _line.Listener = datagram =>
        {
            lock (_datagrams)
                _datagrams.Add(datagram);
        };
        // The web address leads straight to the server, while the lobby port is the proxy's. The
        // recorded datagrams therefore hold lobby traffic and not the web sign-in. The file must
        // be in place before Configure and before the game starts.
        File.WriteAllText(Path.Combine(GamePaths.User, Servers.FileName), RecordJson.Write(new Servers.ServerList
        {
            servers = [new ServerEntry { web = _server.Address, lobbyPort = _line.Port }]
        }));
        Servers.Configure([]);
        PrivacyPromptCtrl.Accept();
        _game = HeadlessGame.Start(1, isPaced: true);
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, 60);
    }

    private static LobbyKcpClientManager Lobby => LobbyKcpClientManager.Instance;

    public void Dispose()
    {
        TokenStorage.ClearAll();
        _game.Dispose();
        File.Delete(Path.Combine(GamePaths.User, Servers.FileName));
        Servers.Configure([]);
        // RunSync is given a task with a result here, and DisposeAsync has none, so the lambda
        // returns a dummy true. The proxy is disposed last, after the game and the server that
        // talk through it.
        SignedInGame.RunSync(async () => { await _server.DisposeAsync(); return true; });
        _line.Dispose();
    }

    [Fact]
    public void A_guest_opens_a_room_and_fights_there()
    {
        // No account has signed in yet, so the lobby gives the player a guest name.
        Assert.True(Await(Lobby.AsyncLogInLobby()));
        Assert.StartsWith("Guest ", LobbyService.UserProfile!.NickName);

        OneRoom room = Await(LobbyCreateRoomPayloadHelper.CreateTotalWarRoom(Choice(), isEndless: false, isPve: false))!;
        SendLobbyMessageHelper.CmdCreateRoom(room, "");
        _game.RunUntil(() => BattleService.G is not null, 60);
        BattleService.G!.PickVehicle("t34_85");
        _game.RunUntil(() => BattleService.G.IsMainPlayerLoaded(), 30);
        _game.Run(10);
        Assert.Empty(_game.Errors);

        // The next room ends this battle for the player.
        SendLobbyMessageHelper.CmdCreateRoom(room, "");
        // Read before the game runs on, so this is still the uid of the first room. Waiting for G
        // alone would succeed at once with the old battle; a greater uid proves that the player
        // has changed rooms.
        uint first = BattleService.RoomUid;
        _game.RunUntil(() => BattleService.G is not null && BattleService.RoomUid > first, 60);
        Assert.Empty(_game.Errors);

        GameModeManager.Instance.ExitGameMode();
        // A RoomUid of 0 shows that the player is in no room. Offline mode must be on again
        // afterwards.
        _game.RunUntil(() => BattleService.RoomUid == 0, 30);
        Assert.True(GameDataManager.OfflineMode.Get());
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Who_signs_in_while_playing_goes_on_under_their_own_name_and_no_secret_crosses_the_line()
    {
        Assert.True(Await(Lobby.AsyncLogInLobby()));
        Assert.StartsWith("Guest ", LobbyService.UserProfile!.NickName);

        // The password goes to the web login, and ApplyLoginSession then hands the session to the
        // running game. The test does not log in to the lobby again: the new name has to arrive by
        // itself, and UserProfile may be null until then.
        Assert.True(Await(AccountManager.Instance.RuntimeHttpLoginAsync(_anna.Email, TestServer.Password)).IsLogIn);
        AccountManager.Instance.ApplyLoginSession(_anna.Email, "Anna", isHttpSession: true);
        _game.RunUntil(() => LobbyService.UserProfile?.NickName == "Anna", 20);

        // Another player signs in on this machine.
        TestPlayer ben = SignedInGame.RunSync(() => _server.RegisterAsync("Ben"));
        Assert.True(Await(AccountManager.Instance.RuntimeHttpLoginAsync(ben.Email, TestServer.Password)).IsLogIn);
        AccountManager.Instance.ApplyLoginSession(ben.Email, "Ben", isHttpSession: true);
        _game.RunUntil(() => LobbyService.UserProfile?.NickName == "Ben", 20);

        lock (_datagrams)
        {
            // Finding the name proves that the search can see text in the recorded datagrams.
            // Without this, the two negative checks would also pass on an empty or unreadable
            // record.
            Assert.Contains(_datagrams, datagram => Holds(datagram, "Anna"));
            Assert.DoesNotContain(_datagrams, datagram => Holds(datagram, TestServer.Password));
            // The first 20 characters of the token are enough to recognise it. A shorter token
            // would make the range throw.
            Assert.DoesNotContain(_datagrams, static datagram => Holds(datagram, TokenStorage.AccessToken![..20]));
        }

        Assert.Empty(_game.Errors);
    }

    /// <summary>Missing content keeps the player out of one room, but not out of others.</summary>
    [Fact]
    public void A_vehicle_of_another_version_keeps_the_player_in_the_garage()
    {
        Assert.True(Await(Lobby.AsyncLogInLobby()));
        List<string> asked = [];
        // Collects the GUIDs that the game asks the workshop for, so the list shows whether it
        // looked for a package at all.
        EventDispatcherDelegate<WorkshopBridgeQuerySharedContent> listener = query => asked.AddRange(query.SharedContents.Select(static content => content.Guid));
        VtrEventManager.AddListener(listener);
        OneRoom room = Await(LobbyCreateRoomPayloadHelper.CreatePartyRoom(Choice(), canFire: true))!;
        // The GUID stays that of a built-in vehicle and only the version is one too high, so the
        // game has the vehicle but not this version of it.
        room.VehicleInfos[0].Version += 1;
        SendLobbyMessageHelper.CmdCreateRoom(room, "");

        // The vehicle comes with the game, so no package could provide it.
        _game.RunUntil(static () => GameDialog.Question == LocalizationManager.Get("HostHasOtherGame"), 20);
        GameDialog.Hide();
        Assert.Empty(asked);

        // The version is still raised, but the GUID is now unknown to the game. This time it must
        // ask the workshop, once and for this GUID, and must not connect to the battle.
        room.VehicleInfos[0].Guid = "tank of a package";
        SendLobbyMessageHelper.CmdCreateRoom(room, "");
        _game.RunUntil(() => asked.Count > 0, 20);
        VtrEventManager.RemoveListener(listener);
        Assert.Equal(["tank of a package"], asked);
        Assert.False(BattleKcpClientManager.Instance.IsConnected);

        // With the GUID and version restored, the same room object must open, so the two refusals
        // have left nothing that blocks the player.
        room.VehicleInfos[0].Guid = "t34_85";
        room.VehicleInfos[0].Version -= 1;
        SendLobbyMessageHelper.CmdCreateRoom(room, "");
        _game.RunUntil(() => BattleService.G is not null, 60);
    }

    /// <summary>An online battle takes priority: over a loading map at once, over an editor if the player agrees.</summary>
    [Fact]
    public void A_match_is_not_lost_while_a_map_loads_or_an_editor_is_open()
    {
        // The map is selected before anything loads. The check further down shows that a match
        // arriving during another load does not clear that selection.
        var garage = new CommonData.GarageMapInfo { mapGuid = "garage", isSelected = true };
        CommonDataManager.Instance.GetGarageMapInfoList().Add(garage);
        GarageManager.Instance.AsyncEnterGarage().Forget("The way of every player");
        _game.GoOnToGarage();
        Assert.True(Await(Lobby.AsyncLogInLobby()));
        OneRoom room = Await(LobbyCreateRoomPayloadHelper.CreatePartyRoom(Choice(), canFire: true))!;
        GameModeManager.Instance.StartGameMode(new FreeForAllGameMode());
        GameModeManager.Instance.LoadBattleScene(MapDataManager.Instance.GetMapDataByGuid("river-valley"), null);
        // The game does not run between the start of the load and this command, so the room is
        // requested while the map has only begun to load.
        SendLobbyMessageHelper.CmdCreateRoom(room, "");
        _game.RunUntil(static () => BattleService.G is not null, 120);
        Assert.True(garage.isSelected);
        GameModeManager.Instance.ExitGameMode();
        _game.GoOnToGarage();

        GameModeManager.Instance.StartGameMode(new VehicleDIYGameMode());
        _game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.VEHICLE_WORKSHOP_UI), 60);
        SendLobbyMessageHelper.CmdCreateRoom(room, "");
        // Unlike during the load above, the battle must not start by itself: the game has to ask
        // first, and the click on the confirm button lets it go on.
        _game.RunUntil(static () => GameDialog.IsAsking, 20);
        Assert.Equal(LocalizationManager.Get("LeaveEditorForBattle"), GameDialog.Question);
        _game.LetSettle();
        _game.Click(_game.View<GameDialog_ViewBinding>().ConfirmButton);
        _game.RunUntil(static () => BattleService.G is not null, 60);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void The_back_key_ends_the_wait_for_designs_and_the_next_room_opens()
    {
        KeyValueStore.Shared.Set("DISCORD_INVITE_V2", 1);   // the invitation comes once, and the key closes it first
        GarageManager.Instance.AsyncEnterGarage().Forget("The way of every player");
        _game.GoOnToGarage();
        Assert.True(Await(Lobby.AsyncLogInLobby()));
        // A vehicle made from a design has to be transferred in pieces, unlike a built-in one that
        // is named by its GUID. This gives the loading screen something to wait for.
        VehicleInfo designed = VehicleInfoManager.CreateDIYVehicleInfoFromDefine(DesignBuilder.Tank("t34_85").Design);
        OneRoom room = Await(LobbyCreateRoomPayloadHelper.CreatePartyRoom(Choice() with { VehicleInfos = [designed] }, canFire: true))!;

        // Cut the connection as soon as the loading screen offers to cancel. The download then makes no progress.
        EventDispatcherDelegate<GameMainCommonShowLoadingEvent> listener = loading =>
        {
            // Loading events without a Cancel action come from steps that the player cannot end,
            // so the connection stays up for them.
            if (loading.Cancel is null)
                return;

            // This game uploaded the design itself and still holds the pieces. Without clearing
            // them it would need no download, and there would be no wait to cancel.
            ChunkBinaryMessageManager.Instance.ClearUploadedChunks();
            _line.Target = 1;
        };
        VtrEventManager.AddListener(listener);
        SendLobbyMessageHelper.CmdCreateRoom(room, "");
        GameMainOverlay_ViewBinding overlay = _game.View<GameMainOverlay_ViewBinding>();
        _game.RunUntil(() => overlay.GiveUpButton.IsEffectivelyVisible, 20);
        _game.LetSettle();
        _game.Press(Key.Escape);
        // One second is allowed, so the key itself must end the wait rather than some timeout. The
        // player must then be in the garage with no question open.
        _game.RunUntil(() => !overlay.LoadingMask.IsVisible, 1);
        Assert.True(GarageManager.Instance.inGarage.Get());
        Assert.False(GameDialog.IsAsking);

        // The listener must go first, or it would cut the connection again as soon as the next
        // loading screen offers to cancel.
        VtrEventManager.RemoveListener(listener);
        _line.Target = _server.App.Services.GetRequiredService<LobbyHost>().Port;
        SendLobbyMessageHelper.CmdCreateRoom(Await(LobbyCreateRoomPayloadHelper.CreatePartyRoom(Choice(), canFire: true))!, "");
        _game.RunUntil(static () => BattleService.G is not null, 60);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_large_design_arrives_whole_and_a_missing_piece_is_reported_at_once()
    {
        Assert.True(Await(Lobby.AsyncLogInLobby()));
        // The fixed seed makes the bytes the same in each run. The 1,500,000 bytes must yield 15
        // hashes, one for each piece.
        byte[] design = new byte[1_500_000];
        new Random(2).NextBytes(design);
        ChunkBinary sent = Await(ChunkBinaryMessageManager.Instance.AddChunkBinary(design))!;
        Assert.Equal(15, sent.CompletedHashList.Count);

        // The game keeps the uploaded pieces for a while, so the test clears them.
        ChunkBinaryMessageManager.Instance.ClearUploadedChunks();

        // Two transfers at once, one of which needs a piece twice.
        uint first = sent.CompletedHashList[0];
        Task<ChunkBinary?> whole = ChunkBinaryMessageManager.Instance.AddChunkBinary(sent.CompletedHashList), twice = ChunkBinaryMessageManager.Instance.AddChunkBinary([first, first]);
        Assert.Equal(design, Await(whole)!.CompletedBuffer!);
        // The same hash given twice must yield the first piece twice in a row, not once, so
        // duplicates may not be merged in the result.
        Assert.Equal([.. design[..ChunkBinary.ChunkSize], .. design[..ChunkBinary.ChunkSize]], Await(twice)!.CompletedBuffer!);

        double start = _game.Host.RealNow;
        // One more than a real hash stands for a piece that the server does not have. The result
        // must be null before the timeout, which shows that the server reported the gap.
        Assert.Null(Await(ChunkBinaryMessageManager.Instance.AddChunkBinary([first + 1])));
        Assert.InRange(_game.Host.RealNow - start, 0, 14);   // the game's timeout is 15
    }

    [Fact]
    public void A_server_that_is_gone_is_named_and_the_garage_still_works()
    {
        Assert.True(Await(Lobby.AsyncLogInLobby()));
        _line.Target = 1;
        // The lobby is still connected when the target changes, so the test disconnects to force a
        // new attempt, which then finds no server.
        Lobby.DisConnect();
        double start = _game.Host.RealNow;
        Assert.False(Await(Lobby.AsyncLogInLobby()));
        // More than four seconds show that the game waited for an answer before it opened the
        // dialog.
        Assert.True(_game.Host.RealNow - start > 4);
        Assert.True(UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void A_lobby_that_was_lost_for_a_while_is_found_again_without_a_word()
    {
        Assert.True(Await(Lobby.AsyncLogInLobby()));
        _line.Target = 1;
        // Nothing closes the connection here, so the game has to notice the silence itself, which
        // can take a while. It then stays cut off for four more seconds.
        _game.RunUntil(static () => !Lobby.IsConnected, 60);
        _game.Run(4);
        _line.Target = _server.App.Services.GetRequiredService<LobbyHost>().Port;
        // The test does not call AsyncLogInLobby again. The game must reconnect and log in by
        // itself, and the next check allows no dialog on the way.
        _game.RunUntil(static () => LobbyService.LogInStage == ELogInStage.LogInSucceed, 60);
        Assert.False(GameDialog.IsAsking || UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG));
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void An_unreachable_battle_server_leads_back_to_the_garage()
    {
        Assert.True(Await(Lobby.AsyncLogInLobby()));
        OneRoom room = Await(LobbyCreateRoomPayloadHelper.CreatePartyRoom(Choice(), canFire: true))!;
        // The lobby connection is already up, so the changed address affects the connection that
        // is made for the battle.
        Lobby.ip = "127.0.0.2";
        SendLobbyMessageHelper.CmdCreateRoom(room, "");
        // Leaving the garage is awaited first. Otherwise the next wait could be met at once by a
        // garage that the player has not left yet.
        _game.RunUntil(() => !GarageManager.Instance.inGarage.Get(), 20);
        _game.RunUntil(() => GarageManager.Instance.inGarage.Get(), 20);
        _game.RunUntil(() => UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG), 5);
        Assert.Empty(_game.Errors);
    }

    /// <summary>Only many rounds reveal a leak.</summary>
    [Fact]
    public void Ten_battles_in_a_row_leave_no_room_and_nothing_else_behind()
    {
        Assert.True(Await(Lobby.AsyncLogInLobby()));
        // Kept to compare at the end: a battle may change the current game data but has to give
        // back the values from before.
        GameData rules = GameDataManager.CurGameData;
        var visits = new List<ResourceCounts>();
        for (int round = 0; round < 10; round++)
        {
            SendLobbyMessageHelper.CmdCreateRoom(Await(LobbyCreateRoomPayloadHelper.CreatePartyRoom(Choice(), canFire: true))!, "");
            _game.RunUntil(() => BattleService.G is not null, 60);
            BattleService.G!.PickVehicle("t34_85");
            _game.RunUntil(() => BattleService.G.IsMainPlayerLoaded(), 30);
            _game.Run(1);
            GameModeManager.Instance.ExitGameMode();
            _game.GoOnToGarage();
            // Each round is measured at the same point, with the garage vehicle loaded, so that a
            // load in progress does not look like growth.
            _game.RunUntil(static () => GarageManager.Instance.GetVehicle() is { IsLoaded: true }, 60);
            _game.Run(1);
            visits.Add(ResourceCounts.Take(_game, []));
        }

        // Entries that start with ResourceCounts.Process do not fail the test; growth in any other
        // entry does.
        Assert.DoesNotContain(ResourceCounts.WhatGrows(visits), static growth => !growth.StartsWith(ResourceCounts.Process));
        Assert.Equal(rules, GameDataManager.CurGameData);
        Assert.Empty(_game.Errors);

        // -1 means that no list has arrived, so the final check for 0 cannot pass without an
        // answer. The loop asks up to 30 times, two seconds apart, which gives empty rooms about a
        // minute to disappear.
        int rooms = -1;
        EventDispatcherDelegate<NetworkRoomListEvent> listener = list => rooms = list.RoomList.Count;
        VtrEventManager.AddListener(listener);
        for (int i = 0; i < 30 && rooms != 0; i++)
        {
            SendLobbyMessageHelper.CmdListRoom();
            _game.Run(2);
        }

        VtrEventManager.RemoveListener(listener);
        Assert.Equal(0, rooms);
    }

    private static StandRoomParameter Choice() => new("Evening round", "", MapDataManager.Instance.GetMapData("proving-ground")!, [TestField.Info("t34_85")], BotNumber: 2, AviationCd: 0, KillForAviation: 0);

    /// <summary>
    /// Compares UTF-8 bytes, so it finds text that lies uncut within one datagram.
    /// </summary>
    private static bool Holds(byte[] datagram, string text) => datagram.AsSpan().IndexOf(Encoding.UTF8.GetBytes(text)) >= 0;

    /// <summary>
    /// Runs the game while it waits, because blocking on the task would stop the loop that has to
    /// complete it. GetResult then throws the task's own exception if it failed.
    /// </summary>
    private T Await<T>(Task<T> task)
    {
        _game.RunUntil(() => task.IsCompleted, 60);
        return task.GetAwaiter().GetResult();
    }
}
