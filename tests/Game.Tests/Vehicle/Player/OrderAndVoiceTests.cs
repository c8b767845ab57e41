using System.Numerics;
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.Vehicle.Player;

using Line = CrewVoiceManager.CrewVoiceType;

/// <summary>What the player tells friends, and what the crew tells the player.</summary>
public sealed class OrderAndVoiceTests : IDisposable
{
    private readonly Armoury _field = new();

    public void Dispose() => _field.Dispose();

    [Fact]
    public void The_three_nearest_friends_follow_attack_defend_and_are_freed()
    {
        _field.FindWays();
        VehicleInitSystem player = _field.Player();
        VehicleInitSystem[] friends = [.. new[] { -90, 70, 110, 220 }.Select(x => _field.Bot("t34_85", new Vector3(x, 0, -60), TeamManager.Team.red, isIdle: false))];
        VehicleInitSystem[] squad = friends[..3];

        Call(EClientTacticAction.FollowMe);
        Assert.Equal([ECommanderTaskType.Follow, ECommanderTaskType.Follow, ECommanderTaskType.Follow, ECommanderTaskType.None], friends.Select(OrderOf));
        _field.Game.RunUntil(() => squad.All(friend => Vector3.Distance(friend.GetPosition(), player.GetPosition()) < 55), atMostSeconds: 60);
        Assert.Equal(3, GroundSquadManager.Instance.MemberCount);

        _field.LookAt(player, new Vector3(0, 0, 200));
        Call(EClientTacticAction.Attack);
        Assert.All(squad, static friend => Assert.InRange(friend.GetBotPathProvider()!.GetPathDestination().Z, 170, 230));
        _field.Game.RunUntil(() => squad.All(static friend => friend.GetPosition().Z > 60), atMostSeconds: 60);

        Call(EClientTacticAction.Defence);
        _field.Game.Run(8);
        Assert.All(squad, static friend => Assert.InRange(friend.GetRigidbody()!.Velocity.Length(), 0, 1));

        Call(EClientTacticAction.CancelCommands);
        Assert.All(friends, static friend => Assert.Equal(ECommanderTaskType.None, OrderOf(friend)));
        Assert.Equal(0, GroundSquadManager.Instance.MemberCount);
    }

    [Fact]
    public void A_bot_that_is_shot_at_finds_out_by_whom_after_a_while()
    {
        VehicleInitSystem shooter = _field.Bot("t34_85", Vector3.Zero, TeamManager.Team.red), victim = _field.Bot("is3", new Vector3(0, 0, 150));
        var crew = new Listener();
        victim.thinkLogic = crew;
        victim.basePawn!.UnPossessed();
        victim.basePawn.SpawnDefaultController();
        _field.Game.Run(0.5f);

        victim.basePawn.OnRicochet(shooter.vehicleComponents.mainTankFire!, 1);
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
        if (takesOver)
            Assert.True(PossessionService.Possess(tank, tank = friend));
        TankFire gun = tank.vehicleComponents.mainTankFire!;
        _field.Game.Run(15);
        var heard = new List<(Line, float)>();
        CrewVoiceManager.Instance.OnLineStarted.AddListener(line => heard.Add((line.Type, line.ParamValue)));

        InternalModule driver = tank.ModuleManager!.InternalModules.First(static module => module.IsDriverRole);
        gun.FireActionToClient(createBullet: false);
        _field.Game.Run(gun.GetReloadTime() + 4);
        Call(EClientTacticAction.Help);
        _field.Game.Run(4);
        driver.Component!.DoDamage(enemy.vehicleComponents.mainTankFire, 10000);
        _field.Game.Run(2);

        Assert.Equal([(Line.ShotFired, 0), (Line.AmmoLoaded, 0), (Line.TacticalCommand, 4), (Line.CrewKilled, 1)], heard.Take(4));
    }

    [Fact]
    public void The_crew_reports_for_battle_and_not_the_first_round()
    {
        _field.Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        var heard = new List<Line>();
        CrewVoiceManager.Instance.OnLineStarted.AddListener(line => heard.Add(line.Type));
        _field.Player();
        _field.Game.Run(3);
        Assert.Equal([Line.StartBattle], heard);
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(25, 0)]
    [InlineData(75, 1)]
    [InlineData(975, 19)]
    [InlineData(976, 20)]
    [InlineData(9000, 28)]
    public void The_crew_names_the_nearest_range_that_it_knows(float metres, int recording) => Assert.Equal(recording, CrewSituations.BucketTargetDistance(metres));

    private static ECommanderTaskType OrderOf(VehicleInitSystem friend) =>
        friend.TryGetCommanderTask(out CommanderTask? task) ? task.CommanderTaskType.Get() : ECommanderTaskType.None;

    private void Call(EClientTacticAction action)
    {
        ClientTacticActionClickEvent click = RecyclableVtrEvent.Get<ClientTacticActionClickEvent>();
        click.ClientTacticAction = action;
        VtrEventManager.DispatchEvent(click);
        _field.Game.Run(1);
    }

    private sealed class Listener : BotLogic
    {
        public List<BaseInitSystem> Attackers { get; } = [];

        public override void OnAttacked(BaseInitSystem attacker) => Attackers.Add(attacker);
    }
}
