/*
 * Brings aircraft into contact with runway, ground, hillside and sea and checks whether they
 * survive, what it costs them and who gets the credit. Tests on the Coast map go through
 * FlyOnCoast, which enters the battlefield and puts the player's aircraft on a heading along X;
 * the others use an Airspace. A typical test lets the aircraft settle, uses Put to start the
 * approach from an exact state, and runs until contact. Damage rules, offline mode and game mode
 * are static and outlive a test's own objects.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Aircraft;

/// <summary>Aircraft that touch ground and sea.</summary>
public sealed class LandingTests
{
    /// <summary>Position at which the southern runway of Coast begins. The runway lies along X.</summary>
    private static readonly Vector3 Threshold = new(-1330, 12, -900);

    [Theory]
    [InlineData("bf109g", 55)]
    [InlineData("il2", 50)]
    [InlineData("mig29", 80)]
    public void An_aeroplane_lands_on_Coast_stops_and_takes_off_again_unharmed(string id, float speed)
    {
        using var coast = new Battlefield();
        Flight flight = FlyOnCoast(coast, id, Threshold + Vector3.UnitY * 400);
        HeadlessGame game = coast.Game;
        game.Press(Key.G);
        game.Press(Key.F);
        // Leaves time for gear and flaps to move, high above the field, before the aircraft is put
        // on its final approach.
        game.Run(4);
        Assert.Equal((true, FlapType.Landing), (flight.Sim.isGearDown.Get(), flight.Sim.flapType.Get()));

        // Starts 150 m before the runway and 16 m above it. The aim falls by 0.08 per metre, or 12
        // m on the way, so it crosses the threshold about 4 m up.
        flight.Put(Threshold + new Vector3(-150, 16, 0), Turn.Euler(-3, 90, 0), speed);
        flight.Aim = new Vector3(1, -0.08f, 0);
        flight.Sim.throttle = 20;
        game.RunUntil(flight.Sim.IsAnyColliderOnGround, atMostSeconds: 15);
        // Flattens the aim at the first contact and closes the throttle, so that the aircraft
        // rolls out and is not pressed on down the approach slope.
        flight.Aim = new Vector3(1, -0.01f, 0);
        flight.Sim.throttle = 0;
        game.RunUntil(() => flight.Speed < 0.3f, atMostSeconds: 30);
        // The runway lies along X, so the difference in Z is how far the aircraft has strayed
        // sideways.
        Assert.InRange(flight.Body.Position.Z - Threshold.Z, -20, 20);

        // After the aircraft has stopped and rolled again, closing the throttle must slow it down gradually, as after a landing.
        flight.Sim.throttle = 100;
        game.RunUntil(() => flight.Speed > speed / 2, atMostSeconds: 30);
        flight.Sim.throttle = 0;
        game.Run(0.2f);
        // For a landing speed of 55 the aircraft rolls at more than 27.5 and, 0.2 s after closing
        // the throttle, must still exceed 18.3.
        Assert.True(flight.Speed > speed / 3, "it stopped dead");

        flight.Sim.throttle = 100;
        game.RunUntil(() => flight.Speed > speed * 0.9f, atMostSeconds: 30);
        flight.Aim = new Vector3(1, 0.15f, 0);
        game.RunUntil(() => flight.Body.Position.Y > 100, atMostSeconds: 20);

        Assert.Equal((false, flight.Pawn.defaultHP), (flight.Pawn.isDestroyed, flight.Pawn.hp.Get()));
        Assert.Empty(game.Errors);
    }

    /// <param name="mode">The damage rules.</param>
    /// <param name="isTold">Whether another game decides about kills.</param>
    [Theory]
    [InlineData(EDamageMode.ModuleBased, false)]
    [InlineData(EDamageMode.HealthBased, false)]
    [InlineData(EDamageMode.ModuleBased, true)]
    public void A_crash_soon_after_a_hit_is_the_shooters_kill_and_shown_as_such_and_another_one_is_nobodys(EDamageMode mode, bool isTold)
    {
        using var air = new Airspace();
        GameModeManager.Instance.StartGameMode(new PlainMode());
        GameDataManager.DamageMode = mode;
        Flight hit = air.Fly("mi24"), unlucky = air.Launch("mi24", new Vector3(600, 30, 0));
        FlightFireSystem gun = air.Launch("il2", Vector3.UnitY * 2100).Parts.fireSystems[0];
        // Waits for the protection after the launch to run out before the hit is reported.
        air.Game.RunUntil(() => hit.Pawn.GodModeBuffCounter == 0, atMostSeconds: 15);
        var kills = new List<BaseInitSystem>();
        gun.OnDestroyed.AddListener(kills.Add);
        // Raises the damage event by hand instead of firing. The encoded id carries the indices of
        // shooter and gun, which tie the hit to the gun whose kills are being recorded.
        hit.Pawn.OnDamaged.Invoke(new OnDamagedCallback(gun, BulletUIDUtil.EncodeUID(gun.baseInitSystem!.GetIndex(), gun.GetIndex(), 1, 0), 5, hit.Body.Position));
        // Both helicopters fall from 30 m at 40 m/s and crash within a second. They differ in that
        // one of them has just been hit.
        foreach (Flight falling in (Flight[])[hit, unlucky])
            (falling.Body.Position, falling.Body.Velocity) = (falling.Body.Position with { Y = 30 }, Vector3.UnitY * -40);

        // Offline mode is off during the crash only where another game decides. Then this game
        // must credit nobody, although the hit is the same.
        GameDataManager.OfflineMode.Set(!isTold);
        air.Game.RunUntil(() => !hit.Unit.IsAlive && !unlucky.Unit.IsAlive, atMostSeconds: 10);
        GameDataManager.OfflineMode.Set(true);
        // The helicopter that was not hit must be missing from the list in each case.
        Assert.Equal(isTold ? [] : [hit.Unit], kills);
        air.Game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.DEATH_REPLAY_PANEL), atMostSeconds: 1);

        // Puts back the static state, which disposing of the Airspace does not cover here, so that
        // later tests start without this mode, its rewards or its damage rules.
        GameModeManager.Instance.ExitGameMode();
        BattleRewardData.battleRewardQueue.Clear();
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
    }

    [Fact]
    public void The_sea_drowns_an_aircraft_and_the_walls_around_the_battlefield_let_it_pass()
    {
        using var coast = new Battlefield();
        Flight flight = FlyOnCoast(coast, "bf109g", new Vector3(1200, 60, 0));
        // The aircraft starts at X 1200 and flies along X, so getting past 3000 undestroyed shows
        // that the walls do not stop it.
        coast.Game.RunUntil(() => flight.Body.Position.X > 3000, atMostSeconds: 20);
        Assert.False(flight.Pawn.isDestroyed);

        flight.Aim = new Vector3(1, -0.3f, 0);
        coast.Game.RunUntil(() => flight.Pawn.isDestroyed, atMostSeconds: 10);

        // The aircraft must be destroyed at the surface, neither in the air nor deep below it.
        Assert.InRange(flight.Body.Position.Y - OceanManager.Instance.GetSeaLevel(), -5, 1);
    }

    /// <summary>
    /// The last two values bound the share of hit points left. At a speed of 12 the health rules
    /// leave 30 to 45 per cent, while the module rules already kill.
    /// </summary>
    [Theory]
    [InlineData(EDamageMode.HealthBased, 6, 1f, 1f)]
    [InlineData(EDamageMode.HealthBased, 12, 0.3f, 0.45f)]
    [InlineData(EDamageMode.HealthBased, 21, 0f, 0f)]
    [InlineData(EDamageMode.ModuleBased, 6, 1f, 1f)]
    [InlineData(EDamageMode.ModuleBased, 12, 0f, 0f)]
    public void A_belly_landing_costs_hit_points_by_its_speed_and_without_them_it_kills(EDamageMode mode, float speed, float leastLeft, float mostLeft)
    {
        using var air = new Airspace();
        GameDataManager.DamageMode = mode;
        Flight flight = air.Launch("mig29", Vector3.UnitY * 100, static sim => sim.throttle = 0);
        air.Game.Run(2);
        flight.Put(Vector3.UnitY * 1.5f, Quaternion.Identity, speed);

        air.Game.Run(2);

        // A unit that is gone counts as having nothing left, so its hit points are not read.
        Assert.InRange(flight.Unit.IsGone ? 0 : (float)flight.Pawn.hp.Get() / flight.Pawn.defaultHP, leastLeft, mostLeft);
    }

    [Fact]
    public void Of_twenty_dives_into_a_hill_all_end_on_its_face()
    {
        using var air = new Airspace();
        SceneObject hill = Scene.Create("Hill");
        hill.Layer = SceneLayers.TerrainLayer;
        // Tilting by -25 degrees about X makes the slope rise ahead of aircraft that fly along Z;
        // its middle is 1000 m up.
        hill.Transform.SetPose(Vector3.UnitY * 1000, Turn.Euler(-25, 0, 0));
        // Two triangles form a square 1800 m wide without any thickness. At 300 m/s an aircraft
        // covers 5 m in a sixtieth of a second, so testing positions frame by frame could miss it.
        hill.Add<MeshCollider>(static shell => shell.Mesh = new Mesh([new(-900, 0, -900), new(-900, 0, 900), new(900, 0, -900), new(900, 0, 900)], [0, 1, 2, 2, 1, 3]));
        // The first six roster types take turns. Spacing them by 80 m from -800 to 720 keeps the
        // twenty apart and above the hill.
        Flight[] flights = [.. Enumerable.Range(0, 20).Select(i => air.Launch(Roster.Aircraft[i % 6], new Vector3(i * 80 - 800, 3000, 0)))];
        var depths = new List<float>();
        foreach ((int i, Flight flight) in flights.Index())
        {
            flight.Sim.isGearDown.Set(i % 4 == 0);
            // Records the place at the moment of destruction in the hill's own space, where Y is
            // the distance from its face and negative means behind it.
            flight.Unit.OnVehicleDestroyed.AddListener(() => depths.Add(hill.Transform.ToLocal(flight.Body.Position).Y));
        }

        air.Game.Run(3);
        foreach ((int i, Flight flight) in flights.Index())
            flight.Put(new Vector3(i * 80 - 800, 1030 + i, -40), Turn.Euler(10 + 3 * i, 0, 0), 300);
        air.Game.Run(1);

        // An aircraft that got through the hill would leave no entry, so the count is checked
        // before the depths.
        Assert.Equal(flights.Length, depths.Count);
        Assert.All(depths, static depth => Assert.InRange(depth, -0.5f, 15));
    }

    [Fact]
    public void The_helicopter_lifts_off_hovers_flies_a_kilometre_and_lands()
    {
        using var air = new Airspace();
        HeadlessGame game = air.Game;
        Flight flight = Flight.OfPlayer(game, "mi24", new Vector3(0, 0, -700), Quaternion.Identity, isOnGround: true);
        game.Run(3);
        Assert.Equal((false, 0, true), (flight.Sim.isEngineRunning.Get(), flight.Sim.throttle, flight.Sim.IsAnyColliderOnGround()));

        game.Press(Key.I);
        // The key stays down until the helicopter is above 60 m, then is let go before the hover
        // begins.
        game.Hold(Key.LeftShift);
        game.RunUntil(() => flight.Body.Position.Y > 60, atMostSeconds: 30);
        game.LetGo(Key.LeftShift);
        game.Press(Key.H);
        Vector3 place = flight.Body.Position;
        for (int second = 0; second < 30; second++)
        {
            game.Run(1);
            // Compares with the place where the hover was switched on, each second, so a slow
            // drift adds up and fails.
            Assert.InRange(Vector3.Distance(place, flight.Body.Position), 0, 5);
        }

        game.Press(Key.H);
        flight.Aim = new Vector3(0, -0.4f, 1);
        // From Z -700 to 300 is the kilometre. Hover is off on the way and comes on again to stop
        // the helicopter for the descent.
        game.RunUntil(() => flight.Body.Position.Z > 300, atMostSeconds: 60);
        game.Press(Key.H);
        flight.Aim = Vector3.UnitZ;

        // Control the power like a pilot: less while the aircraft sinks too slowly.
        game.RunUntil(() =>
        {
            // The wanted sink rate is an eighth of the height, between 1.5 and 12, and 82 is the
            // throttle when it is met. At 40 m the wanted rate is 5; sinking at 3 gives 82 - 8 * 2
            // = 66, so less power.
            flight.Sim.throttle = Math.Clamp(82 - 8 * (flight.Body.Velocity.Y + Math.Clamp(flight.Body.Position.Y / 8, 1.5f, 12)), 0, 100);
            return flight.Sim.IsAnyColliderOnGround();
        }, atMostSeconds: 90);
        flight.Sim.throttle = 0;
        game.Run(5);

        Assert.InRange(flight.Speed, 0, 0.3f);
        Assert.Equal((false, flight.Pawn.defaultHP), (flight.Pawn.isDestroyed, flight.Pawn.hp.Get()));
        Assert.Empty(game.Errors);
    }

    private static Flight FlyOnCoast(Battlefield coast, string id, Vector3 at)
    {
        // Switched off before the battlefield is entered, so that no intro camera runs when the
        // player's aircraft appears.
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();
        coast.Enter(new PlainMode(), "coast");
        MouseLockManager.Instance.AddLock(coast);
        return Flight.OfPlayer(coast.Game, id, at, Turn.Euler(0, 90, 0));
    }
}
