/*
 * Starts a server in the same process, registers two players on it, and lets the game of
 * PictureTour run as the first of them while pictures of the online screens are kept. Run prepares
 * the server and hands over to the base, which calls Show in the garage; Show signs in and walks
 * through the wanted parts. What the screens display comes from two sources: FillServer stores
 * real friends, clans and threads on the server, while rooms, reports, notices and battle messages
 * are events made up here and dispatched locally. The parts share one running game, so each closes
 * or restores what would disturb the next.
 */
using System.Numerics;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Frontend.Runtime.Impl.GameImpl.Event;
using Frontend.Runtime.Impl.GameImpl.Lobby;
using Frontend.Runtime.Impl.GameImpl.Manager;
using Frontend.Runtime.Impl.GameImpl.UI;
using Frontend.Runtime.Impl.GameImpl.UI.NetworkUdoc;
using Microsoft.Extensions.DependencyInjection;
using Network.Common;
using Network.Lobby;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Server;
using Vantrel.Tests;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Bench.Screens;

/// <summary>Signs in at a server of its own, and saves pictures of the multiplayer and community screens.</summary>
internal sealed partial class OnlinePictures : PictureTour
{
    /// <summary>
    /// Set at the start of Run, because Edition reads it when the base boots the game.
    /// </summary>
    private bool _isMobile;
    /// <summary>
    /// Server and players exist from Run on, before the base starts the tour, so the parts can use
    /// them without a null check.
    /// </summary>
    private TestServer _server = null!;
    private TestPlayer _me = null!, _friend = null!;

    public override string Name => "online";
    public override string Summary => $"pictures of rooms, chat, friends, clan and forum ({CommonOptions}, --only login,rooms,social,battle,profile,workshop, --mobile)";

    protected override bool IsPaced => true;

    protected override Edition Edition => new() { IsMobile = _isMobile ? true : null };

    /// <summary>
    /// Looked up again at each access, so no view is held after its panel has been closed and
    /// reopened.
    /// </summary>
    private static NetworkPanel_ViewBinding Lobby => PlayerHands.OpenView<NetworkPanel_ViewBinding>();

    /// <summary>
    /// The order matters: options and samples first, then server and players, then the game, which
    /// needs all of them. The base returns once the tour has ended, and the server is stopped after
    /// that.
    /// </summary>
    public override void Run(Options options)
    {
        _isMobile = options.Has("--mobile");
        string samples = Path.GetFullPath("out/samples");
        // Checked before the server starts, so that a missing folder ends the run at once. Without
        // --only every part is wanted, so a full tour needs the samples too.
        if (IsWanted(options, "workshop") && !Directory.Exists(samples))
            throw new InvalidOperationException("The workshop would stay empty. First: dotnet run --project tools/ContentBuilder -c Release -- samples");

        _server = Away(() => TestServer.StartAsync(null, "--Workshop:Samples", samples));
        _me = Away(() => _server.RegisterAsync("Änne"));
        _friend = Away(() => _server.RegisterAsync("Bob"));
        SignedInGame.Name(_server);
        try
        {
            base.Run(options);
        }
        finally
        {
            // Runs also when the tour throws. DisposeAsync yields no value but Away expects one,
            // hence the meaningless true.
            Away(async () => { await _server.DisposeAsync(); return true; });
        }
    }

    protected override async Task Show(Options options)
    {
        // The base has entered the garage by the offline button. Tokens and session of the
        // registered player are put in place here, before any part talks to the server.
        TokenStorage.SetTokens(_me.Tokens.accessToken, _me.Tokens.refreshToken);
        AccountManager.Instance.ApplyLoginSession(_me.Email, _me.Info.nickName, isHttpSession: true);

        // Rendering the garage behind the screens would only take time.
        CamManager.Instance.GetGameCamera()!.CullingMask = LayerMask.None;
        // The sequence is fixed here; --only picks parts but does not reorder them, so
        // "social,rooms" still shows the rooms first.
        if (IsWanted(options, "profile"))
            await ShowProfile();
        if (IsWanted(options, "workshop"))
            await ShowWorkshop();
        if (IsWanted(options, "rooms"))
            await ShowRooms();
        if (IsWanted(options, "battle"))
            await ShowBattle();
        if (IsWanted(options, "social"))
            await ShowSocial();
    }

