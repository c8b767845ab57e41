/*
 * Plays scenes in a headless game to check how friends obey the player and which lines the crew
 * speaks. Orders go out as click events through Call, which then runs the game for a second, and
 * the friends' tasks or movement show what came of them. The voice tests collect started lines in
 * a list and compare kind, parameter and order, so the moment at which the listener is added
 * decides what counts. xUnit builds the class anew for each test case, so the world in _field is
 * fresh each time and Dispose tears it down.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.Utils;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle.Player;

using Line = CrewVoiceManager.CrewVoiceType;

/// <summary>The player's orders to friends, and the crew's reports to the player.</summary>
public sealed class OrderAndVoiceTests : IDisposable
{
    private readonly WeaponFixture _field = new();

    public void Dispose() => _field.Dispose();

    [Fact]
    public void The_three_nearest_friends_follow_attack_defend_and_are_freed()
    {
        _field.BakeNavMesh();
        VehicleInitSystem player = _field.Player();
        // The fourth friend stands at x = 220, twice as far out as the third, so it is the one
        // that must be left without an order in the first check.
        VehicleInitSystem[] friends = [.. new[] { -90, 70, 110, 220 }.Select(x => _field.Bot("t34_85", new Vector3(x, 0, -60), TeamManager.Team.red, isIdle: false))];
        VehicleInitSystem[] squad = friends[..3];

        Call(EClientTacticAction.FollowMe);
        Assert.Equal([ECommanderTaskType.Follow, ECommanderTaskType.Follow, ECommanderTaskType.Follow, ECommanderTaskType.None], friends.Select(OrderOf));
        // The distances are measured only once the squad has formed, because until then the
        // friends are still on their way.
        _field.Game.RunUntil(static () => GroundSquadManager.Instance.State.Get() == EFormationState.Formed, atMostSeconds: 60);
        Assert.All(squad, friend => Assert.InRange(Vector3.Distance(friend.GetPosition(), player.GetPosition()), 0, 30));
        Assert.Equal(3, GroundSquadManager.Instance.MemberCount);

        _field.LookAt(player, new Vector3(0, 0, 200));
        Call(EClientTacticAction.Attack);
        // The player looks at z = 200, and each friend's path may end up to 30 metres before or
        // beyond it, as the friends do not share one spot.
        Assert.All(squad, static friend => Assert.InRange(friend.GetBotPathProvider()!.GetPathDestination().Z, 170, 230));
        _field.Game.RunUntil(() => squad.All(static friend => friend.GetPosition().Z > 60), atMostSeconds: 60);

        // The sky has no position to attack, but the friends can hold theirs.
        _field.LookAt(player, new Vector3(0, 500, 200));
        // Defence comes first so that there is an order to keep: the attack on the sky must not
        // replace it. Eight seconds then give the friends time to brake from the advance.
        Call(EClientTacticAction.Defence);
        Call(EClientTacticAction.Attack);
        _field.Game.Run(8);
        Assert.All(squad, static friend => Assert.InRange(friend.GetRigidbody()!.Velocity.Length(), 0, 1));

        Call(EClientTacticAction.CancelCommands);
        Assert.All(friends, static friend => Assert.Equal(ECommanderTaskType.None, OrderOf(friend)));
        Assert.Equal(0, GroundSquadManager.Instance.MemberCount);

        // The order goes to the friends that are nearest now.
        player.GetRigidbody()!.Position = new Vector3(220, 1, -30);
        // The player now stands 30 metres from where the fourth friend was spawned, and that
        // friend, passed over at first, has to be among the chosen.
        Call(EClientTacticAction.FollowMe);
        Assert.Equal(ECommanderTaskType.Follow, OrderOf(friends[3]));
    }

    [Theory]
    [InlineData(1, 1)]
    [InlineData(BulletUIDUtil.FIRE_BURN_UID, 0)]
    public void An_arrow_points_to_who_has_hit_the_player_but_not_to_who_once_lit_his_fuel(long shot, int count)
    {
        VehicleInitSystem player = _field.Player(), enemy = _field.Bot("is3", new Vector3(0, 0, 200));
        int arrows = 0;
        EventDispatcherDelegate<IndicatorEvent> see = _ => arrows++;
        VtrEventManager.AddListener(see);
        // The callback is invoked directly, so no shell has to fly and the shot's number is all
        // that differs between the cases: 1 raises one IndicatorEvent, FIRE_BURN_UID raises none.
        player.basePawn!.OnDamaged.Invoke(new OnDamagedCallback(enemy.vehicleComponents.mainTankFire, shot, 5, player.GetPosition()));
        // The event manager is static, so the listener comes off before the assert, which would
        // leave it behind if it threw.
        VtrEventManager.RemoveListener(see);
        Assert.Equal(count, arrows);
    }

    [Theory]
    [InlineData("t34_85")]
    [InlineData("sdkfz234_2")]
    public void A_friend_that_shall_defend_stands_as_it_stood(string guid)
    {
        _field.BakeNavMesh();
        _field.Player();
        VehicleInitSystem friend = _field.Bot(guid, new Vector3(-150, 0, 0), TeamManager.Team.red, heading: 90, isIdle: false);
        Call(EClientTacticAction.FollowMe);
        _field.Game.Run(3);

        // The task is set on the friend itself with Vector3.Zero as its position, far from where
        // it was spawned at x = -150. It must brake and stay there, not drive to that point.
        friend.SetCommanderTask(ECommanderTaskType.Defence, Vector3.Zero, null);
        float heading = Turn.Angles(friend.GetRotation()).Y;
        _field.Game.Run(12);
        // The angles are subtracted without wrapping. That works because the friend starts at 90
        // degrees, well away from where the angle jumps.
        Assert.InRange(Turn.Angles(friend.GetRotation()).Y - heading, -20, 20);
        Assert.InRange(friend.GetRigidbody()!.Velocity.Length(), 0, 0.3f);
    }

    [Theory]
    [InlineData(EFormationType.Line, new[] { 0f, 0, -10, 0, 10, 0, -20, 0, 20, 0 })]
    [InlineData(EFormationType.Line, new[] { -5f, 0, -15, 0, 5, 0, 15, 0 })]
    [InlineData(EFormationType.Wedge, new[] { 0f, 0, -10, -8, 10, -8, -20, -16 })]
    [InlineData(EFormationType.Column, new[] { 0f, 0, 0, -10, 0, -20 })]
    public void A_squad_fills_its_places_from_the_leader_outwards(EFormationType type, float[] asideAndAhead)
    {
        // The numbers are pairs of X and Z. With a spacing of 10, five in a line stand at 0, -10,
        // 10, -20 and 20, while four have no middle place and start at -5. Each rank of the wedge
        // falls back by 8, each place in the column by 10.
        var places = new Vector3[asideAndAhead.Length / 2];
        FormationGeometry.CalculateOffsets(type, places, places.Length, spacing: 10);
        Assert.Equal(asideAndAhead, places.SelectMany(static place => new[] { place.X, place.Z }));
    }

    [Fact]
    public void The_crew_confirms_switches_and_tells_what_the_radar_does()
    {
        // This has to be set before the player spawns. Otherwise the radar could already be on,
        // and the first Toggle would switch it off.
        CommonDataManager.Instance.GetMiscSetting().autoRadarOnSpawn = EToggleOption.closed;
        BaseRadarSystem radar = _field.Player("gepard").GetRadarSystem()!;
        VehicleInitSystem enemy = _field.Bot("pt76", new Vector3(0, 0, 900));
        WeaponFixture.Hold(enemy, new Vector3(0, 200, 900));
        Assert.False(radar.IsActive);
        _field.Game.Run(15);
        var heard = new List<(Line, float)>();
        // Listening starts after 15 seconds, so that lines from the spawn stay out of the list.
        CrewVoiceManager.Instance.OnLineStarted.AddListener(line => heard.Add((line.Type, line.ParamValue)));

        Action[] deeds =
        [
            radar.Toggle, () => radar.TryLockTarget(enemy), radar.DropLock, radar.DeployChaff, radar.Toggle,
            () => Choose(EVehicleAction.ToggleStabilizer),
            () => Choose(EVehicleAction.ToggleBeam), () => Choose(EVehicleAction.ToggleBeam), () => Choose(EVehicleAction.ToggleBeam)
        ];
        // Six seconds between deeds let one line finish before the next is due. Nine deeds give
        // eight lines: the three presses of ToggleBeam bring only BeamState 0 and 1, so one of
        // them goes unspoken.
        foreach (Action deed in deeds)
        {
            deed();
            _field.Game.Run(6);
        }

        Assert.Equal([(Line.Radar, 0), (Line.Radar, 2), (Line.Radar, 3), (Line.Radar, 5), (Line.Radar, 1), (Line.Stabilizer, 1), (Line.BeamState, 0), (Line.BeamState, 1)], heard);

        static void Choose(EVehicleAction action)
        {
            VtrEventManager.DispatchEvent(new ClientVehicleActionClickEvent { VehicleAction = action });
        }
    }

    [Fact]
    public void A_bot_that_is_shot_at_finds_out_by_whom_after_a_while()
    {
        VehicleInitSystem shooter = _field.Bot("t34_85", Vector3.Zero, TeamManager.Team.red), victim = _field.Bot("is3", new Vector3(0, 0, 150));
        var crew = new Listener();
        // The listener is put in before the pawn gives up its controller and gets a new one, so
        // the new controller starts with it.
        victim.thinkLogic = crew;
        victim.basePawn!.UnPossessed();
        victim.basePawn.SpawnDefaultController();
        _field.Game.Run(0.5f);

        victim.basePawn.OnRicochet(shooter.vehicleComponents.mainTankFire!, 1);
        // The bot must know nothing after 1.3 seconds and name the shooter once by 2.3, so the
        // delay has to end between the two.
        _field.Game.Run(1.3f);
        Assert.Empty(crew.Attackers);
        _field.Game.Run(1);
        Assert.Same(shooter, Assert.Single(crew.Attackers));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_crew_tells_a_fight_in_its_order(bool takesOver)
    {
        VehicleInitSystem tank = _field.Player(), friend = _field.Bot("t34_85", new Vector3(30, 0, 0), TeamManager.Team.red);
        VehicleInitSystem enemy = _field.Bot("pt76", new Vector3(0, 0, 200));
        // Arguments are evaluated from left to right: the first passes the old tank, then the
        // second assigns the friend to the variable. Gun and driver below are therefore those of
        // the tank that the player now has.
        if (takesOver)
            Assert.True(PossessionService.Possess(tank, tank = friend));
        TankFire gun = tank.vehicleComponents.mainTankFire!;
        _field.Game.Run(15);
        var heard = new List<(Line, float)>();
        CrewVoiceManager.Instance.OnLineStarted.AddListener(line => heard.Add((line.Type, line.ParamValue)));

        InternalModule driver = tank.ModuleManager!.InternalModules.First(static module => module.IsDriverRole);
        gun.FireActionToClient(createBullet: false);
        // The wait outlasts the reload, so AmmoLoaded is spoken before the call for help.
        _field.Game.Run(gun.GetReloadTime() + 4);
        Call(EClientTacticAction.Help);
        _field.Game.Run(4);
        driver.Component!.DoDamage(enemy.vehicleComponents.mainTankFire, 10000);
        _field.Game.Run(2);

        // Killing the driver may bring further lines, so only the first four are compared.
        Assert.Equal([(Line.ShotFired, 0), (Line.AmmoLoaded, 0), (Line.TacticalCommand, 4), (Line.CrewKilled, 1)], heard.Take(4));
    }

    [Fact]
    public void The_crew_reports_for_battle_and_not_the_first_round()
    {
        _field.Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        var heard = new List<Line>();
        // Here the listener is added before the player spawns, since StartBattle is the line it
        // waits for. An AmmoLoaded for the first round would make the list too long.
        CrewVoiceManager.Instance.OnLineStarted.AddListener(line => heard.Add(line.Type));
        _field.Player();
        _field.Game.Run(3);
        Assert.Equal([Line.StartBattle], heard);
    }

    /// <summary>
    /// The cases up to 976 fit steps of 50 metres with ties going down: 75 lies between 50 and 100
    /// and gives 1, 975 gives 19, and 976 is already nearer to 1000 and gives 20. Far ranges have
    /// fewer recordings, for 9000 metres gives 28 and not 180.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(25, 0)]
    [InlineData(75, 1)]
    [InlineData(975, 19)]
    [InlineData(976, 20)]
    [InlineData(9000, 28)]
    public void The_crew_names_the_nearest_range_that_it_knows(float metres, int recording) => Assert.Equal(recording, CrewVoiceParameters.BucketTargetDistance(metres));

    /// <summary>
    /// A friend without a task counts as None, so one that was never called and one that was freed
    /// read alike.
    /// </summary>
    private static ECommanderTaskType OrderOf(VehicleInitSystem friend) =>
        friend.TryGetCommanderTask(out CommanderTask? task) ? task.CommanderTaskType.Get() : ECommanderTaskType.None;

    private void Call(EClientTacticAction action)
    {
        VtrEventManager.DispatchEvent(new ClientTacticActionClickEvent { ClientTacticAction = action });
        _field.Game.Run(1);
    }

    private sealed class Listener : BotLogic
    {
        public List<BaseInitSystem> Attackers { get; } = [];

        /// <summary>
        /// The base method is not called, so the attack is noted and the bot does not react to it
        /// through this hook.
        /// </summary>
        public override void OnAttacked(BaseInitSystem attacker) => Attackers.Add(attacker);
    }
}
