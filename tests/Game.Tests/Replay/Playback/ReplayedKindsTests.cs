using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Vantrel.Tests.Aircraft;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.Replays;

/// <summary>Whatever moves in its own way: a boat, walkers, an aircraft and a missile.</summary>
public sealed class ReplayedKindsTests : ModeTests
{
    private readonly RecordedBattle _battle = new();
    private BulletComponent? _missile;
    private int _nextUid = 10;

    [Fact]
    public void Units_of_every_kind_do_again_what_they_did()
    {
        CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
        VtrEventManager.AddListener<BulletSpawnedEvent>(NoteMissile);
        PlainMode mode = Field.Enter(new PlainMode(), "coast");
        VehicleInitSystem[] movers =
        [
            Spawn<VehicleInitSystem>("elco80", new Vector3(500, 0, -50)),
            Spawn<VehicleInitSystem>("bastion", new Vector3(-420, 13, 800)), Spawn<VehicleInitSystem>("kestrel", new Vector3(-380, 13, 800))
        ];
        var launcher = Spawn<VehicleInitSystem>("m901", new Vector3(-350, 13, 800));
        var plane = new Flight(Spawn<FlightInitSystem>("il2", new Vector3(-400, 1500, -800)));
        plane.Put(new Vector3(-400, 1500, -800), Quaternion.Identity, 100);

        // Somebody must look on, or there is nothing to show.
        bool looksOn = false;
        BattlePlayerAPI.CreateFreeCameraPlayer(BattlePlayerManager.MainPlayerUid, new Vector3(-400, 40, 700), Quaternion.Identity, camera => camera.OnVehicleLoaded.AddListener(() => looksOn = true));
        Game.RunUntil(() => looksOn, atMostSeconds: 10);
        mode.BeginBattleRecording();

        var looks = new List<string>();
        var missiles = new List<Vector3?>();
        _battle.Fight(Field, seconds: 18, () => Score, second =>
        {
            looks.Add(Look());
            missiles.Add(MissileNow());

            // Not at a full second: a replay could not know whether that was before or after the look.
            Game.Run(0.4f);
            foreach (VehicleInitSystem mover in movers)
                mover.vehicleComponents.vehicleController!.vehicleInput!.accelG = 1;
            if (second == 3)
                plane.Sim.ApplyEvent(FlightSimulation.KeyEvent.Gear_On);
            else if (second == 4)
                ((MechController)movers[2].vehicleComponents.vehicleController!).OnSpacePressChanged(isPressed: true);
            else if (second == 6)
                launcher.vehicleComponents.mainTankFire!.Fire();
            else if (second == 8)
                plane.Weapons(FlightFireData.KeyType.Bomb)[0].FireMethod(createBullet: true);
            else if (second == 11)
                plane.Unit.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        });
        Assert.True(missiles.Exists(static place => place is not null), "No missile has flown.");

        _missile = null;
        ReplayPlaybackGameMode replay = _battle.Play(Game);
        var problems = new List<string>();
        float heightOfDeath = 0;
        for (int second = 1; second < _battle.Moments.Count; second++)
        {
            Game.RunUntil(() => replay.GetCurrentTick() + 0.005f >= second, atMostSeconds: 5);
            problems.AddRange(RecordedBattle.Compare(_battle.Moments[second], Game, replay, () => Score));
            if (Look() != looks[second])
                problems.Add($"{second} s: {looks[second]} became {Look()}");
            if (missiles[second] is { } place && !(Vector3.Distance(place, MissileNow() ?? Vector3.Zero) < 8))
                problems.Add($"{second} s: the missile was at {place}, is at {MissileNow()}");
            if (second == 8)
                Assert.True(MechNow().isFlying);
            else if (second == 11)
                heightOfDeath = PlaneNow()!.GetPosition().Y;
        }

        VtrEventManager.RemoveListener<BulletSpawnedEvent>(NoteMissile);
        Assert.True(problems.Count == 0, string.Join('\n', problems.Take(40)));
        Assert.True(PlaneNow()!.GetPosition().Y < heightOfDeath - 20, "The wreck hangs in the air.");
        Field.Leave();
    }

    private static FlightInitSystem? PlaneNow()
    {
        var planes = new List<FlightInitSystem>();
        Vantrel.Engine.Scene.Collect(planes);
        return planes.Find(static plane => plane.IsLoaded);
    }

    /// <summary>The one that flies.</summary>
    private static MechController MechNow()
    {
        var ground = new List<VehicleInitSystem>();
        Vantrel.Engine.Scene.Collect(ground);
        return ground.Where(static unit => unit.IsAlive).Select(static unit => unit.vehicleComponents.vehicleController).OfType<MechController>()
            .Single(static drive => drive.mechParameter.isFlyable);
    }

    /// <summary>What no position tells.</summary>
    private static string Look() => PlaneNow() is { IsAlive: true } plane
        ? $"gear {plane.flightComponents.flightSimulation!.isGearDown.Get()}, rounds {string.Join(',', plane.flightComponents.fireSystems.Select(static weapon => weapon.GetCurrentCapacity()))}"
        : "lost";

    private void NoteMissile(BulletSpawnedEvent launch)
    {
        if (launch.Bullet!.IsSyncTransform())
            _missile ??= launch.Bullet;
    }

    private Vector3? MissileNow() => _missile is { IsInitialized: true } missile ? missile.SmoothedPosition : null;

    private T Spawn<T>(string guid, Vector3 at) where T : BaseInitSystem
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(_nextUid++, guid, null);
        bot.BotTeam = TeamManager.Team.blue;
        bot.IsIdle = true;
        GameModeManager.Instance.AddBattlePlayer(bot);
        BaseInitSystem unit = bot.CreateVehicle(TestField.Info(guid), at, Quaternion.Identity, static made => (made as FlightInitSystem)?.flightBotLogic = new Straight())!;
        Game.RunUntil(() => unit.IsLoaded, atMostSeconds: 60);
        return (T)unit;
    }

    private sealed class Straight : FlightBotLogic
    {
        public override void Think(FlightBotThinkData botThink) { }
    }
}
