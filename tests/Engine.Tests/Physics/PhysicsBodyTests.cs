/*
 * Drops, throws, pushes and moves rigid bodies and compares the outcome with simple laws of motion
 * or with where a sound shape must come to rest. Each test builds its own PhysicsRange, adds
 * bodies, steps the physics and disposes the range at the end. A physics step lasts 0.04 s, so 25
 * steps are one second. Several tests first run some steps to let things settle, because a
 * measurement from the starting pose would include the drop. Diary records what the collision
 * hooks report for the tests that need it.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Rigid bodies: how they move, and what they touch.</summary>
public sealed class PhysicsBodyTests
{
    [Theory]
    [InlineData(0.1f)]
    [InlineData(0.3f)]
    [InlineData(0.6f)]
    public void A_crate_slides_as_far_as_friction_lets_it(float friction)
    {
        using var range = new PhysicsRange();
        range.AddFloor(friction);
        RigidBody onGround = range.AddBox(new Vector3(0, 0.5f, 0), Vector3.One, 100, friction);
        // At 200 tonnes the slab should not be moved by the friction of a 100 kg crate. Its top is
        // at 1 m, which puts the centre of the crate on it at 1.5 m.
        RigidBody slab = range.AddBox(new Vector3(30, 0.5f, 20), new Vector3(60, 1, 8), 200000, friction);
        RigidBody onSlab = range.AddBox(new Vector3(5, 1.501f, 20), Vector3.One, 100, friction);
        // One second to settle, so that the distance is measured from rest.
        range.Step(25);
        Vector3 from = onGround.Position, fromOnSlab = onSlab.Position;

        onGround.Velocity = onSlab.Velocity = new Vector3(6, 0, 0);
        range.Step(225);

        // Sliding distance v² / 2gµ; the centre of a crate dips a little when it stops.
        float law = 36 / (2 * 9.81f * friction);
        // With a friction of 0.3 the law gives 36 / 5.886 = 6.1 m. With 0.1 it gives 18.3 m and
        // takes 6.1 s, which fits into the 9 s of the run.
        Assert.InRange(onGround.Position.X - from.X, law * 0.97f, law * 1.03f);
        Assert.InRange(onSlab.Position.X - fromOnSlab.X, law * 0.97f, law * 1.03f);
        Assert.InRange(slab.Velocity.Length(), 0, 0.01f);
    }

    /// <summary>The engine keeps a table of the solver small by means of a private field, which a new version of the library may rename.</summary>
    [Fact]
    public void The_solver_does_not_look_through_thousands_of_empty_places_in_each_step()
    {
        using var range = new PhysicsRange();
        range.AddBox(Vector3.Zero, Vector3.One, 50);
        range.Step(1);
        // One body is enough, since the table's size is what counts here and not its use. The
        // lower bound rejects a reading of zero.
        Assert.InRange(range.World.Solver.DynamicTree.HashSetInfo.TotalSize, 1, 1024);
    }

    [Fact]
    public void Crates_asleep_on_a_house_fall_when_it_goes()
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        SceneObject house = range.AddFixed(new Vector3(0, 5, 0), new Vector3(12, 10, 16));
        // Three stacks of two crates. The roof is at 10 m, so the lower crates start 0.1 m above
        // it.
        var crates = new List<RigidBody>();
        for (int i = 0; i < 6; i++)
            crates.Add(range.AddBox(new Vector3(-3 + i % 3 * 2.5f, 10.6f + i / 3 * 1.05f, 0), Vector3.One, 200));

        range.Step(250);
        // The crates must be asleep here, or the test would not show that losing their support
        // wakes them.
        Assert.All(crates, c => Assert.True(c.IsSleeping));
        house.DestroyNow();
        range.Step(100);

        // Crates that had not been woken would still hang at more than 10 m. The range leaves room
        // for a crate that lands on another.
        Assert.All(crates, c => Assert.InRange(c.Position.Y, 0.4f, 3));
    }

    [Fact]
    public void Hulls_of_one_mesh_keep_the_sizes_that_each_has()
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        // The third size repeats the first, so a shape wrongly shared with the neighbour before it
        // would show in either direction.
        float[] sizes = [1, 3, 1];
        var mesh = new Mesh(
            [new(-1, -1, -1), new(1, -1, -1), new(-1, 1, -1), new(1, 1, -1), new(-1, -1, 1), new(1, -1, 1), new(-1, 1, 1), new(1, 1, 1)],
            [0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4, 2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5]);
        var hulls = new RigidBody[sizes.Length];
        for (int i = 0; i < sizes.Length; i++)
        {
            SceneObject hull = Scene.Create("hull");
            // The mesh reaches 1 m from its centre, so a hull at rest has its centre as high as
            // its scale.
            hull.Transform.Position = new Vector3(i * 10, sizes[i] + 0.01f, 0);
            hull.Transform.LocalScale = new Vector3(sizes[i]);
            hull.Add<MeshCollider>(m => (m.Mesh, m.Convex) = (mesh, true));
            hulls[i] = hull.Add<RigidBody>(static b => b.Mass = 1000);
        }

        range.Step(50);

        for (int i = 0; i < sizes.Length; i++)
            Assert.Equal(sizes[i], hulls[i].Position.Y, 0.05f);
    }

    /// <summary>The solver gets only the outermost corners of a finely modelled hull. They must still span it, however long it is.</summary>
    [Fact]
    public void A_hull_of_many_corners_keeps_its_size()
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        // Spreads 20,000 corners in a spiral over a ball with a radius of 1 m and stretches it to
        // 20 m each way along Z.
        Vector3[] ship = [.. Enumerable.Range(0, 20_000).Select(static i =>
        {
            (float height, float angle) = (1 - i / 10_000f, i * 2.4f);
            // Radius of the ball's ring at this height: 0 at the top and 1 in the middle.
            float around = MathF.Sqrt(1 - height * height);
            return new Vector3(MathF.Cos(angle) * around, height, MathF.Sin(angle) * around * 20);
        })];
        SceneObject hull = Scene.Create("hull");
        hull.Transform.Position = new Vector3(0, 2, 0);
        // The single triangle uses just three corners, so the hull has to be formed from the whole
        // list of corners.
        hull.Add<MeshCollider>(m => (m.Mesh, m.Convex) = (new Mesh(ship, [0, 1, 2]), true));
        RigidBody body = hull.Add<RigidBody>(static b => b.Mass = 1000);

        // It lies on two blocks, halfway between its middle and its ends, where it is 1.73 m thick.
        foreach (int z in (int[])[-10, 10])
        {
            SceneObject block = Scene.Create("block");
            block.Transform.Position = new Vector3(0, 0.5f, z);
            block.Add<BoxCollider>(static box => box.Size = new Vector3(10, 1, 0.1f));
        }

        range.Step(50);
        // At z = 10, half of the length, the radius is the root of 1 - 0.25, or 0.87 m, above
        // blocks 1 m high. The middle then hangs clear of the floor, so a hull that had lost its
        // ends would lie lower.
        Assert.Equal(1 + 1.73f / 2, body.Position.Y, 0.04f);
    }

    /// <summary>The solver cannot handle a hull without volume, and players build them.</summary>
    [Theory]
    [InlineData(1, 0, 0)]
    [InlineData(0.02f, 20, 0)]
    [InlineData(0.4f, 0, 45)]
    public void A_flat_part_keeps_no_body_from_landing(float size, float away, float leanDegrees)
    {
        // The cases are a plate of 1 m, a tiny one whose corners lie 20 m from its own origin, and
        // one that leans out of the level.
        using var range = new PhysicsRange();
        range.AddFloor();
        RigidBody body = range.AddBox(new Vector3(0, 2, 0), Vector3.One, 1000);
        SceneObject plate = Scene.Create("plate", body.Transform);
        // Cancels the shift of the corners, so the plate ends up at the body while its mesh keeps
        // the large coordinates.
        plate.Transform.LocalPosition = new Vector3(-away, 0, 0);

        // An L-shaped plate whose list of corners begins at the inner one. With a rectangle, the solver's fault would not occur.
        Vector3[] corners = [new(0.25f, 0, 0.25f), new(0.25f, 0, 1), new(0, 0, 1), new(0, 0, 0), new(1, 0, 0), new(1, 0, 0.25f)];
        Quaternion lean = Turn.Euler(leanDegrees, 0, 0);
        var mesh = new Mesh([.. corners.Select(corner => new Vector3(away, 0, 0) + Vector3.Transform(corner * size, lean))], [0, 2, 1, 0, 3, 2, 0, 4, 3, 0, 5, 4]);
        plate.Add<MeshCollider>(m => (m.Mesh, m.Convex) = (mesh, true));
        range.Step(50);
        // No plate reaches below the box, so the box alone must carry the body, at half its
        // height.
        Assert.Equal(0.5f, body.Position.Y, 0.05f);
        Assert.InRange(body.Transform.Up.Y, 0.99f, 1);
    }

    [Fact]
    public void A_body_feels_forces_by_its_mass_impulses_at_once_and_frozen_axes_never()
    {
        using var range = new PhysicsRange();
        // Without gravity, the velocities come from the applied forces alone.
        Physics.Gravity = Vector3.Zero;
        RigidBody box = range.AddBox(Vector3.Zero, new Vector3(1, 1, 2), 50);
        RigidBody frozen = range.AddBox(new Vector3(10, 0, 0), Vector3.One, 50);
        frozen.Constraints = Freeze.PositionX | Freeze.Rotation;

        foreach (RigidBody body in new[] { box, frozen })
        {
            body.AddForce(new Vector3(500, 0, 250));
            // The impulse acts 1 m to the side along X, so it turns the body as well as pushing
            // it.
            body.AddForceAtPosition(new Vector3(0, 0, 50), body.Position + Vector3.UnitX, ForceMode.Impulse);
        }

        // 50 / 50 kg gives 1 m/s before a step has run, whereas the force waits for the step. The
        // spin is -50 / 20.8 = -2.4 rad/s, negative because X cross Z points down.
        Assert.Equal(1, box.Velocity.Z, 0.001f);
        // I = m (w² + d²) / 12 about the upright axis.
        Assert.Equal(-50 / (50 * 5f / 12), box.AngularVelocity.Y, 0.01f);
        range.Step();

        // The step adds 500 / 50 * 0.04 = 0.4 along X and 250 / 50 * 0.04 = 0.2 along Z.
        Assert.Equal(0.4f, box.Velocity.X, 0.001f);
        Assert.Equal(1.2f, box.Velocity.Z, 0.001f);
        Assert.Equal(0, frozen.Velocity.X);
        Assert.Equal(1.2f, frozen.Velocity.Z, 0.001f);
        Assert.Equal(Vector3.Zero, frozen.AngularVelocity);
        // A force lasts for one step, so a second step must not add to the speed.
        range.Step();
        Assert.Equal(0.4f, box.Velocity.X, 0.001f);
    }

    [Fact]
    public void Hooks_tell_of_touching_once_and_of_parting()
    {
        using var range = new PhysicsRange();
        SceneObject floor = range.AddFloor();
        RigidBody crate = range.AddBox(new Vector3(0, 2, 0), Vector3.One, 10);
        RigidBody other = range.AddBox(new Vector3(0, 3.2f, 0), Vector3.One, 10);
        var diary = crate.Object.Add<Diary>();

        range.Step(50);
        crate.Velocity = new Vector3(0, 0, 20);
        range.Step(50);

        // The crate falls 1.5 m to the floor: the root of 2 * 9.81 * 1.5 is 5.4 m/s. The box above
        // falls 1.7 m onto it, which gives 5.8. The crate then slides out from under the box but
        // stays on the floor, so the floor has no line for parting.
        Assert.Equal(["fixed in at 5.4", "box in at 5.8", "box out"], diary.Lines);
        Assert.InRange(diary.Stays, 40, 400);
        Assert.Equal(Vector3.UnitY, diary.Normal);
        // Both partners still exist, so the line for parting comes from the movement and not from
        // a removal.
        Assert.True(floor.Exists() && other.Exists());
    }

    [Fact]
    public void A_turret_thrown_off_its_hull_comes_down_and_lies_still()
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        var turrets = new List<RigidBody>();
        var hulls = new List<Tank>();
        for (int i = 0; i < 8; i++)
        {
            // The eight headings go once round the circle, so the outcome does not hang on one
            // direction.
            Tank tank = range.AddTank(new Vector3(i * 30, 0, 0), yaw: i * 45);
            SceneObject turret = Scene.Create("turret", tank.Body.Transform);
            turret.Transform.LocalPosition = new Vector3(0, 0.95f, 0.2f);
            turret.Add<BoxCollider>(b => b.Size = new Vector3(2.4f, 0.8f, 2.6f));
            turret.Add<BoxCollider>(b => { b.Center = new Vector3(0, 0, 3); b.Size = new Vector3(0.2f, 0.2f, 3.6f); });
            hulls.Add(tank);
        }

        range.Step(50);
        foreach (Tank tank in hulls)
        {
            // Until now the turret's colliders belonged to the hull, and they still overlap it.
            RigidBody turret = tank.Body.Transform.Find("turret")!.Object.Add<RigidBody>(b => { b.Mass = 2000; b.Drag = 0.3f; b.AngularDrag = 0.5f; });
            // A change of velocity ignores the mass: 20 m/s upwards would reach about 20 m without
            // drag. The push is 0.1 m off the centre, so the turret tumbles.
            turret.AddForceAtPosition(new Vector3(2, 20, 1), turret.Position + new Vector3(0.1f, 0, 0), ForceMode.VelocityChange);
            turrets.Add(turret);
        }

        float highest = 0;
        // Samples the height after each step, since the peak lies somewhere within the 12 s. Just
        // the first turret is measured.
        range.Step(300, () => highest = MathF.Max(highest, turrets[0].Position.Y));

        Assert.InRange(highest, 12, 25);
        Assert.All(turrets, t => Assert.True(t.IsSleeping));
        Assert.All(turrets, t => Assert.InRange(t.Position.Y, 0.1f, 3));
        Assert.All(hulls, t => Assert.InRange(t.UpY, 0.9f, 1.001f));
    }

    [Fact]
    public void A_driven_body_on_a_moving_one_comes_along_and_pushes()
    {
        using var range = new PhysicsRange();
        range.AddFloor();
        Tank tank = range.AddTank(Vector3.Zero);
        SceneObject plough = Scene.Create("plough", tank.Body.Transform);
        plough.Transform.LocalPosition = new Vector3(0, 0.3f, 8);
        plough.Add<BoxCollider>(b => b.Size = new Vector3(3, 1, 0.5f));
        // The blade has a body of its own but stays a child of the tank, so it must follow the
        // tank's transform without being moved by hand.
        RigidBody blade = plough.Add<RigidBody>(b => b.IsKinematic = true);
        RigidBody crate = range.AddBox(new Vector3(0, 0.5f, 15), Vector3.One, 100);

        tank.Drive.Throttle = 1;
        range.Step(75);

        Assert.Equal(plough.Transform.Position, blade.Position, (a, b) => Vector3.Distance(a, b) < 0.001f);
        // The front of the blade is 8.25 m ahead of the tank. Had the crate slipped through it,
        // the tank would have come closer than that.
        Assert.InRange(crate.Position.Z - tank.Position.Z, 8.2f, 40);
    }

    [Theory]
    [InlineData(Interpolation.None)]
    [InlineData(Interpolation.Interpolate)]
    public void An_object_moved_by_hand_between_steps_stays_where_it_was_put(Interpolation interpolation)
    {
        using var range = new PhysicsRange();
        Physics.Gravity = Vector3.Zero;
        RigidBody box = range.AddBox(Vector3.Zero, Vector3.One, 10);
        box.Interpolation = interpolation;
        box.Velocity = new Vector3(1, 0, 0);
        range.Step(10);

        // Four frames to a step, so that the next ones run without a step.
        range.Host.StepFrame(0.01f);
        // Put between two steps, while interpolation still has older poses to draw from.
        box.Transform.Position = new Vector3(0, 50, 0);
        range.Host.StepFrame(0.01f);
        // No step has run since, so an interpolated pose written over the new one would show at
        // once.
        Assert.Equal(new Vector3(0, 50, 0), box.Transform.Position);
        // Together with the frame before, this takes about one second, in which the box drifts 1 m
        // from its new place.
        for (int i = 0; i < 102; i++)
            range.Host.StepFrame(0.01f);

        Assert.Equal(50, box.Position.Y, 0.001f);
        Assert.InRange(box.Position.X, 0.9f, 1.1f);
        // At 1 m/s the drawn object may lag by one step, 0.04 m, but must not run ahead. Without
        // interpolation the lag is zero.
        Assert.InRange(box.Position.X - box.Transform.Position.X, 0, 0.041f);
    }

    /// <summary>A body is interpolated only where a player might notice its jumps, which saves time elsewhere.</summary>
    [Theory]
    [InlineData(-30, 60, true)]
    [InlineData(-150, 60, false)]
    [InlineData(150, 60, true)]
    [InlineData(1500, 60, false)]
    [InlineData(1500, 5, true)]
    [InlineData(1500, 60, true, true)]
    public void A_body_moves_smoothly_where_a_camera_would_see_it_jump(float ahead, float fieldOfView, bool isSmooth, bool isOrthographic = false)
    {
        using var range = new PhysicsRange();
        Physics.Gravity = Vector3.Zero;
        // The camera stands at the origin. A narrow field of view magnifies, and an orthographic
        // one does not shrink with distance, so both keep a far body smooth.
        Scene.Create("eye").Add<Camera>(camera => (camera.FieldOfView, camera.Orthographic) = (fieldOfView, isOrthographic));
        RigidBody box = range.AddBox(new Vector3(0, 0, ahead), Vector3.One, 10);
        box.Interpolation = Interpolation.Interpolate;
        box.Velocity = new Vector3(10, 0, 0);
        range.Step(5);
        range.Host.StepFrame(0.01f);
        // The box moves 0.4 m per step. A quarter of a step later an interpolated object is still
        // about 0.3 m behind its body, while one that is not interpolated stands at the body.
        Assert.Equal(isSmooth, Vector3.Distance(box.Transform.Position, box.Position) > 0.1f);
    }

    [Fact]
    public void A_swept_body_never_flies_through_the_ground()
    {
        using var range = new PhysicsRange();
        // A thin shell of a hill, one-sided from above, with nothing under it.
        SceneObject hill = Scene.Create("hill");
        hill.Transform.Rotation = Turn.Euler(20, 0, 0);
        hill.Add<MeshCollider>(m => m.Mesh = new Mesh([new(-200, 0, -200), new(-200, 0, 200), new(200, 0, -200), new(200, 0, 200)], [0, 1, 2, 2, 1, 3]));
        var planes = new List<RigidBody>();
        for (int i = 0; i < 20; i++)
        {
            RigidBody plane = range.AddBox(new Vector3(i * 9 - 90, 60, -60), new Vector3(2, 1.5f, 8), 6000);
            plane.Detection = CollisionDetection.Swept;
            plane.Rotation = Turn.Euler(35, 0, 0);
            // Covers about 10 m in a step, several times the thickness of the body, so checks at
            // the ends of steps alone could miss the hill. The slightly different speeds make the
            // planes meet it at different moments within a step.
            plane.Velocity = new Vector3(0, -150, 200 + i);
            planes.Add(plane);
        }

        range.Step(25);

        // In the local space of the hill, Y is the distance from its surface, whatever the slope.
        Assert.All(planes, p => Assert.InRange(hill.Transform.ToLocal(p.Position).Y, -0.5f, 100));
    }

    [Fact]
    public void A_set_inertia_outlasts_changes_of_shape_mass_and_centre()
    {
        using var range = new PhysicsRange();
        Physics.Gravity = Vector3.Zero;
        RigidBody box = range.AddBox(Vector3.Zero, Vector3.One, 50);
        box.InertiaTensor = new Vector3(100, 200, 400);
        // A quarter turn swaps X and Z, so a tensor applied along the axes of the world would give
        // a different spin.
        box.Rotation = Turn.Euler(0, 90, 0);
        range.Step();
        // Shape, centre and mass would each change a tensor worked out by the engine. The set one
        // must stay as it is.
        box.Object.Add<SphereCollider>(static ball => ball.Radius = 4);
        box.CenterOfMass = Vector3.UnitY;
        box.Mass = 5000;
        range.Step();

        // 100 divided by 100, 200 and 400 gives the expected spin of 1, 0.5 and 0.25. As an
        // impulse, it needs no further step.
        box.AddRelativeTorque(new Vector3(100), ForceMode.Impulse);

        Vector3 spin = box.Transform.DirectionToLocal(box.AngularVelocity);
        Assert.InRange(Vector3.Distance(new Vector3(1, 0.5f, 0.25f), spin), 0, 0.001f);
    }

    [Fact]
    public void A_kinematic_platform_carries_and_pushes()
    {
        using var range = new PhysicsRange();
        RigidBody platform = range.AddBox(Vector3.Zero, new Vector3(6, 1, 6), 1);
        platform.IsKinematic = true;
        RigidBody crate = range.AddBox(new Vector3(0, 1.05f, 0), Vector3.One, 100);
        range.Step(25);

        // 0.04 m per step is 1 m/s, both sideways and upwards.
        range.Step(50, () => platform.MovePosition(platform.Position + new Vector3(0.04f, 0.04f, 0)));

        // Of the 50 moves asked for, 49 show by now: 49 * 0.04 = 1.96. The crate rests 1 m higher
        // and may slip a little sideways.
        Assert.Equal(new Vector3(1.96f, 1.96f, 0), platform.Transform.Position, (a, b) => Vector3.Distance(a, b) < 0.001f);
        Assert.InRange(crate.Position.Y, 2.9f, 3.1f);
        Assert.InRange(crate.Position.X, 1.7f, 2.1f);
    }

    [Fact]
    public void Ground_that_was_touched_last_is_not_kept_in_memory_when_it_has_gone()
    {
        using var range = new PhysicsRange();
        WeakReference floor = TouchAndRemove(range);
        range.Step(5);

        // Imitate the next map, whose bodies have no contact listeners.
        range.AddFloor();
        range.AddBox(new Vector3(0, 0.6f, 0), Vector3.One, 100);
        range.Step(10);
        // The collection comes after new contacts have been made, so what the engine remembers of
        // the last touch must have been let go by then.
        GC.Collect();
        Assert.False(floor.IsAlive);

        // Without inlining, references to the floor stay in a frame that has ended. In the frame
        // of the test they could keep it alive and spoil the result.
        [MethodImpl(MethodImplOptions.NoInlining)]
        static WeakReference TouchAndRemove(PhysicsRange range)
        {
            SceneObject floor = range.AddFloor(), crate = range.AddBox(new Vector3(0, 0.6f, 0), Vector3.One, 100).Object;
            Diary diary = crate.Add<Diary>();
            range.Step(10);
            // Without a recorded touch, the rest of the test would prove nothing.
            Assert.NotEmpty(diary.Lines);
            floor.Destroy();
            crate.Destroy();
            return new WeakReference(floor);
        }
    }

    /// <summary>
    /// Writes down the contacts of the object that it is added to, in the order in which they are
    /// reported.
    /// </summary>
    private sealed class Diary : SceneComponent, ICollisionHooks
    {
        public readonly List<string> Lines = [];
        /// <summary>
        /// Counts for all partners together, so a step on the floor and under a box may add two.
        /// </summary>
        public int Stays;
        /// <summary>
        /// Set just by partners without a body, such as the floor, so a crate landing on top does
        /// not overwrite it.
        /// </summary>
        public Vector3 Normal;

        public void OnCollisionEnter(Collision collision)
        {
            Lines.Add($"{collision.Collider.Name} in at {collision.RelativeVelocity.Length():0.0}");
            if (collision.Body is null)
                Normal = collision.Contacts[0].Normal;
        }

        public void OnCollisionStay(Collision collision) => Stays++;
        public void OnCollisionExit(Collision collision) => Lines.Add($"{collision.Collider.Name} out");
    }
}
