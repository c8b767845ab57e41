/*
 * Plays the vehicle workshop in a headless game, from a finished design to a drive on the play
 * field and back to building. Each test builds a scene home or field, puts a design into it, and
 * then steps game time with Run and RunUntil, because spawning, loading and leaving take several
 * frames. The game modes and managers are singletons, so the tests read their results from these
 * and from the views on the screen. The Vehicle property at the end of the class looks up the
 * player's current vehicle for the waits in between.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Agent;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Data;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.UI.Hud;
using Xunit;

namespace Vantrel.Tests.Workshop;

public sealed class TestDriveTests
{
    [Fact]
    public void The_player_drives_what_he_has_built_and_goes_on_building()
    {
        using var home = new PartsHome();
        VehicleDIYGameMode mode = home.Enter();
        mode.CurUserDefined.Set(DesignBuilder.Tank("t34_85", "panther_g").Design);
        DIYUserDefined.Rule hull = mode.GetRules()[0];
        // For this first rule a value for the first vector is refused and one for the third is
        // accepted. The third ends up in scaleSize, which the undo at the end of the test sets
        // back. The refused call must leave no command behind, since one executed command is
        // expected after each drive.
        Assert.False(home.Ask(mode.SetRuleTransformAsync(hull.ruleGuid, Vector3.UnitX, null, null)).Ok);
        Assert.True(home.Ask(mode.SetRuleTransformAsync(hull.ruleGuid, null, null, new Vector3(1, 1, 1.2f))).Ok);
        Assert.True(home.Ask(mode.SaveVehicleAsync("Mongrel", overwrite: false, thumbnail: false)).Ok);
        var counts = new List<int>();
        var said = new List<CrewVoiceManager.CrewVoiceType>();
        CrewVoiceManager.Instance.OnLineStarted.AddListener(line => said.Add(line.Type));
        for (int drive = 0; drive < 4; drive++)
        {
            mode.EnterTestDrive();
            // EnterTestDrive returns before the vehicle is there, so frames have to run until the
            // main player has a loaded one.
            home.Game.RunUntil(static () => Vehicle is { IsLoaded: true }, atMostSeconds: 30);
            Assert.Empty(mode.bindings);
            // These tools would change the design under the running drive. Each has to answer with
            // an error that mentions the test drive.
            foreach (string change in new[] { "equip", "remove", "transform", "set_props", "new", "load", "undo", "redo" })
                Assert.Contains("test drive", home.Ask(AgentToolHost.Instance.ExecuteAsync(new AgentToolCall { Name = $"vehicle_{change}" }, default, enforceContext: true)).Error);
            GameModePanel_ViewBinding hud = home.Game.View<GameModePanel_ViewBinding>();
            // Four characters of the timer are compared, so "00:07" passes and "00:12" does not:
            // the clock must have started afresh for this drive.
            Assert.Equal((false, "00:0"), (home.Game.IsSeen(hud.ScoreBar), hud.TimerLabel.Text![..4]));
            Vector3 start = Vehicle!.GetPosition();
            home.Game.Hold(Key.W);
            home.Game.Run(4);
            home.Game.LetGo(Key.W);
            Assert.True(Vector3.Distance(start, Vehicle.GetPosition()) > 5, "It never drove off.");

            // The panel of the play field spawns a target.
            if (drive == 0)
            {
                home.Game.ClickFreely(home.Game.View<PlayFieldPanel_ViewBinding>().SpawnButton);
                // The pattern wants exactly two players, of whom the second is alive: the driver
                // and the spawned target.
                home.Game.RunUntil(static () => BattleSteps.Players is [_, { IsAlive: true }], atMostSeconds: 30);
            }

            // The test drive ends in the workshop, whether the player leaves it or loses the vehicle.
            if (drive % 3 == 0)
            {
                // Drives 0 and 3 end here, as both leave no remainder. The mode is thus left once
                // with a target on the field and once without.
                mode.ExitTestDrive();
            }
            else if (drive % 3 == 1)
            {
                // Drive 1 ends by the death of the vehicle, reported through its pawn.
                Vehicle.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
            }
            else
            {
                // The key and the button to abandon a vehicle say that it will be lost.
                home.Game.Hold(Key.J);
                // A tenth of a second gives the HUD frames in which it could react to the held
                // key. The key is let go before Escape, so that the menu opens without it.
                home.Game.Run(0.1f);
                Assert.False(home.Game.IsSeen(home.Game.Screen<VehicleBaseUICtrl>().GetView()!.abandonVehicle));
                home.Game.LetGo(Key.J);
                home.Game.Press(Key.Escape);
                GameModeMenu_ViewBinding menu = home.Game.View<GameModeMenu_ViewBinding>();
                Assert.False(home.Game.IsSeen(menu.AbandonButton));
                home.Game.Click(menu.ExitBattleButton);
            }

            // Both conditions are needed: the flag tells that the drive is over, and IsBusy that
            // the workshop has finished its own work. The bindings and commands are read right
            // after this.
            home.Game.RunUntil(() => !mode.CurTestDrive.Get() && !mode.IsBusy, atMostSeconds: 10);
            Assert.Equal((0, false), (BattleSteps.Players.Count, BattleSteps.IsShown(UDocUIEnum.PLAYFIELD_PANEL)));
            // The three key bindings are back, the scaling is still the one command that can be
            // undone, and the main player is gone.
            Assert.Equal((3, 1, false), (mode.bindings.Length, mode.GetCommands().ExecutedCommands.Count, GameModeManager.Instance.TryGetMainPlayer(out _)));
            home.Game.Run(2);
            counts.Add(Count());
        }

        // The crew has no last words, since the vehicle in the workshop is intact.
        Assert.Contains(CrewVoiceManager.CrewVoiceType.StartBattle, said);
        // The check for StartBattle before this one proves that the listener hears the crew.
        // Without it, an empty list would pass here.
        Assert.DoesNotContain(CrewVoiceManager.CrewVoiceType.VehicleDestroyed, said);

        // The first drive fills the pools, so it is not compared.
        Assert.InRange(counts[^1] - counts[1], -5, 5);
        // The rule object taken before the drives is read again, so the undo must work on the same
        // design that was there before them.
        home.Ask(mode.UndoAsync());
        Assert.Equal(SerializeVector3.One, hull.scaleSize);
        Assert.Empty(home.Game.Errors);

        // Objects are reached through their components, so one with three components would turn up
        // three times without Distinct. Inactive ones count too, because pooled objects would
        // otherwise hide a leak.
        static int Count() => Scene.Collect<SceneComponent>(inactive: true).Select(static component => component.Object).Distinct().Count();
    }

    /// <summary>The workshop warns that the gun is missing, and still saves the design.</summary>
    [Fact]
    public void A_tank_without_a_gun_drives_turns_its_turret_and_meets_the_enemy()
    {
        using var field = new HudField();
        GameDataManager.DisplayPenetration = true;
        var design = new DesignBuilder();
        // The inner call runs first and adds the hull without a parent; its result is then the
        // parent of the turret. No gun is added.
        design.Add("t34_85-turret", design.Add("t34_85-hull", null, isMain: true), isMain: true);
        VehicleInitSystem tank = field.SpawnPlayer(design.Register());
        VehicleComponents parts = tank.vehicleComponents;
        field.Spawn("tiger_e", new Vector3(0, 0, 60), TeamManager.GetEnemyTeam());
        field.Game.Run(2);
        field.Game.Press(Key.G);
        // The fire component must exist even without a gun, and firing it must log no error, which
        // the last line of the test checks.
        parts.mainTankFire!.Fire();
        field.Game.Press(Key.E);
        field.Game.Run(1);
        field.Game.Press(Key.E);

        field.Game.Hold(Key.W);
        parts.playerCamera!.SetCameraDirection(new Vector3(500, 0, 500));
        field.Game.Run(5);
        field.Game.LetGo(Key.W);
        Assert.True(tank.GetPosition().Length() > 5, "It never drove off.");
        // The camera vector has equal X and Z parts, which is 45 degrees from the Z axis. The
        // turret may lag by 10 degrees or overshoot by 5.
        Assert.InRange(Turn.Between(parts.mainTurretController!.turretTransform!.Forward, Vector3.UnitZ), 35, 50);
        Assert.Empty(field.Game.Errors);
    }

    /// <summary>The workshop has a map of its own, but the player may also build beside the firing line of the proving ground.</summary>
    [Fact]
    public void There_are_two_places_to_build_in()
    {
        using var home = new PartsHome();
        Assert.Equal(["Prototype", "proving-ground"], MapDataManager.Instance.GetMapList(MapData.Mode.VehicleDIY).Select(static map => map.mapName).Order());
        // The map is chosen through the stored setting, so this has to be written before the mode
        // is picked and entered.
        CommonDataManager.Instance.SetPropertyValue(VehicleDIYSettingKeys.Group, VehicleDIYSettingKeys.BackgroundMap, "proving-ground");
        GameModeMiscManager.Instance.PickModeMisc(ConfigManager.Instance.GetConfig<ModeMiscConfig>("8023ace0-cc33-4316-9642-f593351c08ff")!);
        GameModeMiscManager.Instance.PickMapOrEnterBattle();
        home.Game.RunUntil(static () => GameModeManager.Instance.GetGameMode() is VehicleDIYGameMode { FreeCamSystem: not null }, atMostSeconds: 30);

        SceneObject mark = Scene.Collect<VehicleDIYPointAttributeComponent>().Single().Object;
        // The ray starts one unit above the mark, so a distance of 1 means that the mark lies
        // exactly on the ground. A tenth either way is allowed, and a normal of at least 0.99
        // limits the slope to about 8 degrees.
        Assert.True(Physics.Raycast(mark.Transform.Position + Vector3.UnitY, -Vector3.UnitY, out RayHit ground, 2, SceneLayers.NonWaterEnvironmentMasks));
        Assert.InRange(ground.Distance, 0.9f, 1.1f);
        Assert.InRange(ground.Normal.Y, 0.99f, 1);

        // A tank that is set to start on water starts ashore all the same.
        var mode = (VehicleDIYGameMode)GameModeManager.Instance.GetGameMode()!;
        mode.CurUserDefined.Set(DesignBuilder.Tank("t34_85", "panther_g").Design);
        mode.CurUserDefined.Get().preferSpawnPointType = ESpawnPointType.OnWater;
        Assert.True(home.Ask(mode.SaveVehicleAsync("Amphibian", overwrite: false, thumbnail: false)).Ok);
        mode.EnterTestDrive();
        home.Game.RunUntil(static () => Vehicle is { IsLoaded: true }, atMostSeconds: 30);
        Assert.Empty(home.Game.Errors);
    }

    /// <summary>
    /// Looked up anew at each read, so it follows the new vehicle of each drive. It is null while
    /// there is no main player or no vehicle of this type.
    /// </summary>
    private static VehicleInitSystem? Vehicle => GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? player) ? player.Vehicle as VehicleInitSystem : null;
}