    /// <summary>
    /// Blocks until the work is done, since Run is synchronous and cannot await.
    /// </summary>
    private static T Away<T>(Func<Task<T>> work) => SignedInGame.RunSync(work);

    private async Task ShowRooms()
    {
        VtrEventManager.FastDispatchEvent<NetworkBridgeOpenRoomListEvent>();
        await Keep("agreement");
        Press(Lobby.AgreeEulaButton);
        // The login goes on after the agreement is accepted. Waiting for the empty list as well
        // makes sure that the next picture shows the server's answer, before made-up rooms replace
        // it.
        await Until(() => LobbyService.LogInStage == ELogInStage.LogInSucceed && Lobby.NoRoomButton.IsVisible);
        await Keep("no-rooms");

        VehicleInfo[] tanks = [.. VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true)];
        var rooms = new NetworkRoomListEvent();
        // Nine rooms numbered 0 to 8; MakeRoom derives the special cases from the number.
        for (uint i = 0; i < 9; i++)
            rooms.RoomList.Add(MakeRoom(i, tanks));
        VtrEventManager.DispatchEvent(rooms);
        await Keep("rooms", frames: 30);
        ((NetworkRoomXmlComponent)PlayerHands.Part<NetworkRoomXmlComponent>()).ShowRoomDetail(MakeRoom(1, tanks));
        await Keep("room", frames: 30);
        // Room 1 is the one that MakeRoom gives a password, so joining it leads to the password
        // form instead of into a room.
        Press(Lobby.root.Part<Button>("room-detail-join"));
        await Keep("password");
        Press(Lobby.PasswordCloseButton);

        // The report panel is kept twice, first without entries and then after an event with one
        // report, which shows two reasons and votes of 3 to 1.
        Press(Lobby.BeReportButton);
        await Keep("no-reports", frames: 20);
        var reports = new NetworkBeReportedListEvent();
        reports.BeReporters.Add(new IndexBeReporter { Id = 1, NickName = "Eve", Reasons = { "Drives through walls", "Insults" }, AgreePlayerNumber = 3, DisagreePlayerNumber = 1 });
        VtrEventManager.DispatchEvent(reports);
        await Keep("reports");
        Press(Lobby.CloseBeReportButton);

        Press(Lobby.HostRoomButton);
        await Keep("form", frames: 20);
        NetworkCreateRoomUtil.CloseCreateRoom();
        Press(Lobby.LobbySettingButton);
        await Keep("by-number");
        NetworkSettingRoomUtil.CloseSetting();

