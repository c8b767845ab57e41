/*
 * Checks walking machines: how parts copy a leader's pose, how mechs walk, climb, fly and refuel,
 * and how bots on legs or tyres get around a wall. The tests spawn a mech, reach its controller
 * through Drive, set throttle or jets there and advance the game until a position or fuel level is
 * reached. Fuel has to be full before the jets are lit, and jets and throttle keep their state
 * until a test changes them.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.AI;
using Xunit;

namespace Vantrel.Tests.Vehicle;

public sealed class MechTests
{
    /// <summary>
    /// The leader is yawed by 70 and rolled by 30 degrees. Roll leaves the forward axis alone, so
    /// that must match in both cases, while the part's up axis leans 30 degrees only when the roll
    /// is copied.
    /// </summary>
    [Theory, InlineData(true, 30), InlineData(false, 0)]
    public void A_part_follows_another_and_takes_its_roll_only_if_asked(bool takesAxis, float roll)
    {
        using var field = new TestField();
        Transform leader = Scene.Create("Leader").Transform, part = Scene.Create("Part").Transform;
        part.Object.Add<MechTurretSync>(sync => (sync.syncTarget, sync.isSyncPosition, sync.isSyncRotation, sync.isSyncRotationAxis) = (leader, true, true, takesAxis));
        leader.SetPose(new Vector3(1, 2, 3), Turn.Euler(0, 70, 30));
        field.Game.Run(0.1f);
        Assert.Equal(leader.Position, part.Position);
        Assert.Equal(0, Turn.Between(leader.Forward, part.Forward), 0.1f);
        Assert.Equal(roll, Turn.Between(Vector3.UnitY, part.Up), 0.1f);
    }

    [Theory]
    [InlineData("bastion")]
    [InlineData("kestrel")]
    public void A_mech_walks_without_sliding_climbs_stops_at_a_wall_and_is_hit_where_it_stands(string guid)
    {
        using var field = new TestField();
        // Tilted by 20 degrees, the block comes out of the ground at about Z 280 and reaches a
        // height of some 10 m at the wall, whose near face is at Z 310.
        SceneObject ramp = BotField.AddBlock(new Vector3(0, -1, 280), new Vector3(40, 2, 80));
        ramp.Transform.Rotation = Turn.Euler(-20, 0, 0);
        BotField.AddBlock(new Vector3(0, 15, 311), new Vector3(40, 30, 2));
        VehicleInitSystem mech = field.Spawn(guid), enemy = field.Spawn("is3", new Vector3(100, 0, 0), TeamManager.Team.red);
        Drive(mech).vehicleInput!.accelG = 1;
        field.Game.Run(3);

        Transform foot = mech.referenceManager!.mechLegEndPointList[0].Transform;
        var way = new List<Vector3>();
        // The condition doubles as a recorder: it notes the foot's position whenever it is
        // evaluated, until the mech has passed Z 100.
        field.Game.RunUntil(() =>
        {
            way.Add(foot.Position);
            return mech.GetPosition().Z > 100;
        }, atMostSeconds: 30);
        // Anything within 2 cm of the lowest point seen counts as standing on the ground.
        float ground = way.Min(static place => place.Y) + 0.02f;
        // Picks the first complete step: skips the contact in which recording began, then the
        // swing, and takes the contact after it. From low, high, high, low, low, high it keeps the
        // two lows in the middle.
        Vector3[] planted = [.. way.SkipWhile(place => place.Y < ground).SkipWhile(place => place.Y >= ground).TakeWhile(place => place.Y < ground)];
        Assert.InRange(planted.Length, 8, 100);
        // While planted, the foot may slide 10 cm at most, though the body moves on above it.
        Assert.InRange(planted.Max(static place => place.Z) - planted.Min(static place => place.Z), 0, 0.1f);
        // The factor 3.6 turns metres per second into km/h, the unit of maxSpeed; the mech must
        // walk within 5 percent of it.
        Assert.InRange(mech.GetRigidbody()!.Velocity.Z * 3.6f / mech.CurEngineParam.maxSpeed, 0.95f, 1.05f);

        field.Game.RunUntil(() => mech.GetPosition().Z > 305, atMostSeconds: 60);
        // With the throttle still open, three more seconds against the wall show that the mech
        // neither passes it nor slips back down.
        field.Game.Run(3);
        Assert.InRange(mech.GetPosition().Z, 306, 309.5f);
        Assert.InRange(mech.GetPosition().Y, 9, 11.5f);

        Drive(mech).vehicleInput!.accelG = 0;
        // The mech has to stand still before the knee's position is read, or the shot would be
        // aimed at where the leg used to be.
        field.Game.Run(2);
        TankFire gun = enemy.vehicleComponents.mainTankFire!;
        BulletApplyDamageInfo? hit = null;
        gun.OnBulletApplyDamage.AddListener(info => hit = info);
        Vector3 knee = foot.Parent!.Parent!.Position;
        FiringRange.Launch(gun, gun.bulletDataList[0], knee, Vector3.UnitZ, distance: 15, shot: 1);
        field.Game.RunUntil(() => hit is not null, atMostSeconds: 1);
        Assert.InRange(Vector3.Distance(hit!.Value.hitPoint, knee), 0, 1);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void The_flying_one_clears_a_house_runs_dry_lands_and_refuels()
    {
        using var field = new TestField();
        // The house is 10 m high and reaches from Z 39 to 51.
        BotField.AddBlock(new Vector3(0, 5, 45), new Vector3(30, 10, 12));
        VehicleInitSystem mech = field.Spawn("kestrel");
        MechController drive = Drive(mech);
        // The exact comparison relies on the charge ending on fuelTime itself and not beyond it.
        field.Game.RunUntil(() => drive.fuelCharge == drive.mechParameter.fuelTime, atMostSeconds: 10);

        drive.vehicleInput!.accelG = 1;
        drive.OnSpacePressChanged(isPressed: true);
        field.Game.RunUntil(() => mech.GetPosition().Z > 20, atMostSeconds: 8);

        // The walker stays in the air while the game is paused.
        GameTime.Scale = 0;
        Vector3 place = mech.GetPosition();
        field.Game.Run(1);
        Assert.Equal(0, Vector3.Distance(place, mech.GetPosition()), 0.01f);
        // The scale has to be restored before going on, since the mech cannot get any further
        // while time stands still.
        GameTime.Scale = 1;
        field.Game.RunUntil(() => mech.GetPosition().Z > 45, atMostSeconds: 8);
        // Z 45 is the middle of the roof, so the mech must be at least 1 m above it here.
        Assert.InRange(mech.GetPosition().Y, 11, 60);
        // The jets are still requested while the fuel runs out, so it is the empty tank that ends
        // the flight and not a released key.
        field.Game.RunUntil(() => drive.fuelCharge == 0, atMostSeconds: 20);
        field.Game.RunUntil(() => !drive.isFlying, atMostSeconds: 20);
        drive.OnSpacePressChanged(isPressed: false);
        field.Game.RunUntil(() => drive.fuelCharge == drive.mechParameter.fuelTime, atMostSeconds: 12);
        Assert.InRange(mech.GetPosition().Y, -0.1f, 0.1f);
        Assert.Empty(field.Game.Errors);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_jets_go_out_and_it_comes_down_when_the_pilot_dies_or_leaves(bool dies)
    {
        using var field = new TestField();
        VehicleInitSystem mech = field.Spawn("kestrel");
        MechController drive = Drive(mech);
        field.Game.RunUntil(() => drive.fuelCharge == drive.mechParameter.fuelTime, atMostSeconds: 10);
        // Never released in this test: the landing has to follow from the loss of the pilot.
        drive.OnSpacePressChanged(isPressed: true);
        field.Game.RunUntil(() => mech.GetPosition().Y > 2, atMostSeconds: 4);

        if (dies)
        {
            mech.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        }
        else
        {
            mech.basePawn!.UnPossessed();
            mech.basePawn.SpawnDefaultController();
        }

        field.Game.Run(3);
        Assert.InRange(mech.GetPosition().Y, -0.1f, 0.1f);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void Bots_find_their_way_around_a_wall_on_legs_and_on_tyres()
    {
        using var field = new BotField();
        BotField.AddBlock(new Vector3(0, 4, 0), new Vector3(120, 8, 4));
        // Baked after the wall is in place, so that the paths lead around it.
        field.BakeNavMesh(size: 400);
        // Starts and goals face each other across the wall, which spans X -60 to 60. Index 2, for
        // example, starts at X 0 and has to go 60 m sideways. The headings differ by 72 degrees,
        // so that some bots must first turn round.
        Traveller[] all = [.. Roster.Mechs.Concat(Roster.Wheeled).Select((guid, i) => field.Send(guid, new Vector3(i * 25 - 50, 0, -60), new Vector3(i * 25 - 50, 0, 60), heading: i * 72))];
        field.Game.RunUntil(() => all.All(static bot => bot.HasArrived), atMostSeconds: 120);
        Assert.Empty(field.Game.Errors);
    }

    /// <summary>
    /// Needs a loaded mech. The cast throws for another kind of controller, while a missing one
    /// passes as null and fails only where the caller uses it.
    /// </summary>
    private static MechController Drive(VehicleInitSystem mech) => (MechController)mech.vehicleComponents.vehicleController!;
}
