/*
 * Carries out the commands that a test sends to a headless game, and lets the game play on between
 * them. The input loop passes the words of a line to Do and runs the game until the task has
 * ended; while no line waits, it calls GoOn again and again. Both work on the queue of vehicles:
 * "fight" fills it, "leave" empties it, and GoOn fights only while it holds something. Listeners
 * and GoOn collect scores, results and notices meanwhile, and "report" joins them with the present
 * state of the battle.
 */
using System.Globalization;
using Frontend.Runtime;
using Frontend.Runtime.Impl.GameImpl.AutoOB;
using Frontend.Runtime.Impl.GameImpl.Battle;
using Frontend.Runtime.Impl.GameImpl.Helper.Message;
using Frontend.Runtime.Impl.GameImpl.Helper.Payload;
using Frontend.Runtime.Impl.GameImpl.Lobby;
using Frontend.Runtime.Impl.GameImpl.Manager;
using Frontend.Runtime.Impl.WorkshopImpl;
using GServerSharedLibs.Interface;
using Network.Lobby;
using Vantrel.Core;
using Vantrel.Core.DebugServer;
using Vantrel.Engine;
using Vantrel.Tests;
using Vantrel.Tests.LongRuns;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Player;

/// <summary>The commands that a test can send to a player.</summary>
internal sealed class Commands
{
    private readonly HeadlessGame _game;
    private readonly RestlessPlayer _hands;
    /// <summary>
    /// No command clears this list, so each report repeats the notices of earlier battles.
    /// </summary>
    private readonly List<string> _notices = [];
    /// <summary>
    /// The vehicle at the front is picked next. An empty queue means that the player does not
    /// fight.
    /// </summary>
    private readonly Queue<string> _ownVehicles = new();
    private string _score = "", _result = "";

    public Commands(HeadlessGame game)
    {
        _game = game;
        // Each player is a process of its own, so the process id gives players that run at the
        // same time different seeds.
        _hands = new RestlessPlayer(game, new Rand((ulong)Environment.ProcessId));
        VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(end => _result = $"{(end.IsVictory ? "won" : "lost")}, {end.Kills} kills, {end.Damage} damage");
        // Puts the red team first for players of both sides, so that their reports can be
        // compared. If red leads 5 to 3, a red player gets 5 as friend and 3 as enemy score; an
        // opponent gets 3 and 5 and swaps them. Both note "5, 3".
        VtrEventManager.AddListener<GameModeUpdateGameScoreEvent>(score => _score = GameDataManager.PlayerTeam == TeamManager.Team.red
            ? $"{score.FriendTeamScore}, {score.EnemyTeamScore}"
            : $"{score.EnemyTeamScore}, {score.FriendTeamScore}");
    }

    /// <summary>
    /// The patterns compare the first word and the number of words; a ".." takes the rest, which
    /// may be nothing. As the method is async, whatever it throws ends up in the task, and the
    /// input loop prints it as a failed answer instead of ending the player.
    /// </summary>
    public async Task<string> Do(string[] words)
    {
        switch (words)
        {
            case ["login"]:
                return await LobbyKcpClientManager.Instance.AsyncLogInLobby() ? LobbyService.UserProfile!.NickName : "";

            case ["create", var mode, var bots, var map, .. var vehicles]:
                await Create(mode, uint.Parse(bots, CultureInfo.InvariantCulture), map, vehicles);
                return "";

            case ["queue", var map, .. var vehicles]:
                SendLobbyMessageHelper.CmdJoinMatch(VehicleInfoManager.Instance.ResolveVehicleGuids(vehicles), FindMap(map));
                return "";

            case ["join", var room, .. var password]:
                SendLobbyMessageHelper.CmdJoinRoom(uint.Parse(room, CultureInfo.InvariantCulture), password.FirstOrDefault(""));
                return "";

            case ["pick", var vehicle]:
                BattleService.G!.PickVehicle(vehicle);
                return "";

            case ["fight", .. var vehicles]:
                // A new list replaces the old one. Without vehicles, the command makes the player
                // stop fighting.
                _ownVehicles.Clear();
                foreach (string vehicle in vehicles)
                    _ownVehicles.Enqueue(vehicle);
                return "";

            case ["room-of", var friend]:
                // -1 stands both for no answer and for an answer without results.
                return $"{(await AccountManager.Instance.QueryOnlineStatus([friend]))?.results.FirstOrDefault()?.roomId ?? -1}";

            case ["subscribe", var package]:
                await Subscribe(package);
                return "";

            case ["tokens", var access, var refresh]:
                TokenStorage.SetTokens(access, refresh);
                AccountManager.Instance.ApplyLoginSession(null, null, isHttpSession: true);
                return "";

            case ["accuse", var player]:
                SendBattleMessageHelper.CmdReportUser(uint.Parse(player, CultureInfo.InvariantCulture), "flies a tank");
                return "";

            case ["watch", var report]:
                SendLobbyMessageHelper.CmdWatchBeReportedUser(uint.Parse(report, CultureInfo.InvariantCulture));
                return "";

            case ["condemn"]:
                VtrEventManager.FastDispatchEvent<NetReportReplayAgreeBanEvent>();
                return "";

            case ["leave"]:
                // Otherwise GoOn would pick a vehicle again in the next battle.
                _ownVehicles.Clear();
                GameModeManager.Instance.ExitGameMode();
                return "";

            case ["garage"]:
                try
                {
                    // Only a timeout is tried again. Other exceptions, and a second timeout, make
                    // the command fail.
                    _game.GoOnToGarage();
                }
                catch (TimeoutException)
                {
                    // Try once more: on a machine that runs eight games, a click may come too early.
                    _game.GoOnToGarage();
                }
                return "";

            case ["start"]:
                await GarageManager.Instance.AsyncEnterGarage();
                return "";

            case ["observe"]:
                AutoOBService.Toggle();
                return "";

            case ["console", .. var line]:
                return $"{GameLog.ExecuteCommand(string.Join(' ', line))}";

            case ["ask", var question]:
                // The server has to be enabled before it is asked. The await returns to the input
                // loop, which runs the game until the answer has come.
                RuntimeDebugServer.SetEnabled(true);
                using (var program = new HttpClient(new SocketsHttpHandler { UseProxy = false }))
                    return await program.GetStringAsync($"http://127.0.0.1:{GameDebugServer.Port}/{question}");

            case ["online"]:
                return $"{NetworkGameRoot.IsValid}";

            case ["report"]:
                return WebJson.Write(Report());

            case ["quit"]:
                return "";

            default:
                // Also reached by known commands with a wrong number of words, such as "pick"
                // without a vehicle.
                throw new ArgumentException(string.Join(' ', words));
        }
    }

