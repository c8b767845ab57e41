/*
 * Checks how Scene.Instantiate copies a tree of objects, and which fields take part. Plate carries
 * one field of many kinds, so that a copy can be compared with its source member by member; Waker
 * records in OnCreated what it could see at that moment. Templates come from the host and stay
 * outside the running scene until they are copied or hung into it. StoredFields is tested directly
 * as well, since its list of fields should match what the copies show.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class SceneCopyTests : IDisposable
{
    private readonly SceneHost _host = new(new StepClock());

    public void Dispose() => _host.Dispose();

    [Fact]
    public void A_copy_takes_stored_fields_and_leads_inner_references_to_itself()
    {
        SceneObject outside = Scene.Create("outside");
        var steel = new Mesh([], []);
        SceneObject tank = _host.CreateTemplate("tank");
        SceneObject gun = Scene.Create("gun", tank.Transform);
        Plate mantlet = gun.Add<Plate>();
        // References here lead either into the tank (gun, mantlet) or out of it (outside, steel).
        // The copy must turn the first kind towards its own parts and leave the second kind as it
        // is.
        Plate hull = tank.Add<Plate>(p =>
        {
            p.Thickness = 80;
            p.Secret = 7;
            p.Life = 7;
            p.Title = "upper front";
            p.Mesh = steel;
            p.Muzzle = gun.Transform;
            p.Neighbours = [mantlet, null!];
            p.Anything = mantlet;
            p.Target = outside;
            p.Hinges = [new Hinge { Node = gun, Limits = [1, 2] }, new SpringHinge { Node = outside, Force = 5 }];
            p.Mount = new Mount { Node = gun, Height = 2 };
            p.Changed = () => { };
            p.Work = new CancellationTokenSource();
            p.Machinery = _host;
            p.Enabled = false;
        });

        SceneObject copyTank = Scene.Instantiate(tank);
        Plate copy = copyTank.Get<Plate>()!;
        SceneObject copyGun = copyTank.Transform.Children[0].Object;

        // Life falls back to 0 because it is marked NotStored, while Secret arrives through its
        // private field marked Stored.
        Assert.Equal((80, 7, 0, "upper front", false), (copy.Thickness, copy.Secret, copy.Life, copy.Title, copy.Enabled));
        Assert.Same(steel, copy.Mesh);
        Assert.Same(outside, copy.Target);
        // Delegates, token sources and hosts are no stored fields, so the copy keeps the null it
        // was constructed with.
        Assert.Equal((null, null, null), (copy.Changed, copy.Work, copy.Machinery));
        Assert.Equal("gun", copyGun.Name);
        Assert.NotSame(gun, copyGun);
        Assert.Same(copyGun.Transform, copy.Muzzle);
        Assert.Same(copyGun.Get<Plate>(), copy.Anything);
        // The null entry must stay in its place, so the list keeps its length and order.
        Assert.Equal([copyGun.Get<Plate>()!, null!], copy.Neighbours);
        Assert.Same(copyGun, copy.Mount.Node);

        Assert.Same(copyGun, copy.Hinges[0].Node);
        // The second hinge keeps its derived type, though the array is declared as Hinge[].
        Assert.Equal((outside, 5), (copy.Hinges[1].Node, ((SpringHinge)copy.Hinges[1]).Force));
        // Plain objects and arrays are copied all the way down: writing 9 into the copy must leave
        // the source's 1 alone.
        copy.Hinges[0].Limits[0] = 9;
        Assert.Equal(1, hull.Hinges[0].Limits[0]);
    }

    [Fact]
    public void Templates_sleep_and_their_copies_wake_with_all_fields_set()
    {
        SceneObject template = _host.CreateTemplate("crate");
        Scene.Create("lid", template.Transform).Add<Waker>(w => w.Other = template);
        template.Transform.SetPose(new Vector3(1, 0, 0), Turn.Euler(0, 90, 0));
        _host.StepFrame(0.02f);
        // A frame has passed, yet OnCreated has not run, so Seen still has its default.
        Assert.Equal(0, template.GetBelow<Waker>()!.Seen);

        SceneObject shelf = Scene.Create("shelf");
        shelf.Transform.Position = new Vector3(0, 2, 0);
        SceneObject here = Scene.Instantiate(template, shelf.Transform);
        SceneObject there = Scene.Instantiate(template, new Vector3(5, 5, 5), parent: shelf.Transform);
        SceneObject again = Scene.Instantiate(there, Vector3.Zero, Quaternion.Identity);

        // With only a parent given, the template's pose counts as local: (1, 0, 0) below a shelf
        // at (0, 2, 0) gives (1, 2, 0). A given position is meant in the world, so the shelf does
        // not shift (5, 5, 5). Rotation stays at the template's 90 degrees unless one is passed
        // too.
        Assert.Equal((new Vector3(1, 2, 0), new Vector3(5, 5, 5), Vector3.Zero), (here.Transform.Position, there.Transform.Position, again.Transform.Position));
        Assert.Equal((90f, 90f, 0f), (Yaw(here), Yaw(there), Yaw(again)));
        // Other pointed at the template's root, so Seen equals the copy's Id only if Other was
        // redirected before OnCreated ran.
        Assert.All([here, there, again], copy => Assert.Equal(copy.Id, copy.GetBelow<Waker>()!.Seen));

        static float Yaw(SceneObject thing) => MathF.Round(Turn.Angles(thing.Transform.Rotation).Y, 2);
    }

    [Fact]
    public void A_template_that_is_hung_into_the_scene_becomes_part_of_it()
    {
        SceneObject template = _host.CreateTemplate("flag");
        Waker waker = template.Add<Waker>(w => w.Other = template);
        SceneObject pole = Scene.Create("pole");
        // The other direction is refused: an object of the scene cannot be hung below a template.
        Assert.Throws<ArgumentException>(() => pole.Transform.Parent = template.Transform);

        template.Transform.Parent = pole.Transform;
        // OnCreated runs during the change of parent; no frame is needed.
        Assert.Equal(template.Id, waker.Seen);
        Assert.Same(template, Scene.Find("flag"));
    }

    [Fact]
    public void A_record_that_contains_itself_is_refused_and_leaves_the_source_whole()
    {
        SceneObject thing = Scene.Create("thing");
        var hinge = new Hinge();
        hinge.Next = hinge;
        Plate plate = thing.Add<Plate>(p => p.Hinges = [hinge]);
        // Hinges are copied by following their fields, and this Next never ends. The descent stops
        // with an exception that can be caught, where a real stack overflow would end the process.
        Assert.Throws<InsufficientExecutionStackException>(() => Scene.Instantiate(thing));

        hinge.Next = null;
        // A cycle through a SceneObject is harmless, because such references are redirected and
        // not followed.
        plate.Target = thing;
        SceneObject copy = Scene.Instantiate(thing);
        Assert.Same(copy, copy.Get<Plate>()!.Target);
    }

    [Fact]
    public void Files_and_inspectors_see_the_same_fields_as_copies()
    {
        StoredFields fields = StoredFields.Of(typeof(Plate));
        // Public fields appear without a mark, private ones only with Stored, and _secret loses
        // its underscore. Adding a field to Plate changes this list.
        Assert.Equal(
            ["Enabled", "Thickness", "Title", "Mesh", "Muzzle", "Neighbours", "Anything", "Target", "Hinges", "Mount", "secret"], fields.All.Select(f => f.Name));

        var plate = new Plate { Thickness = 30 };
        // The lookup ignores case: "thickness" finds Thickness.
        StoredField thickness = fields.Find("thickness")!;
        Assert.Equal(30, thickness.Get(plate));
        thickness.Set(plate, 50);
        Assert.Equal(50, plate.Thickness);
    }

    private interface IHittable;

    private class Hinge
    {
        public SceneObject? Node;
        public int[] Limits = [];
        public Hinge? Next;
    }

    private sealed class SpringHinge : Hinge
    {
        public int Force;
    }

    private struct Mount
    {
        public SceneObject Node;
        public float Height;
    }

    private sealed class Plate : SceneComponent, IHittable
    {
        public int Thickness;
        public string Title = "";
        public Mesh? Mesh;
        public Transform? Muzzle;
        public List<Plate> Neighbours = [];
        public IHittable? Anything;
        public SceneObject? Target;
        public Hinge[] Hinges = [];
        public Mount Mount;
        public Action? Changed;
        public CancellationTokenSource? Work;
        public SceneHost? Machinery;
        [NotStored] public int Life;
        [Stored] private int _secret;

        public int Secret { get => _secret; set => _secret = value; }
    }

    private sealed class Waker : SceneComponent
    {
        public SceneObject? Other;

        [NotStored] public int Seen;

        protected override void OnCreated() => Seen = Other!.Id;
    }
}
