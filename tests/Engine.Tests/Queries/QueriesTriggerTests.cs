/*
 * Steps a scene host by hand and checks which trigger events reach the objects on both sides of an
 * overlap. A test builds a zone with a Diary, places other objects that carry kinematic bodies,
 * calls Step, and compares the log. The diaries are handed the one list in _log, so it shows the
 * order of events across objects. A move shows in the log only after the next Step, which is why
 * one stands before each comparison. xUnit makes a new instance for every test case, so host and
 * list start fresh.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class QueriesTriggerTests : IDisposable
{
    private readonly SceneHost _host = new(new StepClock());
    private readonly List<string> _log = [];

    public void Dispose() => _host.Dispose();

    [Fact]
    public void Both_sides_hear_of_coming_and_going_in_the_order_of_their_ids()
    {
        SceneObject zone = Scene.Create("zone");
        zone.Add<Diary>(d => d.Log = _log);
        zone.Add<SphereCollider>(s => (s.Radius, s.IsTrigger) = (5, true));
        SceneObject[] tanks = [AddTank("first"), AddTank("second")];

        // Both hulls are still around x = 50, far outside the radius of 5, so the first step must
        // log nothing.
        Step();
        Assert.Empty(_log);

        // The second tank is moved first, yet the first one's events must come first: the order
        // must not follow the order of the moves.
        tanks[1].Transform.Position = new Vector3(0, 0, 4);
        tanks[0].Transform.Position = new Vector3(4, 0, 0);
        Step();
        Assert.Equal(["zone + hull of first", "first + zone", "zone + hull of second", "second + zone"], _log);

        _log.Clear();
        // Both tanks are still inside, and staying inside must not be told as entering again.
        Step();
        Assert.Empty(_log);

        // The zone is also told when a tank is switched off, but not when it is removed.
        tanks[0].Transform.Position = new Vector3(40, 0, 0);
        Step();
        Assert.Equal(["zone - hull of first", "first - zone"], _log);
        _log.Clear();
        // The tank's own Diary is switched off along with it, so only the zone's line is expected.
        tanks[1].Active = false;
        Step();
        Assert.Equal(["zone - hull of second"], _log);
        _log.Clear();
        tanks[1].Active = true;
        Step();
        // The log still holds the two entries from the step before. Removal must add no exit to
        // them.
        tanks[1].DestroyNow();
        Step();
        Assert.Equal(["zone + hull of second", "second + zone"], _log);
    }

    [Fact]
    public void Fixed_things_strangers_and_parts_of_one_body_trigger_nothing()
    {
        SceneObject zone = Scene.Create("zone");
        zone.Add<Diary>(d => d.Log = _log);
        zone.Add<BoxCollider>(b => b.IsTrigger = true);
        Scene.Create("wall").Add<BoxCollider>();
        SceneObject stranger = AddTank("stranger");
        // Child 0 is the hull that AddTank made. With layers 0 and 20 kept apart below, it may
        // overlap the zone without an event.
        stranger.Transform.Children[0].Object.Layer = 20;
        Physics.Layers[0, 20] = false;
        // As a child of the stranger, the sensor shares its body with the hull, so these two
        // overlap without an event.
        SceneObject sensor = Scene.Create("sensor", stranger.Transform);
        sensor.Layer = 20;
        sensor.Add<BoxCollider>(b => b.IsTrigger = true);
        // AddTank leaves the tank at x = 50. Only at the origin do all the shapes overlap, which
        // gives the empty log its meaning.
        stranger.Transform.Position = Vector3.Zero;

        Step();
        Assert.Empty(_log);
    }

    /// <summary>Two shapes side by side, first just apart, then just touching.</summary>
    [Theory]
    [InlineData("box", "ball", 1.5f)]
    [InlineData("ball", "capsule", 1.5f)]
    [InlineData("capsule", "box", 1)]
    [InlineData("mesh", "ball", 1.5f)]
    [InlineData("mesh", "mesh", 1)]
    [InlineData("box", "mesh", 1)]
    public void Every_pair_of_forms_meets_exactly(string zoneForm, string tankForm, float distance)
    {
        SceneObject zone = Scene.Create("zone");
        zone.Add<Diary>(d => d.Log = _log);
        Add(zone, zoneForm).IsTrigger = true;
        SceneObject tank = Scene.Create("tank");
        tank.Add<RigidBody>(b => b.IsKinematic = true);
        Add(tank, tankForm);

        // The distance is the sum of both reaches along x, such as 0.5 for the box plus 1 for the
        // ball. One centimetre more must miss and one less must touch.
        tank.Transform.Position = new Vector3(distance + 0.01f, 0, 0);
        Step();
        Assert.Empty(_log);
        tank.Transform.Position = new Vector3(distance - 0.01f, 0, 0);
        Step();
        Assert.Equal(["zone + tank"], _log);
        // Shrunk to a tenth, the tank lies wholly inside the zone. Neither exit nor second entry
        // may follow, so a shape counts as solid and not as a mere surface.
        tank.Transform.Position = Vector3.Zero;
        tank.Transform.LocalScale = new Vector3(0.1f);
        Step();
        Assert.Equal(["zone + tank"], _log);

        static Collider Add(SceneObject to, string form) => form switch
        {
            "ball" => to.Add<SphereCollider>(s => s.Radius = 1),
            "capsule" => to.Add<CapsuleCollider>(c => (c.Radius, c.Height) = (0.5f, 3)),
            "box" => to.Add<BoxCollider>(),
            _ => to.Add<MeshCollider>(m => (m.Mesh, m.Convex) = (Octahedron(), true))
        };
    }

    // An octahedron whose corners lie half a metre out, turned so that it touches its neighbours with a tip.
    private static Mesh Octahedron() => new(
        [new(0.5f, 0, 0), new(-0.5f, 0, 0), new(0, 0.5f, 0), new(0, -0.5f, 0), new(0, 0, 0.5f), new(0, 0, -0.5f)],
        [0, 5, 2, 5, 1, 2, 1, 4, 2, 4, 0, 2, 0, 3, 5, 5, 3, 1, 1, 3, 4, 4, 3, 0]);

    /// <summary>
    /// Body and Diary sit on the parent and the collider on a child, so events must travel from the
    /// hull up to the tank.
    /// </summary>
    private SceneObject AddTank(string name)
    {
        SceneObject tank = Scene.Create(name);
        tank.Transform.Position = new Vector3(50, 0, 0);
        tank.Add<RigidBody>(b => b.IsKinematic = true);
        tank.Add<Diary>(d => d.Log = _log);
        Scene.Create("hull of " + name, tank.Transform).Add<BoxCollider>();
        return tank;
    }

    private void Step() => _host.StepFrame(SceneHost.PhysicsStep);

    private sealed class Diary : SceneComponent, ITriggerHooks
    {
        public List<string> Log = [];

        public void OnTriggerEnter(Collider other) => Log.Add($"{Name} + {other.Name}");
        public void OnTriggerExit(Collider other) => Log.Add($"{Name} - {other.Name}");
    }
}