    /// <summary>Plays on for a moment. Called until there is a command. The player's vehicles take turns.</summary>
    public void GoOn()
    {
        // Looks on each pass, also outside battles, since a toast may be gone when a report is
        // asked for.
        NoteNotices();
        if (_ownVehicles.Count == 0 || IService<BattleService>.Registered?.GameMode is not { } battle || GameModeManager.Instance.IsBattleResulted)
        {
            _hands.LetGoOfAll();
            _game.Run(0.02f);
        }
        else if (battle.IsMainPlayerLoaded())
        {
            _hands.Act();
        }
        else
        {
            // A vehicle that is still loading is already on the field.
            if (!GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? me) || me.Vehicle is not { IsDestroyed: false, IsGone: false })
            {
                // The vehicle moves to the back only after the pick, so a pick that throws keeps
                // its turn. With A and B in the queue, A is picked first, then B, then A again; a
                // single vehicle is picked each time.
                battle.PickVehicle(_ownVehicles.Peek());
                _ownVehicles.Enqueue(_ownVehicles.Dequeue());
            }

            // Runs 150 times as long as an idle pass, which gives the picked vehicle time to load
            // before the next look. Commands wait that long too.
            _game.Run(3);
        }
    }

    private void NoteNotices()
    {
        if (!UDocUIManager.Instance.IsUIShown(UDocUIEnum.GAME_DIALOG))
            return;

        GameDialog_ViewBinding view = _game.View<GameDialog_ViewBinding>();
        foreach (string? notice in (string?[])[view.Toast.IsVisible ? view.ToastLabel.Text : null, GameDialog.Question])
        {
            // Toast and question can be on view together, and are seen again on each pass.
            // Compared with the last entry alone, they would alternate: with A and B noted, A
            // differs from B and would be added again. A text is noted anew once two others have
            // followed it.
            if (notice is not null && !_notices.TakeLast(2).Contains(notice))
                _notices.Add(notice);
        }
    }

    /// <summary>Subscribes to a package as soon as the game knows it from the workshop. Returns when it has arrived.</summary>
    private static async Task Subscribe(string package)
    {
        WorkshopService workshop = WorkshopService.Instance;
        // The lookup below needs the key, so the map must know the package first. There is no time
        // limit here.
        await Frame.Until(() => workshop.ModPackageInfoMap.ContainsKey(package));
        await workshop.Remote.SubscribeAsync(workshop.ModPackageInfoMap[package]);
        // The end of the request is not yet the arrival. A package that waits for its installation
        // counts as arrived.
        await Frame.Until(() => workshop.Subs.TryGet(package, out WorkshopSubscribeInfo? info)
            && info.subscriptionStage is WorkshopSubscriptionStage.PendingInstall or WorkshopSubscriptionStage.Installed);
    }

    private static MapData FindMap(string name) => MapDataManager.Instance.GetMapData(name) ?? throw new ArgumentException($"there is no map '{name}'");

    private static async Task Create(string mode, uint bots, string map, string[] vehicles)
    {
        var choice = new StandRoomParameter("Test", "", FindMap(map),
            VehicleInfoManager.Instance.ResolveVehicleGuids(vehicles), bots, AviationCd: 0, KillForAviation: 0);
        // Zones need the configuration of the chosen map as well; First throws if the map has
        // none.
        OneRoom? room = mode switch
        {
            "war" => await LobbyCreateRoomPayloadHelper.CreateTotalWarRoom(choice, isEndless: false, isPve: false),
            "party" => await LobbyCreateRoomPayloadHelper.CreatePartyRoom(choice, canFire: true),
            "zones" => await LobbyCreateRoomPayloadHelper.CreateCaptureZoneRoom(choice, new CaptureZoneRoomParameter(ConfigAPI.GetCaptureZoneConfigs().First(config => config.mapGuid == choice.MapData.GetGuid()).guid)),
            _ => throw new ArgumentException(mode)
        };
        SendLobbyMessageHelper.CmdCreateRoom(room!, "");
    }

    private PlayerReport Report()
    {
        // These values can be read without a battle. Kills and damage are sums over all lives, and
        // a zone that is not completely captured shows the team "none". Reading the network work
        // also resets it, so each report covers just the time since the last one.
        var report = new PlayerReport
        {
            Errors = [.. _game.Errors],
            Score = _score,
            Result = _result,
            Kills = AchievementManager.Instance.GetBattleResult().Sum(static life => life.destroyVehicleList.Count),
            Damage = AchievementManager.Instance.GetBattleResult().Sum(static life => life.damageList.Sum()),
            Notices = _notices,
            Zones = [.. CaptureZoneManager.Instance.GetCaptureZoneInfos().Select(static zone => $"{zone.zoneName}: {(zone.IsComplete() ? zone.capturingTeam : TeamManager.Team.none)}")],
            IsInGarage = GarageManager.Instance.inGarage.Get(),
            IsObserving = GameDataManager.isAutoOB,
            IsInLobby = LobbyService.LogInStage == ELogInStage.LogInSucceed,
            IsResulted = GameModeManager.HasActiveGameMode && GameModeManager.Instance.IsBattleResulted,
            Room = BattleService.RoomUid,

            // Excludes the pool's threads, whose number depends on the load.
            Threads = System.Diagnostics.Process.GetCurrentProcess().Threads.Count - ThreadPool.ThreadCount,
            At = (DateTime.UtcNow - DateTime.UnixEpoch).TotalSeconds,
            NetworkWork = NetworkProfiler.ReadAndReset()
        };
        foreach (TeamInfo fighter in GameModeManager.Instance.GetBattlePlayerList().Select(TeamInfo.Of))
            report.Teams[$"{fighter.PlayerUid} {fighter.NickName}"] = $"{fighter.TotalDestroyed} kills, {fighter.TotalDamage} damage";
        // Without a battle, the values set below keep their defaults.
        if (IService<BattleService>.Registered?.GameMode is not { } battle)
            return report;

        report.IsInBattle = true;
        report.Self = battle.PlayerEntityManager.GetPlayerEntities().FirstOrDefault(static player => player.IsSelf())?.GetPlayerId() ?? 0;
        report.IsHost = battle.PlayerEntityManager.IsLogicHostPlayer();
        report.IsDriving = battle.IsMainPlayerLoaded();
        report.Time = battle.GetNetworkTime();
        report.Players = battle.PlayerEntityManager.GetPlayerEntities().Count;
        foreach (AbstractClientBattleVehicleEntity entity in battle.VehicleEntityManager.GetVehicleEntities())
        {
            // A vehicle that is not valid is still listed, but with place, speed and hit points of
            // 0; look at IsAlive before using them.
            System.Numerics.Vector3 place = entity.IsVehicleValid() ? entity.Vehicle!.GetPosition() : default;
            report.Vehicles.Add(new VehicleReport
            {
                Id = entity.GetVehicleId(),
                Player = entity.GetControllerPlayerId(),
                Guid = entity.GetVehicleInfo().VehicleGuid,
                IsAlive = entity.IsVehicleValid(),
                IsDrivenHere = entity.IsLocalControl(),
                Hp = entity.IsVehicleValid() ? entity.Vehicle!.basePawn!.hp.Get() : 0,
                Modules = entity.IsVehicleValid() ? BrokenModulesOf(entity.Vehicle!) : "",
                X = place.X,
                Y = place.Y,
                Z = place.Z,
                Speed = entity.IsVehicleValid() ? entity.Vehicle!.GetRigidbody()!.Velocity.Length() : 0
            });
        }

        return report;
    }

    /// <summary>
    /// Numbers the modules before it filters them, so that the number is the place in the vehicle's
    /// list: if only the last of three modules is not good, the text begins with "2:".
    /// </summary>
    private static string BrokenModulesOf(BaseInitSystem vehicle) => string.Join(' ', (vehicle.ModuleManager?.InternalModules ?? [])
        .Select(static (module, index) => (index, State: module.Component!.GetModuleState()))
        .Where(static module => module.State != InternalModuleState.Good).Select(static module => $"{module.index}:{module.State}"));
}
