/*
 * Tests the weapons of aircraft from trigger to effect: racks and reloading, belts, rates of fire,
 * gunners, bomb sights, missile cameras, and the credit for kills. A test gets its aircraft from
 * Airspace, by Fly for the player's own and by Launch for others, then gives input or calls a
 * weapon directly and lets game time pass. Because loading, reloading and protection after the
 * start take time, many steps wait for a condition with a limit. Damage mode and the reward queue
 * are static, so tests that depend on them set or clear them first.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Aircraft;

using Trigger = FlightFireData.KeyType;

public sealed class AircraftWeaponTests
{
    [Fact]
    public void A_bomb_that_has_fallen_hangs_there_no_more_until_it_is_loaded_again()
    {
        using var air = new Airspace();
        Flight flight = air.Fly("il2");
        // The same index serves the fire data and the references of the model, which are kept in
        // the same order.
        int group = flight.Unit.flightTextData!.flightFireDatas.FindIndex(static weapons => weapons.keyType == Trigger.Bomb);
        SceneObject[] bombs = flight.Parts.referenceManager!.flightFireRefers[group].stores;

        // Fires the second bomb, so the first one shows that only the fired one vanishes from its
        // rack.
        flight.Weapons(Trigger.Bomb)[1].FireMethod(createBullet: true);
        air.Game.Run(0.1f);
        Assert.Equal([true, false], bombs.Select(static bomb => bomb.Active));
        air.Game.RunUntil(() => bombs[1].Active, atMostSeconds: 26);
    }

    [Fact]
    public void The_key_for_rockets_also_drops_a_torpedo()
    {
        using var air = new Airspace();
        Flight flight = air.Fly("ju88");
        air.Game.Press(Key.R);
        air.Game.Run(0.3f);
        // One press releases one torpedo; the second stays on its rack.
        Assert.Equal([true, false], flight.Weapons(Trigger.Rocket).Select(static torpedo => torpedo.IsBulletOut(0)));
    }

    [Fact]
    public void Racks_that_fire_in_turn_do_not_wait_for_one_that_is_empty_or_broken()
    {
        using var air = new Airspace();
        Flight flight = air.Fly("mig29");
        FlightFireSystem[] racks = flight.Weapons(Trigger.Rocket);
        // One press per rack, after which each of them must be empty.
        foreach (FlightFireSystem _ in racks)
            Press();
        Assert.All(racks, static rack => Assert.True(rack.IsBulletOut(0)));

        // As soon as the first rack is loaded again, the next press has to reach it, whatever the
        // state of the racks in between.
        air.Game.RunUntil(() => !racks[0].IsBulletOut(0), atMostSeconds: 26);
        Press();
        Assert.True(racks[0].IsBulletOut(0));

        void Press()
        {
            air.Game.Press(Key.R);
            // Gives the shot time to leave before the next press.
            air.Game.Run(0.3f);
        }
    }

    [Fact]
    public void A_gun_fires_its_belt_in_order_until_it_is_empty_and_is_full_again_after_a_pause()
    {
        using var air = new Airspace();
        Flight flight = air.Fly("bf109g");
        FlightFireSystem gun = flight.Weapons(Trigger.Cannon)[0];
        var rounds = new List<long>();
        gun.OnBulletFired.AddListener(shot =>
        {
            // The kind of shell is packed into the bullet's UID; the other three parts are not
            // needed here.
            BulletUIDUtil.DecodeUID(shot.bulletUID, out _, out _, out _, out long kind);
            rounds.Add(kind);
        });

        // The button is never released, so the gun fires on by itself once it has been reloaded.
        air.Send(new InputEvent(InputEventKind.MouseDown) { Code = (int)MouseButton.Left });
        air.Game.RunUntil(() => gun.GetReloadStatus().isReloading, atMostSeconds: 60);
        air.Game.Run(19);
        // Still exactly one load after 19 s of reloading. With 3 kinds of shell and a capacity of
        // 7 the order is 0, 1, 2, 0, 1, 2, 0.
        Assert.Equal(Enumerable.Range(0, gun.fireData.capacity).Select(shot => (long)shot % gun.bulletDataList.Count), rounds);
        air.Game.Run(1.5f);

        // 20.5 s after the belt ran out the gun is full again and, with the button still down, has
        // already fired between 1 and 10 rounds.
        Assert.InRange(gun.GetCurrentCapacity(), gun.fireData.capacity - 10, gun.fireData.capacity - 1);
        Assert.InRange(Turn.Between(flight.Nose, Vector3.UnitZ), 0, 3);
        Assert.Empty(air.Game.Errors);
    }

    [Theory]
    [InlineData(20)]
    [InlineData(30)]
    [InlineData(144)]
    public void A_gun_fires_as_fast_as_it_can_at_any_frame_rate(int rate)
    {
        const float seconds = 3;
        using var air = new Airspace();
        FlightFireSystem gun = air.Launch("f4f", Vector3.UnitY * 1000).Weapons(Trigger.Cannon)[0];
        // Set on the weapon itself, since no player's input steers this aircraft.
        gun.isFirePressed.Set(true);
        for (int frame = 0; frame < seconds * rate; frame++)
            air.Game.Host.StepFrame(1f / rate);
        // fireRate is the pause between two shots in seconds: a pause of 0.1 gives 3 / 0.1 = 30
        // rounds, give or take 2. The count comes from what is left, so the gun must not run empty
        // within the 3 seconds.
        Assert.Equal(seconds / gun.fireData.fireRate, gun.fireData.capacity - gun.GetCurrentCapacity(), 2f);

        // Without a fire rate, a gun fires once a frame, and does not empty itself at once.
        (int left, float pause) = (gun.GetCurrentCapacity(), gun.fireData.fireRate);
        gun.fireData.fireRate = 0;
        air.Game.Host.StepFrame(1f / rate);
        gun.fireData.fireRate = pause;
        Assert.Equal(left - 1, gun.GetCurrentCapacity());
    }

    [Fact]
    public void Each_press_fires_one_rocket_from_the_next_rail_and_no_bomb()
    {
        using var air = new Airspace();
        Flight flight = air.Fly("il2");
        var fired = new List<long>();
        // Listens to every weapon, not just the rails, so a bomb released by the same key would
        // add an entry and break the comparison.
        flight.Parts.fireSystems.ForEach(weapon => weapon.OnFired.AddListener((_, index) => fired.Add(index)));
        FlightFireSystem[] rails = flight.Weapons(Trigger.Rocket);

        foreach (FlightFireSystem _ in rails)
        {
            // The key stays down for half a second, and still only one rocket may leave per press.
            air.Game.Hold(Key.R);
            air.Game.Run(0.5f);
            air.Game.LetGo(Key.R);
        }

        Assert.Equal(rails.Select(static rail => rail.GetIndex()), fired);
    }

    [Theory]
    [InlineData(null, 400)]
    [InlineData(1200, 1200)]
    public void The_guns_of_the_player_cross_where_the_player_wants_and_those_of_bots_where_their_maker_does(int? chosen, float distance)
    {
        using var air = new Airspace();
        // Has to be stored before the aircraft is created. Without a choice the distance stays at
        // 400.
        if (chosen is { } metres)
            CommonDataManager.Instance.SetPropertyValue(FlightInitSystem.ConvergenceProperty, "il2", metres);

        // The tolerance grows with the distance: 8 at 400 and 24 at 1200. The second aircraft is
        // of the same type and comes after the setting, yet keeps 400.
        Assert.Equal(distance, CrossingOf(air.Fly("il2")), distance / 50);
        Assert.Equal(400, CrossingOf(air.Launch("il2", Vector3.UnitY * 500)), 8f);

        static float CrossingOf(Flight flight)
        {
            Transform muzzle = flight.Weapons(Trigger.Cannon)[0].ffPoint, body = flight.Body.Transform;
            Vector3 way = body.DirectionToLocal(muzzle.Forward);
            // Follows the muzzle's line in the aircraft's own axes to where X becomes 0, and
            // returns how far ahead of the muzzle that is. A muzzle at X = 2 that points along
            // (-0.005, 0, 1) gets there after 2 / 0.005 = 400.
            return -body.ToLocal(muzzle.Position).X / way.X * way.Z;
        }
    }

    [Fact]
    public void A_gunner_fires_only_where_the_pilot_looks()
    {
        using var air = new Airspace();
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        Flight flight = air.Fly("il2");
        FlightFireSystem gunner = flight.Parts.fireSystems.Single(static weapon => weapon.fireData.isInRangeFire);
        // A wall of terrain 6000 ahead. It is centred at height 0 and 8000 high, so it also stands
        // before an aircraft at 2000.
        SceneObject mountain = Scene.Create("Mountain");
        (mountain.Layer, mountain.Transform.Position) = (SceneLayers.TerrainLayer, Vector3.UnitZ * 6000);
        mountain.Add<BoxCollider>(static box => box.Size = new Vector3(4000, 8000, 10));
        air.Send(new InputEvent(InputEventKind.MouseDown) { Code = (int)MouseButton.Left });
        air.Game.Run(1);
        // The trigger has been down for a second, but the pilot looks ahead, so the gunner has not
        // fired.
        Assert.Equal(gunner.fireData.capacity, gunner.GetCurrentCapacity());

        // While C is held, the aim can turn to the rear without the aircraft following. The nose
        // must still point along Z afterwards, and the aim must return there when the key is let
        // go.
        air.Game.Hold(Key.C);
        flight.Aim = new Vector3(0.2f, 0.3f, -1);
        air.Game.Run(3);

        // At least 5 rounds are gone, and the belt is not empty, which would have started a
        // reload.
        Assert.InRange(gunner.GetCurrentCapacity(), 1, gunner.fireData.capacity - 5);
        Assert.InRange(Turn.Between(flight.Nose, Vector3.UnitZ), 0, 4);
        air.Game.LetGo(Key.C);
        Assert.InRange(Turn.Between(flight.Aim, Vector3.UnitZ), 0, 0.5f);

        InternalModule man = flight.Unit.ModuleManager!.InternalModules.Single(static module => module.isGunner);
        // Waits for the protection after the start to end before the gunner is hit.
        air.Game.RunUntil(() => !GodModeUtil.IsGodMode(flight.Unit), atMostSeconds: 11);
        man.Component!.DoDamage(null, man.Component.MaxHitPoint);
        // Losing the gunner disables his weapon and no other.
        Assert.Equal([gunner], flight.Parts.fireSystems.Where(static weapon => weapon.IsWeaponDamaged));
    }

    [Fact]
    public void The_gunner_of_a_bot_fires_where_his_target_is()
    {
        using var air = new Airspace();
        Flight flight = air.Launch("mi24", Vector3.UnitY * 1000);
        FlightFireSystem gunner = flight.Parts.fireSystems.First(static weapon => weapon.fireData.isInRangeFire);
        flight.Parts.turretTarget!.LocalPosition = new Vector3(300, -20, 500);
        // The target has only just been set to the side, so the turret does not bear on it yet and
        // needs time to turn.
        Assert.False(gunner.IsInRangeFire());
        air.Game.RunUntil(gunner.IsInRangeFire, atMostSeconds: 5);
    }

    [Theory]
    [InlineData("il2", 0)]
    [InlineData("il2", 40)]
    [InlineData("ju88", 0)]
    public void A_bomb_lands_on_the_mark(string id, float dive)
    {
        using var air = new Airspace();
        Flight flight = air.Fly(id, height: 600);
        flight.Put(new Vector3(0, 600, -900), Turn.Euler(dive, 0, 0), 100);
        // Without this the aircraft would steer back to its old aim and leave the dive during the
        // two seconds in which the sight settles.
        flight.Aim = flight.Nose;
        air.Game.Run(2);
        VehicleBaseBombPredictComponent sight = air.Game.Screen<VehicleBaseUICtrl>().Entity.Get<VehicleBaseBombPredictComponent>()!;

        air.Game.Press(Key.Space);
        // Read at the moment of release, because the mark moves on with the aircraft.
        Vector3 mark = sight.ImpactPoint!.Value;
        Vector3? crater = null;
        // Single also makes sure that one press has dropped exactly one bomb.
        BulletManager.Instance.GetBulletComponents().Single().Ending += bomb => crater = bomb.Position;
        // Pulls out of the dive once the bomb is away; the bomb's fall must no longer depend on
        // it.
        flight.Aim = Vector3.UnitZ;
        air.Game.RunUntil(() => crater is not null, atMostSeconds: 15);

        Assert.InRange(Vector3.Distance(mark, crater!.Value), 0, 15);
    }

    [Fact]
    public void Whoever_dies_while_he_rides_a_missile_sees_the_end_of_his_aircraft()
    {
        using var air = new Airspace();
        Flight flight = air.Fly("mig29");
        air.Game.Press(Key.R);
        air.Game.Press(Key.Comma);
        air.Game.Run(3);
        // The camera has really left with the missile; otherwise the check after the death would
        // prove nothing.
        Assert.True(Vector3.Distance(flight.Eye.Position, flight.Unit.GetPosition()) > 100);

        flight.Pawn.OnDeadActionCalled(EDeadActionType.Normal);
        air.Game.Run(0.1f);
        Assert.InRange(Vector3.Distance(flight.Eye.Position, flight.Unit.GetPosition()), 10, 60);
    }

    [Fact]
    public void The_camera_rides_a_missile_while_the_aircraft_flies_level_and_returns_when_it_has_struck()
    {
        using var air = new Airspace();
        Flight flight = air.Fly("mig29", height: 900);
        flight.Put(new Vector3(0, 900, -900), Turn.Euler(35, 0, 0), 150);
        flight.Aim = flight.Nose;
        air.Game.Press(Key.Comma);
        // With no missile in the air, the key must not switch the view.
        Assert.False(flight.Player.IsFollowMissileViewActive);

        // The view along the missile is wide even if the pilot has zoomed in.
        air.Game.Press(Key.Z);
        air.Game.Run(2);
        air.Game.Press(Key.R);
        air.Game.Press(Key.Comma);
        air.Game.Run(1);
        Assert.Equal(FlightCamera.maxZoom, flight.Parts.mainCamera!.FieldOfView, 0.1f);

        // The player looks around in photo mode while the weapon flies.
        var look = new FreeLookSession(cameraPlayerUid: -500);
        look.Enter(null);
        air.Game.RunUntil(look.IsActive.Get, atMostSeconds: 1);
        Assert.True(look.Exit());
        air.Game.Run(0.5f);
        // After photo mode the camera is back behind the missile, not at the aircraft.
        Assert.InRange(Vector3.Distance(flight.Eye.Position, BulletManager.Instance.GetBulletComponents().Single().SmoothedPosition), 10, 20);

        air.Game.RunUntil(() => !flight.Player.HasFollowableMissile, atMostSeconds: 60);
        air.Game.Run(1);
        // The view stays for more than a second after the missile has ended, and is back at the
        // aircraft 0.6 s later.
        Assert.True(flight.Player.IsFollowMissileViewActive);
        // The aircraft began in a dive of 35, so a nose near the horizon shows that it levelled
        // out while the player watched the missile.
        Assert.InRange(flight.Nose.Y, -0.1f, 0.15f);
        air.Game.Run(0.6f);
        Assert.InRange(Vector3.Distance(flight.Eye.Position, flight.Unit.GetPosition()), 10, 30);
        Assert.Empty(air.Game.Errors);
    }

    [Theory]
    [InlineData(EDamageMode.HealthBased)]
    [InlineData(EDamageMode.HybridHealthModuleBased)]
    [InlineData(EDamageMode.ModuleBased)]
    public void The_player_shoots_an_enemy_down_and_is_credited_once(EDamageMode mode)
    {
        using var air = new Airspace();
        GameDataManager.DamageMode = mode;
        BattleRewardData.battleRewardQueue.Clear();
        Flight own = air.Fly("bf109g");
        FlightAutopilot? autopilot = null;
        Flight enemy = air.Launch("bf109g", own.Body.Position + Vector3.UnitZ * 200,
            sim => (autopilot ??= new FlightAutopilot(sim)).FlyTowards(sim.planeRig.Position + Vector3.UnitZ * 500), TeamAPI.GetEnemyTeam());

        air.Send(new InputEvent(InputEventKind.MouseDown) { Code = (int)MouseButton.Left });
        // The condition also acts: each time it is checked, it puts the enemy 100 ahead of the
        // player's nose.
        air.Game.RunUntil(() =>
        {
            // Keep the enemy straight ahead, as a good pilot would.
            enemy.Body.Position = own.Body.Position + own.Nose * 100;
            return enemy.Pawn.isDestroyed;
        }, atMostSeconds: 15);
        air.Game.Run(1);
        Assert.Equal((1, own.Pawn.defaultHP), (own.Pawn.totalDestroyed.Get(), own.Pawn.hp.Get()));

        // The reward is queued only when the player's own life ends, a few seconds after his
        // death.
        own.Pawn.OnDeadActionCalled(EDeadActionType.Normal);
        air.Game.Run(6);
        BattleRewardData reward = Assert.Single(BattleRewardData.battleRewardQueue);
        BattleRewardData.battleRewardQueue.Clear();
        Assert.Equal([enemy.Unit.VehicleName], reward.battleResult.destroyVehicleList);
        // Shooting must have cost something, unless all shells of this aircraft are free.
        Assert.True(reward.battleResult.totalBulletCost > 0 || own.Unit.flightTextData!.Bullets.All(static shell => shell.GetCost() == 0));
        Assert.Empty(air.Game.Errors);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_life_that_a_bot_has_flown_a_part_of_is_paid_once_at_its_end(bool isPlayerBack)
    {
        using var air = new Airspace();
        BattleRewardData.battleRewardQueue.Clear();
        Flight own = air.Fly("bf109g");
        // The kill is credited while the player still flies, before the bot takes over.
        own.Parts.fireSystems[0].DestroyVehicle(air.Launch("il2", Vector3.UnitY * 500).Unit);

        own.Pawn.ToBot();
        air.Game.Run(0.1f);
        if (isPlayerBack)
            own.Pawn.ToPlayer();
        air.Game.Run(0.1f);
        // Neither handing over to the bot nor coming back may pay out the life.
        Assert.Empty(BattleRewardData.battleRewardQueue);
        own.Pawn.OnDeadActionCalled(EDeadActionType.Normal);
        air.Game.Run(6);

        Assert.Equal(1, Assert.Single(BattleRewardData.battleRewardQueue).destroyCount);
        BattleRewardData.battleRewardQueue.Clear();
    }

    [Fact]
    public void Shots_of_friends_do_nothing_and_that_of_an_enemy_is_shown_again()
    {
        using var air = new Airspace();
        GameModeManager.Instance.StartGameMode(new PlainMode());
        Flight own = air.Fly("bf109g");
        Flight friend = air.Launch("il2", Vector3.UnitY * 1900, team: GameDataManager.PlayerTeam), enemy = air.Launch("il2", Vector3.UnitY * 2100, team: TeamAPI.GetEnemyTeam());
        // Until the protection has run out, the enemy's hit would fail as well, and the refusals
        // below would not show that friends are harmless.
        air.Game.RunUntil(() => own.Pawn.GodModeBuffCounter == 0, atMostSeconds: 15);
        GameDataManager.DamageMode = EDamageMode.HealthBased;

        // The same damage of 1000 is refused from a friend and from the aircraft's own gun, then
        // accepted from an enemy and deadly.
        Assert.False(own.Pawn.ApplyHitBoxDamage(friend.Parts.fireSystems[0], 1, 1000));
        Assert.False(own.Pawn.ApplyHitBoxDamage(own.Parts.fireSystems[0], 1, 1000));
        Assert.True(own.Pawn.ApplyHitBoxDamage(enemy.Parts.fireSystems[0], 1, 1000));
        air.Game.Run(Airspace.Frame);

        // The replay slows the game down, which also tells the loop below when it is over.
        Assert.True(GameTime.Scale < 1);
        Assert.Equal((0, 1), (friend.Pawn.totalDestroyed.Get(), enemy.Pawn.totalDestroyed.Get()));

        // During the whole death replay, the camera stays outside of the aircraft, even of its nose, tail and wing tips.
        air.Game.RunUntil(() =>
        {
            // Checked again each time the condition is evaluated, so it covers the whole replay
            // and not just its end.
            Assert.InRange(Vector3.Distance(own.Eye.Position, own.Unit.GetPosition()), 5.5f, 500);
            return !UDocUIManager.Instance.IsUIShown(UDocUIEnum.DEATH_REPLAY_PANEL) && GameTime.Scale == 1;
        }, atMostSeconds: 60);
        // Mode and queue are global and would otherwise reach into the next test.
        GameModeManager.Instance.ExitGameMode();
        BattleRewardData.battleRewardQueue.Clear();
    }
}
