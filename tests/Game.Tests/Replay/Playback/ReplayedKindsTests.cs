/*
 * Records scripted actions of units on chosen maps and checks that playback and jumps repeat them.
 * The first test samples the units once a second, acts between the samples, and compares the same
 * seconds in the replay. The other two check the shells and drones of a skill, and the wrecks,
 * fires and vehicles found after jumps. Spawn and LookOn set the scene before recording begins.
 * The units in a replay are new objects, so helpers such as PlaneNow and HaulerNow search the
 * scene at each call instead of keeping a reference.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Core.Replay;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Vantrel.Tests.Aircraft;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.Workshop;
using Xunit;

namespace Vantrel.Tests.Replays;

/// <summary>Replays of many kinds of units, of strikes and of wrecks.</summary>
public sealed class ReplayedKindsTests : ModeTests
{
    private readonly RecordedBattle _battle = new();
    /// <summary>
    /// The first bullet accepted by NoteMissile. It has to be set to null between battle and
    /// replay, or the replay's missile would not be taken.
    /// </summary>
    private BulletComponent? _missile;
    /// <summary>
    /// Number of the next bot. Spawn counts it up so that no two bots share one.
    /// </summary>
    private int _nextUid = 10;

    [Fact]
    public void Units_of_every_kind_do_again_what_they_did()
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        VtrEventManager.AddListener<BulletSpawnedEvent>(NoteMissile);
        PlainMode mode = Field.Enter(new PlainMode(), "coast");
        DesignBuilder design = DesignBuilder.Tank("t34_85");
        design.Add("item-trailer", design[DIYDataEnum.Hull], offset: new Vector3(0, -1.1f, -4));
        var hauler = Spawn<VehicleInitSystem>(design.Register(), new Vector3(-460, 13, 790));
        // The order matters: the script casts the controller of the last unit to MechController to
        // make it take off.
        VehicleInitSystem[] movers =
        [
            hauler,
            Spawn<VehicleInitSystem>("elco80", new Vector3(500, 0, -50)),
            Spawn<VehicleInitSystem>("bastion", new Vector3(-420, 13, 800)), Spawn<VehicleInitSystem>("kestrel", new Vector3(-380, 13, 800))
        ];
        var launcher = Spawn<VehicleInitSystem>("m901", new Vector3(-350, 13, 800));
        var plane = new Flight(Spawn<FlightInitSystem>("il2", new Vector3(-400, 1500, -800)));
        plane.Put(new Vector3(-400, 1500, -800), Quaternion.Identity, 100);

        // The camera must exist before the recording starts.
        LookOn();
        mode.BeginBattleRecording();

        // These four lists get one entry per call of the script below, so that an index means the
        // same second as in _battle.Moments.
        var looks = new List<string>();
        var missiles = new List<Vector3?>();
        var flights = new List<bool>();
        // Playback compares engine speeds as a ratio that may differ from 1 by 0.35: a recorded
        // 2000 accepts 1300 to 2700.
        var engines = new List<float>();
        _battle.Fight(Field, seconds: 18, () => Score, second =>
        {
            // Samples are taken before the script acts, so each entry shows the state at the full
            // second.
            looks.Add(Look());
            missiles.Add(MissileNow());
            flights.Add(MechNow().isFlying);
            engines.Add(HaulerNow().vehicleComponents.vehicleController!.vehicleOutput!.rpm);

            // Act between two full seconds: the state is sampled at each, and an event there could lie on either side.
            Game.Run(0.4f);
            foreach (VehicleInitSystem mover in movers)
                mover.vehicleComponents.vehicleController!.vehicleInput!.accelG = 1;
            // An action shows in the samples of the next second at the earliest. The aircraft is
            // shot down after the sample of second 11, so that entry still describes it alive.
            if (second == 3)
                plane.Sim.ApplyEvent(FlightSimulation.KeyEvent.Gear_On);
            else if (second == 4)
                ((MechController)movers[^1].vehicleComponents.vehicleController!).OnSpacePressChanged(isPressed: true);
            else if (second == 6)
                launcher.vehicleComponents.mainTankFire!.Fire();
            else if (second == 8)
                plane.Weapons(FlightFireData.KeyType.Bomb)[0].FireMethod(createBullet: true);
            else if (second == 9)
                hauler.referenceManager!.trailerComponetList[0].DeAttach();
            else if (second == 11)
                plane.Unit.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        });
        // These two checks keep the comparison from being empty. The replay tests the walker only
        // where three samples in a row show it flying, so fewer than three could never be enough.
        Assert.True(missiles.Exists(static place => place is not null), "No missile has flown.");
        Assert.True(flights.Count(static flies => flies) > 2, "No walker has flown.");

        _missile = null;
        ReplayPlaybackGameMode replay = _battle.Play(Game);
        var problems = new List<string>();
        // Set at second 11, just before the aircraft is lost, and then used to measure how far its
        // wreck has fallen.
        float heightOfDeath = 0;
        for (int second = 1; second < _battle.Moments.Count; second++)
        {
            // The tolerance of 5 ms accepts a tick such as 2.996 as second 3, so that rounding
            // does not delay the sample by a frame.
            Game.RunUntil(() => replay.GetCurrentTick() + 0.005f >= second, atMostSeconds: 5);
            problems.AddRange(RecordedBattle.Compare(_battle.Moments[second], Game, replay, () => Score));
            if (Look() != looks[second])
                problems.Add($"{second} s: {looks[second]} became {Look()}");
            // Seconds without a recorded missile are skipped. A missile absent from the replay
            // counts as lying at the origin, far from the recorded place. The negated comparison
            // also reports a distance that is not a number.
            if (missiles[second] is { } place && !(Vector3.Distance(place, MissileNow() ?? Vector3.Zero) < 8))
                problems.Add($"{second} s: the missile was at {place}, is at {MissileNow()}");

            // A walker takes off a little later than its jets start.
            if (flights[second - 1] && flights[second] && flights[second + 1])
                Assert.True(MechNow().isFlying, $"The walker does not fly after {second} s.");

            // A gear change may come a moment sooner or later.
            if (second > 2)
                Assert.Equal(1, HaulerNow().vehicleComponents.vehicleController!.vehicleOutput!.rpm / engines[second], 0.35f);
            // The trailer is dropped after the sample of second 9, so it must still be attached at
            // second 8.
            if (second == 8)
                Assert.InRange(TrailerGap(isAttached: true), 2, 6);
            else if (second == 11)
                heightOfDeath = PlaneNow()!.GetPosition().Y;
        }

        // Removed before the first assertion on the collected problems, so that a failure there
        // does not leave the listener behind.
        VtrEventManager.RemoveListener<BulletSpawnedEvent>(NoteMissile);
        Assert.True(problems.Count == 0, string.Join('\n', problems.Take(40)));
        // By now the hauler has driven on without its trailer, so the gap must exceed the 6 metres
        // allowed while it was attached.
        Assert.InRange(TrailerGap(isAttached: false), 6, 200);
        Assert.True(PlaneNow()!.GetPosition().Y < heightOfDeath - 20, "The wreck hangs in the air.");

        // After a jump, the wreck is still falling.
        replay.AsyncJumpToTick(17);
        Game.RunUntil(() => !replay.Vehicles.IsLoading, atMostSeconds: 30);
        Assert.True(PlaneNow() is { IsDestroyed: true } wreck && wreck.GetPosition().Y < heightOfDeath - 100, "The wreck is not there.");

        // The dropped trailer is attached to its tank again, wherever the tank is now.
        replay.AsyncJumpToTick(7);
        Game.RunUntil(() => !replay.Vehicles.IsLoading, atMostSeconds: 30);
        Game.Run(0.5f);
        Assert.InRange(TrailerGap(isAttached: true), 2, 6);
        Field.Leave();
    }

    /// <summary>
    /// The first vehicle's skill must fire at least 10 artillery shells and show no drone. The
    /// second's must show one drone and need not fire any shells.
    /// </summary>
    [Theory]
    [InlineData("m60a1", 10, 0)]
    [InlineData("leopard2a4", 0, 1)]
    public void Shells_of_a_strike_fall_again_and_the_drone_flies_again(string guid, int leastShells, int drones)
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        PlayerGameData.SelectedVehicleInfo = TestField.Info(guid);
        FightOn("proving-ground", new PlayFieldGameMode()).BeginBattleRecording();
        Game.RunRecorded(1);
        var player = (VehicleInitSystem)BattleSteps.Player.Vehicle!;
        // Aims the camera at a point 100 metres ahead of the tank, and the second recorded after
        // it lets the view settle before the skill is released.
        player.vehicleComponents.playerCamera!.SetCameraDirection(player.GetPosition() + player.GetRigidbody()!.Transform.Forward * 100);
        Game.RunRecorded(1);
        int shells = 0;
        VtrEventManager.AddListener<BulletSpawnedEvent>(Count);
        IPositiveSkill skill = TankUISkillComponent.SkillsOf(player).First();
        // Ends the waiting time of the skill, which would otherwise refuse to be released so early
        // in the battle.
        skill.CompleteCoolDown(1);
        Assert.True(skill.TryReleaseSkill());
        Game.RunRecorded(6);
        Assert.Equal(drones, Drones().Count());
        // Without a drone this is the zero vector, and so is its counterpart in the replay. Their
        // distance is then 0 and the check passes.
        Vector3 place = Drones().FirstOrDefault();
        // The recording clock counts milliseconds and the replay's tick counts seconds, hence the
        // factor of 1000 below: tick 8.5 is reached at 8500.
        uint at = ReplayRecordManager.Instance.ClockMs;
        Game.RunRecorded(8);
        int fallen = shells;
        Assert.InRange(fallen, leastShells, 100);
        Field.Leave();

        ReplayPlaybackGameMode replay = RecordedBattle.Play(Game, ReplayRecordManager.GetReplayFiles()[0]);
        // Count is still registered, so from here on it counts the replay's shells alone.
        shells = 0;
        Game.RunUntil(() => replay.GetCurrentTick() * 1000 >= at, atMostSeconds: 15);
        Assert.Equal(drones, Drones().Count());
        Assert.InRange(Vector3.Distance(place, Drones().FirstOrDefault()), 0, 5);
        // All shells have fallen only at the end of the replay, which the dialog announces. The
        // totals must then be equal, with no tolerance.
        Game.RunUntil(() => BattleSteps.IsShown(UDocUIEnum.GAME_DIALOG), atMostSeconds: 15);
        Assert.Equal(fallen, shells);
        VtrEventManager.RemoveListener<BulletSpawnedEvent>(Count);
        Field.Leave();

        void Count(BulletSpawnedEvent launch)
        {
            // The number of a bullet contains the weapon that fired it. Only artillery counts, so
            // that ordinary shots do not change the total.
            BulletUIDUtil.DecodeUID(launch.Bullet!.BulletUid, out _, out long weapon, out _, out _);
            shells += weapon == BulletUIDUtil.ARTILLERY_FIRE_INDEX ? 1 : 0;
        }

        // Drones that are in the scene but inactive are left out, since the viewer does not see
        // them.
        static IEnumerable<Vector3> Drones() =>
            Vantrel.Engine.Scene.Collect<WeaponSupportMonoComponent>().Where(static drone => drone.Object.ActiveInTree).Select(static drone => drone.Transform.Position);
    }

    [Fact]
    public void A_jump_finds_wrecks_where_they_lie_fires_that_burn_and_everybody_in_the_vehicle_of_that_time()
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_performance;
        CommonDataManager.Instance.GetBaseGraphic().isKeepWreckage = true.ToOption();
        PlainMode mode = Field.Enter(new PlainMode(), "coast");
        LookOn();
        var victim = Spawn<VehicleInitSystem>("t55", new Vector3(-460, 13, 800), keepsWreck: true);
        var changer = Spawn<VehicleInitSystem>("is3", new Vector3(-380, 13, 800), keepsWreck: true);
        // Looked up while the tank is alive, because the same player has to get another vehicle
        // later.
        AbstractBattlePlayer driver = GameModeManager.Instance.GetBattlePlayerList().Single(one => one.Vehicle == changer);
        // Switched on only while the recording starts, so the replay can know it from the
        // recording alone. It must be on during playback and off again after leaving.
        GameDataManager.IsMoonGravity = true;
        mode.BeginBattleRecording();
        GameDataManager.IsMoonGravity = false;
        Game.RunRecorded(1.5f);
        InternalModuleComponent fuel = victim.referenceManager!.InternalModules.First(static module => module._isOilTank).Component!;
        // Damage equal to all its remaining hit points destroys the fuel tank at 1.5 s, which
        // starts the fire that is counted below.
        fuel.DoDamage(null, fuel.CurrentHitPoint);
        Game.RunRecorded(2.5f);
        // Both tanks are lost 4 s into the recording, in different ways, so that each wreck can be
        // told by its kind of death.
        victim.basePawn!.OnDeadActionCalled(EDeadActionType.CrewKnockdown);
        changer.basePawn!.OnDeadActionCalled(EDeadActionType.Drown);
        // The wrecks get 3 s to come to rest before their places are noted.
        Game.RunRecorded(3);
        (Vector3, EDeadActionType)[] graves = [(victim.GetPosition(), EDeadActionType.CrewKnockdown), (changer.GetPosition(), EDeadActionType.Drown)];
        // The player returns in another tank at 7 s. A jump to an earlier second must show the
        // first tank again.
        driver.CreateVehicle(TestField.Info("m26"), new Vector3(-340, 13, 800), Quaternion.Identity);
        Game.RunRecorded(15);
        Field.Leave();

        // Whether wrecks stay is decided by the battle, not by the current setting.
        CommonDataManager.Instance.GetBaseGraphic().isKeepWreckage = false.ToOption();
        ReplayPlaybackGameMode replay = RecordedBattle.Play(Game, ReplayRecordManager.GetReplayFiles()[0]);
        Assert.True(GameDataManager.IsMoonGravity);
        // The seconds fall into three stages: both tanks alive and one burning before 4, only
        // wrecks before 7, and the new tank beside the wrecks after that. None lies before the
        // fire at 1.5 s. The order goes back and forth, and 9 and 21 come twice.
        foreach (int second in (int[])[21, 2, 9, 13, 9, 3, 6, 21])
        {
            replay.AsyncJumpToTick(second);
            Game.RunUntil(() => !replay.Vehicles.IsLoading, atMostSeconds: 30);
            Game.Run(0.5f);
            List<VehicleInitSystem> units = Vantrel.Engine.Scene.Collect<VehicleInitSystem>();
            // Sorted, as the order of units in the scene may change with each jump.
            string[] alive = [.. units.Where(static unit => unit.IsAlive).Select(static unit => unit.VehicleInfo!.GetLoadGUID()).Order()];
            Assert.Equal(second < 4 ? ["is3", "t55"] : second < 7 ? [] : ["m26"], alive);
            Assert.Equal(second < 4 ? 1 : 0, PoolManager.Catalog!.Pools.Single(static pool => pool.Key == "OilFire").ActiveCount);
            VehicleInitSystem[] wrecks = [.. units.Where(static unit => unit.IsDestroyed)];
            // The number has to be checked separately, because the assertion after it also passes
            // when there is no wreck at all.
            Assert.Equal(second < 4 ? 0 : graves.Length, wrecks.Length);
            // A wreck must lie within a metre of a noted grave and have the same kind of death as
            // that grave.
            Assert.All(wrecks, wreck => Assert.Contains(graves, grave => Vector3.Distance(grave.Item1, wreck.GetPosition()) < 1 && grave.Item2 == wreck.basePawn!.Death));
        }

        Field.Leave();
        Assert.False(GameDataManager.IsMoonGravity);
    }

    /// <summary>The tank with the trailer.</summary>
    private static VehicleInitSystem HaulerNow() =>
        Vantrel.Engine.Scene.Collect<VehicleInitSystem>().Single(static unit => unit.IsAlive && unit.referenceManager!.trailerComponetList.Count > 0);

    /// <summary>Distance from the tank to its trailer, in metres.</summary>
    private static float TrailerGap(bool isAttached)
    {
        VehicleInitSystem hauler = HaulerNow();
        DIYTrailerComponent trailer = hauler.referenceManager!.trailerComponetList[0];
        // Checks the state first, since a dropped trailer could still stand close enough to pass
        // for an attached one.
        Assert.Equal(isAttached, trailer.IsAttached);
        return Vector3.Distance(hauler.GetPosition(), trailer.Transform.Position);
    }

    /// <summary>
    /// Finds wrecks as well as flying aircraft, as it asks only whether the unit has loaded.
    /// Callers check IsAlive or IsDestroyed themselves. The result is null while no aircraft has
    /// loaded.
    /// </summary>
    private static FlightInitSystem? PlaneNow() => Vantrel.Engine.Scene.Collect<FlightInitSystem>().Find(static plane => plane.IsLoaded);

    /// <summary>The walker that flies.</summary>
    private static MechController MechNow() =>
        Vantrel.Engine.Scene.Collect<VehicleInitSystem>().Where(static unit => unit.IsAlive)
            .Select(static unit => unit.vehicleComponents.vehicleController).OfType<MechController>().Single(static drive => drive.mechParameter.isFlyable);

    /// <summary>The aircraft's landing gear and ammunition.</summary>
    private static string Look() => PlaneNow() is { IsAlive: true } plane
        ? $"gear {plane.flightComponents.flightSimulation!.isGearDown.Get()}, rounds {string.Join(',', plane.flightComponents.fireSystems.Select(static weapon => weapon.GetCurrentCapacity()))}"
        : "lost";

    /// <summary>
    /// Keeps the first bullet whose transform is synchronised and ignores later ones, so that both
    /// runs follow the same missile.
    /// </summary>
    private void NoteMissile(BulletSpawnedEvent launch)
    {
        if (launch.Bullet!.IsSyncTransform())
            _missile ??= launch.Bullet;
    }

    /// <summary>
    /// Null before the launch and again once the bullet is no longer initialized, so a finished
    /// missile gives no stale place.
    /// </summary>
    private Vector3? MissileNow() => _missile is { IsInitialized: true } missile ? missile.SmoothedPosition : null;

    /// <summary>Adds a camera, without which the recording would be discarded.</summary>
    private void LookOn()
    {
        // Set by the camera's own event, as the camera loads over several frames.
        bool looksOn = false;
        BattlePlayerAPI.CreateFreeCameraPlayer(
            BattlePlayerManager.MainPlayerUid, new Vector3(-400, 40, 700), Quaternion.Identity, camera => camera.OnVehicleLoaded.AddListener(() => looksOn = true));
        Game.RunUntil(() => looksOn, atMostSeconds: 10);
    }

    /// <summary>
    /// Creates an idle bot on the blue team with the given vehicle and returns once it has loaded.
    /// The vehicle must be of type T, or the cast at the end throws.
    /// </summary>
    private T Spawn<T>(string guid, Vector3 at, bool keepsWreck = false) where T : BaseInitSystem
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(_nextUid++, guid, null);
        bot.BotTeam = TeamManager.Team.blue;
        (bot.IsIdle, bot.IsKeepWreckage) = (true, keepsWreck);
        GameModeManager.Instance.AddBattlePlayer(bot);
        // Only aircraft get the pilot that does nothing. For other units the cast gives null and
        // the assignment is skipped.
        BaseInitSystem unit = bot.CreateVehicle(TestField.Info(guid), at, Quaternion.Identity, static made => (made as FlightInitSystem)?.flightBotLogic = new Straight())!;
        // Callers use the unit's components at once, and these are there only after loading.
        Game.RunUntil(() => unit.IsLoaded, atMostSeconds: 60);
        return (T)unit;
    }

    /// <summary>
    /// A pilot that gives no commands, so that the aircraft does only what the test tells it to.
    /// </summary>
    private sealed class Straight : FlightBotLogic
    {
        public override void Think(FlightBotThinkData botThink) { }
    }
}
