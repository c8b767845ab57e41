/*
 * Follows units from creation to removal: the order of their events, the flight of a blown-off
 * turret, removal halfway through assembly, vehicles that cannot be built, and the reuse of unit
 * numbers. Each test opens its own TestField and disposes of it at the end, and lets time pass
 * through field.Game. The tests read the game's global lists, such as Identity.GlobalTeamList, so
 * what they count depends on nothing else being alive in the field.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Interface;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Vehicle;

public sealed class UnitLifeTests
{
    [Fact]
    public void A_unit_is_possessed_announced_dies_and_goes_in_this_order()
    {
        using var field = new TestField();
        var story = new List<string>();
        VehicleInitSystem tank = null!;
        // The listeners are added before the tank is created, since possession is the first entry
        // expected in the story.
        VtrEventManager.AddListener<LocalPawnChangedEvent>(Driver);
        GameEventManager.OnNewVehicleSpawned.AddListener(unit => Tell("spawned", unit.IsAlive));
        GameEventManager.OnNewVehicleDestroyed.AddListener(unit => Tell("destroyed", unit.IsDestroyed));
        GameEventManager.OnNewVehicleRemoved.AddListener(unit => Tell("removed", unit.basePawn!.isDestroyed));

        // The callback receives the unit before it has loaded, in time to hear its own loading
        // events.
        tank = CreateVehicleUtility.CreateTankPlayer(TestField.Info("t34_85"), Vector3.Zero, Quaternion.Identity, unit =>
        {
            unit.OnVehiclePreLoaded.AddListener(() => Tell("before loaded", !unit.IsLoaded && BaseInitSystem.MainPlayer == unit));
            unit.OnVehicleLoaded.AddListener(() => Tell("loaded", unit.IsLoaded && GodModeUtil.IsGodMode(unit)));
            unit.OnVehicleDestroyed.AddListener(() => Tell("dead", unit.basePawn!.hp.Get() == 0));
            unit.OnSceneNodeDestroyed.AddListener(() => Tell("leaves", !unit.IsAlive));
        });
        field.Game.RunUntil(() => tank.IsLoaded, atMostSeconds: 10);
        Assert.Contains(tank.GetIdentity()!, Identity.GlobalTeamList);
        Assert.True(LocalPlayerController.HasPossessedPawn);

        tank.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        // A second death must change nothing: the story below holds "dead" and "destroyed" only
        // once.
        tank.basePawn.OnDeadActionCalled(EDeadActionType.Drown);
        // The wreck is still there after 4.8 s and must be gone after 5.3 s, so removal comes
        // about five seconds after death.
        field.Game.Run(4.8f);
        Assert.False(tank.IsGone);
        field.Game.Run(0.5f);

        VtrEventManager.RemoveListener<LocalPawnChangedEvent>(Driver);
        Assert.Equal(["driver True", "before loaded", "loaded", "spawned", "dead", "destroyed", "driver False", "leaves", "removed"], story);
        Assert.Null(BaseInitSystem.MainPlayer);
        Assert.Empty(Identity.GlobalTeamList);
        Assert.Empty(field.Game.Errors);

        // A wrong state changes the text of the entry, so the one comparison of the story checks
        // both the order and the state at each event.
        void Tell(string what, bool isSo) => story.Add(isSo ? what : $"{what}, but too early or too late");
        void Driver(LocalPawnChangedEvent change) => story.Add($"driver {change.pawn is not null}");
    }

    [Fact]
    public void Its_shells_going_off_throw_the_turret_up_and_it_comes_down_again()
    {
        using var field = new TestField();
        VehicleInitSystem tank = field.Spawn("t34_85");
        SceneObject turret = tank.referenceManager!.TurretSceneNode!;
        float seat = turret.Transform.Position.Y, top = seat;

        tank.basePawn!.OnDeadActionCalled(EDeadActionType.AmmoShellExploded);
        // The height is sampled every 0.1 s for 4.5 s, because the highest point falls somewhere
        // in between and cannot be read at the end.
        for (int i = 0; i < 45; i++)
        {
            field.Game.Run(0.1f);
            top = MathF.Max(top, turret.Transform.Position.Y);
        }

        Assert.InRange(top - seat, 1, 30);
        // The turret need not land on its ring, but it must be down again and not below the
        // ground, while the hull stays where it was.
        Assert.InRange(turret.Transform.Position.Y, 0, seat + 1.5f);
        Assert.InRange(tank.GetPosition().Length(), 0, 1);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void Removed_at_any_moment_of_its_assembly_a_unit_leaves_nothing_behind()
    {
        using var field = new TestField();
        // One unit comes and goes before counting, so that anything the first spawn sets up for
        // good is already in the baseline.
        field.Spawn("t34_85").ManualDestroy();
        field.Game.Run(1);
        (int, int) before = Count();

        int announced = 0;
        GameEventManager.OnNewVehicleSpawned.AddListener(_ => announced++);
        // Each round lets the assembly run one step of 0.02 s longer than the last, from no step
        // up to eleven. The loop ends with the round in which a unit is announced as spawned.
        for (int frames = 0; frames < 12 && announced == 0; frames++)
        {
            VehicleInitSystem tank = CreateVehicleUtility.CreateTankBot(TestField.Info("t34_85"), Vector3.Zero, Quaternion.Identity, TeamManager.Team.blue, isIdle: true);
            for (int i = 0; i < frames; i++)
                field.Game.Run(0.02f);
            tank.ManualDestroy();
            field.Game.Run(0.2f);
            Assert.Equal(before, Count());
        }

        // Shows that the rounds really reached the end of the assembly and did not just run out.
        Assert.Equal(1, announced);
        Assert.Empty(field.Game.Errors);

        (int, int) Count() => (GameWorldRunner.World!.Entities.Count, field.Game.Host.Roots.Count);
    }

    [Fact]
    public void A_vehicle_that_cannot_be_built_is_named_and_removed()
    {
        using var field = new TestField();
        VehicleInfo broken = new() { vehicleName = "Ghost", assetGuid = "ghost" };
        VehicleInitSystem ghost = CreateVehicleUtility.CreateTankBot(broken, Vector3.Zero, Quaternion.Identity, TeamManager.Team.blue, isIdle: true);
        // A sound tank is spawned after the broken one, to show that the failure does not hold up
        // those that follow.
        VehicleInitSystem tank = field.Spawn("t34_85");

        Assert.True(ghost.IsGone);
        Assert.True(tank.IsAlive);
        Assert.Contains(field.Game.Errors, error => error.Contains("Ghost"));
    }

    [Fact]
    public void A_vehicle_with_one_guid_on_two_guns_is_refused_by_name_and_the_others_go_on()
    {
        using var field = new TestField();
        VehicleInitSystem other = field.Spawn("pt76", new Vector3(20, 0, 0));
        VehicleInfo info = TestField.Info("t34_85");
        VehicleTextData? numbers = null;
        VehicleTextDataManager.LoadCommonVehicleTextData(info, loaded => numbers = loaded);
        field.Game.RunUntil(() => numbers is not null, atMostSeconds: 10);
        try
        {
            // The spawn on the next line works from these loaded numbers, so the doubled guid
            // reaches it.
            numbers!.tankModuleGuid.simpleFireGunGuids = [numbers.tankModuleGuid.mainFireGunGuid];
            Assert.True(field.Spawn("t34_85").IsGone);
        }
        finally
        {
            // Drops the altered numbers even if the assertion fails, so that later loads of this
            // tank do not get the doubled guid.
            VehicleTextDataManager.ClearAssets();
        }

        field.Game.Run(1);
        // Exactly one error is allowed, and it must carry the vehicle's name.
        Assert.Contains(info.vehicleName, Assert.Single(field.Game.Errors));
        Assert.Equal([other.GetIdentity()!], Identity.GlobalTeamList);
        Assert.True(field.Spawn("is3").IsAlive);
    }

    [Fact]
    public void Numbers_of_units_are_used_again()
    {
        using var field = new TestField();
        VehicleInitSystem first = field.Spawn("t34_85"), second = field.Spawn("pt76", new Vector3(20, 0, 0));
        long number = first.GetIndex();
        Assert.NotEqual(number, second.GetIndex());

        first.ManualDestroy();
        field.Game.Run(0.1f);
        // The freed number goes to the next unit, even one of another kind, while the second unit
        // keeps its own.
        Assert.Equal(number, field.Spawn("pt76").GetIndex());
    }
}