        // The queue event comes first and the player counts follow, so that the counts meet a
        // panel that is already queueing. The queue is cancelled before the notices, which would
        // otherwise share the picture with it.
        VtrEventManager.FastDispatchEvent<NetworkMatchInQueueEvent>();
        VtrEventManager.DispatchEvent(new NetworkMatchLobbyInfoEvent { Rank13Player = 1, Rank46Player = 12, Rank1720Player = 4 });
        await Keep("queue", frames: 20);
        VtrEventManager.FastDispatchEvent<NetworkMatchCancelQueueEvent>();
        VtrEventManager.FastDispatchEvent<NetworkOldVersionEvent>();
        VtrEventManager.DispatchEvent(new NetworkMaintainEvent { StartTime = 1_800_000_000, EndTime = 1_800_007_200, Content = "A new map is coming." });
        VtrEventManager.FastDispatchEvent<NetworkRepeatedLogInEvent>();
        // Old version, maintenance and repeated login are kept in one picture. All three are put
        // away afterwards, so that they do not cover later parts.
        await Keep("notices");
        Press(Lobby.CloseVersionButton);
        Press(Lobby.CloseMaintainButton);
        Lobby.RepeatedLoginBar.IsVisible = false;
    }

    /// <summary>Shows the HUD of an online battle, without the battle.</summary>
    private async Task ShowBattle()
    {
        // Offline mode is off just for this part. It is switched on again at the end, when the
        // garage is back too, as the social part starts from there.
        GameDataManager.OfflineMode.Set(false);
        UDocUIEnum[] screens = [UDocUIEnum.GAME_MODE_PANEL, UDocUIEnum.STANDARD_WAR_PANEL, UDocUIEnum.NET_REPORT_REPLAY_PANEL];
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.GARAGE_PANEL);
        foreach (UDocUIEnum screen in screens)
            UDocUIManager.Instance.ShowGameComponentUI(screen);
        // The events below are sent once, and the chat button is looked up in an open view, so all
        // three screens have to be there first.
        await Until(() => screens.All(UDocUIManager.Instance.IsUIShown));
        VtrEventManager.DispatchEvent(new BattleChatReceiveEvent { Message = "Bob: I take the left side. Somebody should look after the bridge, they have been there before." });
        VtrEventManager.DispatchEvent(new BattleChatReceiveEvent { Message = "Ann: Follow me", IsTacticAction = true });
        Camera eye = CamManager.Instance.GetGameCamera()!;
        // The text is pinned to a point in the world. Twenty units straight ahead of the camera
        // puts it inside the picture wherever the camera stands.
        VtrEventManager.DispatchEvent(new BattlePopTextEvent { Message = "Attack here", WorldPosition = eye.Transform.Position + eye.Transform.Forward * 20 });
        VtrEventManager.DispatchEvent(new StandardWarPickBarEvent { IsVisible = true, VehicleList = [.. VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true).Take(3)] });
        VtrEventManager.DispatchEvent(new NetReportReplaySetDataEvent { NickName = "Eve", IsShowBan = true });
        Press(PlayerHands.OpenView<GameModePanel_ViewBinding>().ChatOpenButton);
        await Keep("battle", frames: 20);
        foreach (UDocUIEnum screen in screens)
            UDocUIManager.Instance.RemoveUI(screen);
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.GARAGE_PANEL);
        GameDataManager.OfflineMode.Set(true);
    }

    /// <summary>
    /// Builds a room from its number alone, so the same number gives the same room in the list and
    /// in the detail view. Room 1 has a password, room 2 an overlong name, room 3 a map version one
    /// above the local one, and even numbers have no description.
    /// </summary>
    private static IndexOneRoom MakeRoom(uint number, VehicleInfo[] tanks)
    {
        // The number wraps around the maps: with four maps, room 5 gets maps[1]. A missing or
        // empty list falls back to a blank MapData.
        MapData map = MapDataManager.Instance.GetMapList(MapData.Mode.InfiniteMode) is { Count: > 0 } maps ? maps[(int)number % maps.Count] : new MapData();
        var room = new IndexOneRoom
        {
            RoomUid = 1000 + number,
            RoomInfo = new RoomMiscInfo { RoomName = number == 2 ? "Eine sehr lange Bezeichnung für einen Raum, die nicht in die Zeile passt" : $"Room of player {number}", RoomDescription = number % 2 == 0 ? "" : "No artillery, please" },
            MapInfo = new MapMiscInfo { Guid = map.GetGuid(), Version = map.version + (number == 3 ? 1u : 0), DefaultDisplayName = "?" },
            BattleMode = (EBattleMode)(1 + number % 4),
            PlayerNumber = number,
            MaxPlayerNumber = 16,
            HasPassword = number == 1
        };
        // Higher numbers start later in the list and take more: room 2 skips two tanks and takes
        // up to nine. The count is read before the tank is added, so it is 1 for the second tank,
        // whose version becomes one higher than the local one.
        foreach (VehicleInfo tank in tanks.Skip((int)number).Take(3 + 3 * (int)number))
            room.VehicleInfos.Add(new VehicleMiscInfo { Guid = tank.GetLoadGUID(), Version = tank.GetVersion() + (room.VehicleInfos.Count == 1 ? 1u : 0), DefaultDisplayName = tank.GetDisplayName(), Rank = tank.GetRank() });
        return room;
    }

    private async Task ShowSocial()
    {
        // The data has to be on the server before the panel opens, so that the tabs find it when
        // they load.
        await Work.RunIO(_ => FillServer());
        PlayerHands.Part<NetworkOverlapXmlComponent>().ShowSocialPanel();
        await Until(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.SOCIAL_PANEL));
        SocialPanel_ViewBinding view = PlayerHands.OpenView<SocialPanel_ViewBinding>();
        await Keep("chat-empty");
        // Two short messages and one that must wrap. Each is added to the manager before the
        // event, which itself carries no message.
        foreach (string text in new[] { "Anybody for a round?", "On my way!", "We still need somebody who repairs. The map is Gull Harbour, and there are five bots on each side, so bring something that reaches far." })
        {
            // Without any crew the guid is empty, but at least one flag has to exist.
            NetworkChatManager.Instance.AddContext(new NetworkChatContext(1, "Bob", text, EGlobalChatType.EGlobalChatTypeText, default, null, CrewManager.Instance.GetCrews().FirstOrDefault()?.guid ?? "", 0, FlagManager.Instance.GetFlags()[0].guid));
            VtrEventManager.FastDispatchEvent<NetworkReceiveGlobalChatEvent>();
        }

        // A link message has no text; its room travels as serialized content. Room 5 is also the
        // one in which FillServer reports Bob.
        NetworkChatManager.Instance.AddContext(new NetworkChatContext(2, "Ann", "", EGlobalChatType.EGlobalChatTypeMagicLink, EMagicLinkType.EMagicLinkTypeRoom,
            Wire.Write(new RoomMagicLinkContent { RoomUid = 5, RoomMiscInfo = new RoomMiscInfo { RoomName = "Ann's room", RoomDescription = "Friendly fire is off" } }), "", 0, ""));
        VtrEventManager.FastDispatchEvent<NetworkReceiveGlobalChatEvent>();
        await Keep("chat", frames: 20);

        await ShowTab(view.FriendsTab, "friends");
        // Bob is the one friend whose request FillServer accepts, so this button belongs to his
        // row.
        Press(view.FriendList.Part<Button>("friend-chat-btn"));
        // Opening the chat is not enough: the messages are sent after the socket connection has
        // delivered its greeting.
        await Until(() => SocketIOManager.Hello is not null);
        await SocialChatApi.SendFriendAsync(_friend.Id, "Hello Bob, are you there?");
        await SocialChatApi.SendFriendAsync(_friend.Id, "I have opened a room for us.");
        await Keep("friend-chat", frames: 20);
        Press(view.FriendChatBackButton);
        // Eve's request is still open, since FillServer does not accept it, and fills this list.
        Press(view.FriendRequestsSubTab);
        await Keep("friend-requests", frames: 30);
        await ShowTab(view.ClanTab, "clan");
        await ShowTab(view.SocialAccountTab, "account");
        Press(view.CheckInButton);
        await Keep("account-checked-in", frames: 30);
        await ShowTab(view.CommunityTab, "forum");
        await ShowTab(view.EventsTab, "events");
    }

    /// <summary>
    /// Waits 30 frames instead of the default 5, because a tab may first have to fetch its content
    /// from the server.
    /// </summary>
    private async Task ShowTab(Button tab, string name)
    {
        Press(tab);
        await Keep(name, frames: 30);
    }

    /// <summary>
    /// Later steps build on earlier ones: Bob asks before the request is accepted, and founds the
    /// clan before the player can join it.
    /// </summary>
    private async Task FillServer()
    {
        await _friend.PostAsync<object>(WebPaths.FriendRequest, new TargetIdRequest { targetId = _me.Id });
        await _me.PostAsync<object>(WebPaths.FriendAccept, new RequesterIdRequest { requesterId = _friend.Id });
        TestPlayer stranger = await _server.RegisterAsync("Eve");
        await stranger.PostAsync<object>(WebPaths.FriendRequest, new TargetIdRequest { targetId = _me.Id });
        await _friend.PostAsync<object>(WebPaths.OnlinePing, new OnlinePingRequest { userId = _friend.Id, roomId = 5 });

        // Clans and forum are written through the server's own services rather than by web
        // requests. The scope has to live until the last call, as it owns the services taken from
        // it.
        await using AsyncServiceScope scope = _server.App.Services.CreateAsyncScope();
        Clans clans = scope.ServiceProvider.GetRequiredService<Clans>();
        await clans.FoundAsync(_friend.Id, "Wolves", "We howl at night, and drive by day.", "#336699");
        // The server is new for this run and Wolves is the clan founded on it, so the first
        // recommendation is taken without a search.
        await clans.JoinAsync(_me.Id, (await clans.RecommendAsync(_me.Id))[0].id);
        Forum forum = scope.ServiceProvider.GetRequiredService<Forum>();
        await forum.WriteAsync(_friend.Id, "vehicles", new Dictionary<string, string> { ["en-US"] = "Which tank for Gull Harbour?" }, "I have tried the Hummel, but it hits nothing behind the houses. What do you take there, and with which shells?", "");
        await forum.WriteAsync(_me.Id, "bugs", new Dictionary<string, string> { ["en-US"] = "My tank drives backwards" }, "Since this morning.", "");
    }
}
