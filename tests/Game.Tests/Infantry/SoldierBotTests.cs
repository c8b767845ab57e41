/*
 * Runs soldier bots on real maps and checks that they walk, follow, hunt, fight tanks and stop at
 * the shore. The constructor enters the proving ground and picks _middle, the point on the ground
 * around which the tests place their men. Enlist returns when the vehicles of its bots are loaded,
 * so orders can be given at once. Most waits are bounded by RunUntil, and the orders go through
 * the commander's tasks or straight to the path follower.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.FPS;
using Vantrel.Engine;
using Vantrel.Tests.AI;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.GameMode.Commander;
using Xunit;

namespace Vantrel.Tests.Infantry;

public sealed class SoldierBotTests : IDisposable
{
    private readonly Battlefield _field = new();
    private readonly Vector3 _middle;

    public SoldierBotTests()
    {
        _field.Enter(new PlainMode(), "proving-ground");
        _middle = Troops.GroundNear(PointManager.Instance.GetTeamSpawnCenter(TeamManager.Team.red), 5);
    }

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void They_arrive_in_every_direction_and_follow_and_hold()
    {
        ArmyInitSystem[] squad = Enlist(8, TeamManager.Team.red, _middle, isIdle: true);
        // Eight goals on a circle of 40 m, 45° apart, each moved to ground near it.
        Vector3[] goals = [.. squad.Select((_, i) => Troops.GroundNear(_middle + Vector3.Transform(Vector3.UnitZ * 40, Turn.Euler(0, 45 * i, 0)), 3))];
        foreach ((ArmyInitSystem soldier, Vector3 goal) in squad.Zip(goals))
            soldier.SetCommanderTask(ECommanderTaskType.Move, goal, null);
        bool[] arrived = new bool[squad.Length];
        // Each flag stays set once its man has been within 6 m, so they need not all be there at
        // the same moment. Count visits the whole squad each time; All would stop at the first man
        // still on his way and leave the flags behind him unset.
        Game.RunUntil(() => squad.Select((soldier, i) => arrived[i] |= Vector3.Distance(soldier.GetPosition(), goals[i]) < 6).Count(static isThere => isThere) == squad.Length, atMostSeconds: 30);

        squad[0].SetCommanderTask(ECommanderTaskType.Defence, goals[0], null);
        // Number 4 was sent the opposite way, at 180°, so he has to cross about 80 m to reach the
        // man he follows.
        squad[4].SetCommanderTask(ECommanderTaskType.Follow, default, squad[0].CameraFollowTarget);
        Game.Run(40);
        Assert.InRange(Vector3.Distance(squad[0].GetPosition(), goals[0]), 0, 8);
        Assert.InRange(Vector3.Distance(squad[4].GetPosition(), goals[0]), 0, 20);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void One_who_is_sent_against_a_crouching_man_kills_him()
    {
        ArmyInitSystem hunter = Enlist(1, TeamManager.Team.red, _middle)[0], prey = Enlist(1, TeamManager.Team.blue, _middle + Vector3.UnitX * 40, isIdle: true)[0];
        // The test needs a rifle in his hands; if the current weapon fires something else, he
        // changes to the next one.
        if (hunter.Weapon.currentBullet is not RifleBulletData)
            hunter.Parts.driver.SwitchWeapon(hunter.Parts.driver.CurrentWeaponId + 1);
        // Crouch comes before control is taken away, and the check 0.2 s later makes sure that he
        // really stays down.
        prey.Parts.movementFSM.ToggleCrouch();
        prey.Parts.playerData.CanControl = false;
        hunter.SetCommanderAttackTarget(prey);
        Game.Run(0.2f);
        Assert.Equal(EArmyMoveState.Crouch, prey.State);
        Game.RunUntil(() => prey.IsDestroyed, atMostSeconds: 60);
    }

    [Fact]
    public void Against_a_man_behind_a_wood_he_comes_on_until_he_sees_him_and_fires_in_bursts()
    {
        ArmyInitSystem prey = Enlist(1, TeamManager.Team.blue, _middle + Vector3.UnitX * 50, isIdle: true)[0], hunter = Enlist(1, TeamManager.Team.red, _middle, weapons: "ppsh41")[0];
        Vector3 way = prey.GetPosition() - hunter.GetPosition();
        // The block stands a third of the way from the prey to the hunter. Its long side is turned
        // across the line between them, and its 4 m of thickness lie along it.
        SceneObject wood = BotField.AddBlock(prey.GetPosition() - way / 3, new Vector3(4, 40, 40));
        (wood.Layer, wood.Transform.Rotation) = (SceneLayers.ViewObstacleLayer, Turn.Look(Vector3.Cross(way, Vector3.UnitY)));
        var shots = new List<float>();
        hunter.Weapon.OnFired.AddListener((_, _) => shots.Add(GameTime.Now));
        hunter.SetCommanderAttackTarget(prey);

        // A few good shots would kill the target.
        prey.basePawn!.GodModeBuffCounter++;
        // Pairs each shot with the third one after it, so four shots within 0.4 s make a burst:
        // shots at 0, 0.1, 0.2 and 0.3 s pass. With fewer than four shots there is no pair, and
        // the wait goes on.
        Game.RunUntil(() => shots.Zip(shots.Skip(3)).Any(static burst => burst.Second - burst.First < 0.4f), atMostSeconds: 60);
        // Takes back exactly the one protection added above, so that he can now be killed.
        prey.basePawn.GodModeBuffCounter--;
        Game.RunUntil(() => prey.IsDestroyed, atMostSeconds: 60);
    }

    [Fact]
    public void A_tank_and_a_soldier_with_a_rocket_find_and_hit_each_other_at_150_metres()
    {
        // Tries 36 directions, 10° apart, and takes the first place with a clear line at 1.5 m
        // above the ground. First throws if there is none.
        Vector3 far = Enumerable.Range(0, 36).Select(i => Troops.GroundNear(_middle + Vector3.Transform(Vector3.UnitZ * 150, Turn.Euler(0, 10 * i, 0)), 1))
            .First(place => !RayUtil.Linecast(_middle + 1.5f * Vector3.UnitY, place + 1.5f * Vector3.UnitY, SceneLayers.ViewMasks));
        OfflineBotBattlePlayer target = _field.Spawn(50, TeamManager.Team.blue, far);
        Enlist(1, TeamManager.Team.red, _middle, weapons: "panzerschreck");
        Game.RunUntil(() => !target.IsAlive, atMostSeconds: 60);

        // The first tank is dead by now. A second one at the same place has to find the soldier by
        // itself, as it gets no order.
        OfflineBotBattlePlayer hunter = BattlePlayerManager.Instance.CreateOfflineBotPlayer(51, "Tank", null);
        hunter.BotTeam = TeamManager.Team.blue;
        GameModeManager.Instance.AddBattlePlayer(hunter);
        hunter.CreateVehicle(Battlefield.AnyTank, far, Quaternion.Identity);
        Game.RunUntil(() => hunter.IsAlive && hunter.Vehicle!.GetBotTasks()?.GetCurrentTarget() is ArmyInitSystem, atMostSeconds: 30);
    }

    [Fact]
    public void Ten_against_ten_both_sides_kill()
    {
        ArmyInitSystem[] red = Enlist(10, TeamManager.Team.red, _middle), blue = Enlist(10, TeamManager.Team.blue, _middle + Vector3.UnitX * 70);
        // At least three must have fallen on each side.
        Game.RunUntil(() => red.Count(static soldier => !soldier.IsAlive) > 2 && blue.Count(static soldier => !soldier.IsAlive) > 2, atMostSeconds: 60);
        // Fights on and then leaves the battle, so that the check for errors also covers later
        // deaths and the clearing up.
        Game.Run(8);
        _field.Leave();
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Sent_to_a_boat_they_go_as_far_as_the_shore()
    {
        // The constructor has already entered another map, which must be left first.
        _field.Leave();
        _field.Enter(new PlainMode(), "coast");
        ArmyInitSystem walker = Enlist(1, TeamManager.Team.red, PointManager.Instance.GetTeamSpawnCenter(TeamManager.Team.red), isIdle: true)[0];
        ArmyPathFollower follower = ((ArmyBotController)walker.basePawn!.Controller!).PathFollower!;
        follower.SetDestination(PointManager.Instance.GetSpawnZones(TeamManager.Team.red, ESpawnPointType.OnWater)[0].Center);
        Game.RunUntil(follower.HasValidPath, atMostSeconds: 3);
        // The value is the depth of the ground under the sea: 1 m under water gives 1, a hill 30 m
        // above it gives -30. The path may wade down to 1.7 m, and the lower bound just lets dry
        // land pass.
        Assert.All(follower.Waypoints.ToArray(), static place => Assert.InRange(OceanManager.Instance.GetSeaLevel() - CommanderSteps.Ground(place).Y, -1000, 1.7f));
    }

    private ArmyInitSystem[] Enlist(int count, TeamManager.Team team, Vector3 place, bool isIdle = false, params string[] weapons)
    {
        // Ids continue after the players already in the battle, so squads enlisted one after the
        // other do not share any. The array enlists the bots at once and only once; a lazy query
        // would do it again with each poll below.
        OfflineBotBattlePlayer[] bots = [.. Enumerable.Range(BattleSteps.Players.Count + 1, count).Select(uid => Troops.Enlist(uid, team, () => Troops.GroundNear(place, 8), isIdle, weapons))];
        Game.RunUntil(() => bots.All(static bot => bot.Vehicle is { IsLoaded: true }), atMostSeconds: 20);
        return [.. bots.Select(static bot => (ArmyInitSystem)bot.Vehicle!)];
    }
}
