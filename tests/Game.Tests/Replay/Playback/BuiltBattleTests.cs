/*
 * Builds a map, a tank and a Lua game mode, fights a short battle with them and plays its replay.
 * The content is written to the test's home first, and the game restarts before the battle, which
 * then finds map, tank and mode by name. The bot's death ends the battle through a callback in the
 * mode's own script. Before the replay, the tank is removed and another map takes the same name,
 * so the checks during playback show whether the replay brings its own content.
 */
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.Replay;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.MapWorkshop;
using Vantrel.Tests.Workshop;
using Xunit;

namespace Vantrel.Tests.Replays;

/// <summary>A map, a vehicle and a mode of players, all in one battle.</summary>
public sealed class BuiltBattleTests
{
    /// <summary>
    /// The scene, the battle UI and the choice of a vehicle follow one another through callbacks,
    /// since a later step needs the earlier one loaded. Both sides get the chosen vehicle; the loss
    /// of the player's counts as defeat, that of the bot's as victory.
    /// </summary>
    private const string Map = "Little Meadow", Tank = "Mongrel", Mode = $$"""
        local M = GameMode()
        M.modName = "Meadow fight"

        function M:OnStartMode()
          ModeAPI.LoadBattleScene(MapAPI.GetMapDataByGuid("{{Map}}"), function()
            ModeAPI.LoadBattleUI(function()
              TeamAPI.SetPlayerTeamAsRedTeam()
              ModeAPI.RegisterPickVehicleCallBack(function(pick) self:Begin(pick.VehicleInfo) end)
              ModeAPI.ShowPickVehicleUI(true)
            end)
          end)
        end

        local function spawn(player, vehicle, onLost)
          ModeAPI.AddBattlePlayer(player)
          player.OnVehicleDestroyed:AddListener(onLost)
          PointAPI.AsyncSpawn(ESpawnPointType.OnGround, player:GetTeam(), function(point)
            player:CreateVehicle(vehicle, point.Position, point.Rotation)
          end)
        end

        function M:Begin(vehicle)
          spawn(BattlePlayerAPI.CreateOfflineMainPlayer(), vehicle, function() ModeAPI.ShowVictoryOrDefeat(false) end)
          local bot = BattlePlayerAPI.CreateOfflineBotPlayer(1, "Bot")
          bot.BotTeam = Team.blue
          spawn(bot, vehicle, function() ModeAPI.ShowVictoryOrDefeat(true) end)
        end

        return M
        """;

    [Fact]
    public void A_built_tank_fights_on_a_built_map_in_a_mode_from_a_mod_and_again_in_the_replay()
    {
        using var home = new MapHome();
        MapDIYGameMode workshop = home.Enter();
        home.BuildField();
        Assert.True(workshop.SaveMapChecked(Map, overwrite: false).Ok);
        home.Leave();

        DIYUserDefined design = DesignBuilder.Tank("panther_g", "tiger_e").Design;
        design.definedName = Tank;
        Assert.True(home.Ask(UserDIYDataManager.Instance.SetDIYUserDefined(design, isCreateThumbnail: false, overwriteWithoutConfirm: true)));
        // Two levels up from this folder is the root of the mod, where the files that describe it
        // go, hence the pairs of dots in the paths below.
        string modes = Directory.CreateDirectory(Path.Combine(ResourceConsts.GetModDir().FullName, "Meadow-lua", "user", "mode")).FullName;
        File.WriteAllText(Path.Combine(modes, "meadow.lua"), Mode);
        File.WriteAllText(Path.Combine(modes, "..", "..", "Me-meadow.lua"), "");
        File.WriteAllText(Path.Combine(modes, "..", "..", "package.json"), """{ "guid": "test.meadow", "modName": "Meadow", "modVersion": 1, "buildTarget": "Universal" }""");
        File.WriteAllText(Path.Combine(modes, "..", "..", "Meadow.luaentry"), """{ "authorName": "Me", "baseName": "meadow" }""");
        home.Restart();

        Recording.Choose(EReplayOption.replay_performance);
        PlayerGameData.SelectedVehicleInfo = VehicleInfoManager.Instance.GetVehicleInfoByName(Tank, checkKey: false);
        // Single throws if the script did not load or loaded twice. The name it looks for is the
        // script's own modName, not the one in package.json.
        GameModeManager.Instance.StartGameMode(new LuaGameMode { GameMode = LuaScriptableModManager.Instance.gameModeModList.Single(static mode => mode.modName == "Meadow fight") });
        home.Game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL) && !BattleSteps.IsShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 60);
        Assert.Equal(Map, MapDataManager.Instance.currentMap!.GetGuid());
        home.Game.Deploy();
        // The script adds a player before the vehicle has a spawn point, so a count of two does
        // not yet mean two tanks.
        home.Game.RunUntil(static () => BattleSteps.Players.Count == 2 && BattleSteps.Players.TrueForAll(static player => player.IsAlive), atMostSeconds: 60);
        Assert.All(BattleSteps.Players, static player => Assert.Equal(Tank, player.Vehicle!.VehicleName));
        BattleSteps.LockAllVehicles();
        home.Game.RunRecorded(5);
        // The bot is the one player who is not local. His loss runs the script's victory callback,
        // which leads to the result checked below.
        BattleSteps.Players.Single(static player => !player.IsLocalPlayer()).Kill();
        home.Game.RunRecorded(1);
        Assert.True(GameModeManager.Instance.IsBattleResulted);
        home.Leave();

        // A viewer without this tank, and with another map of this name, sees the same.
        MapDataManager.Instance.AddPersistentDIYMap(new DIYMapUserDefined { definedName = Map });
        VehicleInfoManager.Instance.RemovePersistentDIYVehicle(Tank);
        RecordedBattle.PlayToItsEnd(home.Game, replay =>
        {
            home.Game.RunUntil(() => replay.Vehicles.Vehicles.Count() == 2, atMostSeconds: 5);
            Assert.All(replay.Vehicles.Vehicles, static unit => Assert.Equal(Tank, unit.Vehicle.VehicleName));
            // The map added above was given a name and nothing else, so rules in the current map
            // tell that the built one was loaded.
            Assert.NotEmpty(((DIYMapData)MapDataManager.Instance.currentMap!).userDefined.rules);
        });
        Assert.Empty(home.Game.Errors);
    }
}
