/*
 * Runs the smoke feature in a headless game, from the launch of a grenade to the end of its cloud.
 * The constructor waits for the runtime and starts a plain mode, so each test body begins in a
 * running game with a field of its own. Clouds come from a pawn's launcher, from a bot under fire,
 * or straight from the manager through Lay, which returns once the cloud has had time to act. All
 * of them end up in the shared list behind Clouds, and the tests compare that list, the particle
 * counts and the intensities kept by each vehicle at chosen moments of game time.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;
using Team = Vantrel.Core.TeamManager.Team;

namespace Vantrel.Tests.Effects;

/// <summary>Smoke is thrown, hides the units in it, and clears.</summary>
public sealed class SmokeTests : IDisposable
{
    /// <summary>
    /// Field initializers run before the constructor body, which already needs the game. xUnit
    /// creates a new instance for each test case, so no two cases share a field.
    /// </summary>
    private readonly TestField _field = new();

    public SmokeTests()
    {
        Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        GameModeManager.Instance.StartGameMode(new PlainMode());
    }

    private HeadlessGame Game => _field.Game;
    private static List<ISmokeAreaComponent> Clouds => SmokeAreaManager.Instance.SmokeAreaComponents;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void One_charge_throws_a_grenade_from_each_tube_and_hides_the_tank_until_the_smoke_clears()
    {
        VehicleInitSystem tank = _field.Spawn("ru251");
        IVehiclePawn pawn = tank.vehicleComponents.baseVehiclePawn!;
        List<SmokeLaunchTube> tubes = tank.CurPlayerStateParam.smokeEmitProfile.launchTubes;
        int charges = pawn.SmokeConsumeItem.GetCount();
        Game.Run(1);

        pawn.CreateSmoke();
        // The second call comes before the game has run on. The count below must fall by one only,
        // so a repeated order during a launch may not cost another charge.
        pawn.CreateSmoke();
        Game.Run(3);
        Assert.Equal(charges - 1, pawn.SmokeConsumeItem.GetCount());
        // Height is dropped, since only the bearing and the ground distance matter. Sorting by X
        // brings the clouds into the order of the tubes, which works as long as the profile lists
        // them by rising angle and the tank looks along +Z.
        List<Vector3> ways = [.. Clouds.Select(cloud => (cloud.SmokeTransform.Position - tank.GetPosition()) with { Y = 0 }).OrderBy(way => way.X)];
        // Compared before the loop because Zip stops at the shorter list and would hide a missing
        // cloud.
        Assert.Equal(tubes.Count, ways.Count);
        foreach ((SmokeLaunchTube tube, Vector3 way) in tubes.Zip(ways))
        {
            Assert.Equal(tube.angle, Turn.Signed(Vector3.UnitZ, way, Vector3.UnitY), tolerance: 5);
            // The tube's distance is the lower bound, and up to 6 m more are accepted. A tube set
            // to 20 passes with a cloud between 20 and 26.
            Assert.InRange(way.Length(), tube.distance, tube.distance + 6);
        }

        Assert.True(tank.IsInSmoke());
        // Three seconds have already passed since the launch, so another full duration goes beyond
        // the end of the clouds.
        Game.Run(tank.CurPlayerStateParam.smokeProfile.duration);
        Assert.Empty(Clouds);
        Assert.False(tank.IsInSmoke());
        Assert.Empty(Game.Errors);
    }

    /// <summary>
    /// The first row is the vehicle without a launcher. The second is the tank that does throw
    /// smoke in the test above, so there only the damage mode can be the reason for the refusal.
    /// The unchanged count shows that a refused order costs nothing.
    /// </summary>
    [Theory]
    [InlineData("jagdpanzer38", EDamageMode.ModuleBased)]
    [InlineData("ru251", EDamageMode.HealthBased)]
    public void There_is_no_smoke_without_a_launcher_or_against_the_rules(string vehicle, EDamageMode rules)
    {
        GameDataManager.DamageMode = rules;
        IVehiclePawn pawn = _field.Spawn(vehicle).vehicleComponents.baseVehiclePawn!;
        int charges = pawn.SmokeConsumeItem.GetCount();
        Game.Run(1);
        pawn.CreateSmoke();
        Game.Run(3);
        Assert.Empty(Clouds);
        Assert.Equal(charges, pawn.SmokeConsumeItem.GetCount());
    }

    [Fact]
    public void A_tank_that_drives_through_is_hidden_without_a_gap_and_most_in_the_middle()
    {
        VehicleInitSystem tank = _field.Spawn("tiger_e");
        // The cloud covers Z from 10 to 30. The drive ends beyond 40, so the samples include clear
        // air behind it.
        Lay(new Vector3(0, 0, 20), radius: 10, seconds: 60);
        var hidden = new List<float>();
        Game.RunUntil(() =>
        {
            // The input is set again at each check, so that the tank keeps driving.
            tank.vehicleComponents.vehicleController!.vehicleInput!.accelG = 1;
            hidden.Add(tank.SmokeIntensities.Values.Sum());
            return tank.GetPosition().Z > 40;
        }, atMostSeconds: 40);

        // Pairs each sample with the next and counts the changes between hidden and visible. 0,
        // 0.2, 0.6, 0.1, 0 has two, one on entry and one on exit, while a gap as in 0, 0.2, 0,
        // 0.3, 0 would give four.
        Assert.Equal(2, hidden.Zip(hidden.Skip(1)).Count(frames => frames.First > 0 != frames.Second > 0));
        Assert.True(hidden.Max() > 2 * hidden.First(intensity => intensity > 0));
    }

    [Fact]
    public void A_tank_that_is_destroyed_inside_leaves_no_entry_and_a_cloud_that_is_used_again_hides_again()
    {
        VehicleInitSystem victim = _field.Spawn("t34_85");
        ISmokeAreaComponent first = Lay(Vector3.Zero, radius: 15, seconds: 4);
        Assert.True(victim.IsInSmoke());
        victim.basePawn!.OnDeadActionCalled(EDeadActionType.AmmoShellExploded);
        Game.Run(0.5f);
        victim.ManualDestroy();
        Game.Run(0.5f);
        // The cloud of 4 seconds has not run out yet, so the entry must go because the vehicle
        // does, not because the smoke ends.
        Assert.Empty(victim.SmokeIntensities);

        // At 100 m this tank is far outside the first cloud.
        VehicleInitSystem next = _field.Spawn("t34_85", new Vector3(100, 0, 0));
        Game.RunUntil(() => Clouds.Count == 0, atMostSeconds: 4);
        // Same object, not an equal one: the finished cloud has to come back from reuse, and its
        // earlier life must not keep it from hiding a new unit.
        Assert.Same(first, Lay(next.GetPosition(), radius: 15, seconds: 10));
        Assert.True(next.IsInSmoke());
        SmokeAreaManager.Instance.ClearSmokes();
        // Checked without running a frame, so clearing has to remove the particles at once. The
        // units get half a second to notice.
        Assert.Equal(0, Puffs(first));
        Game.Run(0.5f);
        Assert.False(next.IsInSmoke());
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Who_clears_the_air_as_a_cloud_ends_still_sees_the_next_one()
    {
        Lay(Vector3.Zero, radius: 15, seconds: 1);
        Game.Run(1);
        // Not awaited: the delay starts here, just before a cloud of the same 2 seconds is laid,
        // so that clearing falls close to the end of that cloud. The third cloud must outlive
        // both.
        Task clearing = ClearAfter(2);
        Lay(Vector3.Zero, radius: 15, seconds: 2);
        Game.RunUntil(() => clearing.IsCompleted, atMostSeconds: 3);
        Lay(Vector3.Zero, radius: 15, seconds: 10);
        Assert.Single(Clouds);
        Assert.Empty(Game.Errors);

        static async Task ClearAfter(float seconds)
        {
            await Frame.Delay(seconds);
            SmokeAreaManager.Instance.ClearSmokes();
        }
    }

    [Fact]
    public void Who_joins_late_sees_the_cloud_as_the_others_do_and_no_longer()
    {
        int usual = Puffs(Lay(Vector3.Zero, radius: 15, seconds: 14));
        // With 10 of 14 seconds gone, 4 are left. The cloud must be full at once, still be full
        // after 2 seconds, and be gone after 2 more, while the first one remains.
        ISmokeAreaComponent late = Lay(new Vector3(100, 0, 0), radius: 15, seconds: 14, age: 10);
        Assert.Equal(usual, Puffs(late));
        Game.Run(2);
        Assert.Equal(usual, Puffs(late));
        Game.Run(2);
        Assert.DoesNotContain(late, Clouds);
        Assert.Single(Clouds);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(150)]
    public void Smoke_around_either_of_the_two_breaks_the_lock(float cloudAt)
    {
        VehicleInitSystem player = _field.Spawn("t34_85", isPlayer: true);
        // The enemy takes whichever side the player did not get, since a lock needs an opponent.
        VehicleInitSystem enemy = _field.Spawn("tiger_e", new Vector3(0, 0, 150), player.OwnerTeam == Team.red ? Team.blue : Team.red);
        FireLockComponent locking = player.Entity!.Get<FireLockComponent>()!;
        Game.Run(1);
        locking.LockTarget();
        Game.Run(2);
        // Proves that the lock held before the smoke, otherwise the null below would say nothing.
        Assert.Same(enemy, locking.lockTarget);

        Lay(new Vector3(0, 0, cloudAt), radius: 15, seconds: 10);
        Assert.Null(locking.lockTarget);
    }

    /// <summary>
    /// The fourth combination is left out, as neither condition for smoke would hold there.
    /// </summary>
    [Theory]
    [InlineData(true, false)]
    [InlineData(false, false)]
    [InlineData(true, true)]
    public void A_bot_that_is_shot_at_again_and_again_lays_smoke_if_the_rule_says_so_and_no_player_has_taken_its_place(bool isAllowed, bool isTakenOver)
    {
        GameDataManager.BotSmoke = isAllowed;
        VehicleInitSystem bot = _field.Spawn("panther_g");
        var attack = new TankAttackHandler { Vehicle = bot };
        for (int i = 0; i < 300; i++)
            attack.OnAttacked(bot);
        // Taken over after the attacks but before the game runs on, so the bot has had every cause
        // to lay smoke and no time to do it.
        if (isTakenOver)
            LocalPlayerController.GetOrCreate()!.Possess(bot.basePawn!);
        Game.Run(8);
        Assert.Equal(isAllowed && !isTakenOver, bot.IsInSmoke());
    }

    private static int Puffs(ISmokeAreaComponent cloud) => ((SimpleSmokeAreaComponent)cloud).particleSystems.Sum(static system => system.Count);

    /// <summary>
    /// Returns the last entry of the list, so it relies on new and reused clouds being added at the
    /// end. The extra 0.3 seconds let particles and intensities catch up. They count against the
    /// duration, so a cloud must last longer than that to be found here.
    /// </summary>
    private ISmokeAreaComponent Lay(Vector3 at, float radius, float seconds, float age = 0)
    {
        Task laying = SmokeAreaManager.Instance.CreateSmoke(new CreateSmokeParameter { Position = at, Time = age, Duration = seconds, Scale = new SmokeProfile { radius = radius }.GetScale() });
        Game.RunUntil(() => laying.IsCompleted, atMostSeconds: 5);
        Game.Run(0.3f);
        return Clouds[^1];
    }
}
