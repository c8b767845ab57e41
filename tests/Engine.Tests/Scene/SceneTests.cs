/*
 * Checks the life of objects in the scene: the order of hooks, destruction, searches, the physics
 * clock, services and the thread the scene belongs to. Tests step the host by hand, so time passes
 * only in StepFrame and the outcome does not depend on a real clock. Diary components write their
 * hooks into one shared list, whose order is then compared. Actor lets a test run its own code
 * inside a hook, and the two counters do the same job for services.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class SceneTests : IDisposable
{
    private readonly SceneHost _host = new(new StepClock());
    private readonly List<string> _log = [];

    public void Dispose() => _host.Dispose();

    [Fact]
    public void Hooks_run_parent_before_child_and_leave_in_reverse()
    {
        SceneObject parent = Scene.Create("parent");
        // Nothing is created while the parent is inactive, so the hooks of both objects wait and
        // can be compared as one sequence.
        parent.Active = false;
        parent.Add<Diary>(d => d.Log = _log);
        Scene.Create("child", parent.Transform).Add<Diary>(d => d.Log = _log);
        Assert.Empty(_log);

        parent.Active = true;
        _host.StepFrame(0.02f);
        parent.Destroy();
        _host.StepFrame(0.02f);

        // Each hook runs through the whole tree before the next kind begins. The second pair of
        // "frame" entries comes after Destroy was called: the tree lives through that frame and is
        // taken down at its end, children first.
        Assert.Equal(
            ["created parent", "created child", "enabled parent", "enabled child", "first parent", "first child", "frame parent", "frame child",
             "frame parent", "frame child", "disabled child", "disabled parent", "removed child", "removed parent"], _log);
    }

    [Fact]
    public void A_component_that_is_off_neither_starts_nor_ticks()
    {
        SceneObject thing = Scene.Create("lamp");
        // Switching it off inside the callback takes effect before the hooks: OnCreated still
        // runs, OnEnabled does not.
        Diary diary = thing.Add<Diary>(d => { d.Log = _log; d.Enabled = false; });
        _host.StepFrame(0.02f);
        diary.Enabled = true;
        _host.StepFrame(0.02f);
        // Each switch calls its hook, even when several fall between two frames; they are not
        // merged into the final state.
        diary.Enabled = false;
        diary.Enabled = true;
        diary.Enabled = false;
        _host.StepFrame(0.02f);
        diary.Enabled = true;
        _host.StepFrame(0.02f);

        // "first" stands here once: a component that is switched on again goes straight on with
        // OnFrame.
        Assert.Equal(
            ["created lamp", "enabled lamp", "first lamp", "frame lamp", "disabled lamp", "enabled lamp", "disabled lamp", "enabled lamp", "frame lamp"], _log);
    }

    [Fact]
    public void Components_of_a_lower_order_run_first_whenever_they_came()
    {
        Scene.Create("plain").Add<Diary>(d => d.Log = _log);
        _host.StepFrame(0.02f);
        Scene.Create("early").Add<EarlyDiary>(d => d.Log = _log);
        _host.StepFrame(0.02f);

        // Looks at the last frame alone. The early diary came a frame later but has order -5, so
        // it runs ahead of the plain one.
        Assert.Equal(["frame early", "frame plain"], _log[^2..]);
    }

    [Fact]
    public void A_failing_hook_is_reported_with_its_object_and_stops_nobody()
    {
        // The log event is static, so entries from elsewhere may arrive as well. A unique name
        // lets Listen pick out its own.
        string name = "broken " + Guid.NewGuid();
        var reports = new List<string>();
        void Listen(EngineLogEntry entry)
        {
            if (entry.Message.Contains(name))
                reports.Add(entry.Message);
        }

        EngineLog.Written += Listen;
        Scene.Create(name).Add<Broken>();
        Scene.Create("sound").Add<Diary>(d => d.Log = _log);
        _host.StepFrame(0.02f);
        EngineLog.Written -= Listen;

        // The log holds the component, the object and the message of the exception, and the other
        // object still got its frame.
        Assert.Equal([$"Broken on '{name}' failed: no fuel"], reports);
        Assert.Contains("frame sound", _log);
    }

    [Fact]
    public void Whatever_hooks_do_to_a_dying_tree_all_of_it_goes()
    {
        SceneObject ship = Scene.Create("ship");
        SceneObject crate = Scene.Create("crate", ship.Transform);
        SceneObject raft = Scene.Create("raft", ship.Transform);
        SceneObject? smoke = null;
        // This runs while the ship is already being taken down, and changes the tree in three
        // ways: one child dies early, one is moved out and one is added.
        ship.Add<Actor>(a => a.Disabled = () =>
        {
            crate.DestroyNow();
            raft.Transform.Parent = null;
            smoke = Scene.Create("smoke", ship.Transform);
        });
        ship.Transform.Position = new Vector3(5, 0, 0);
        ship.Destroy();
        // Destroy only marks the object; it exists until the coming frame ends.
        Assert.True(ship.Exists());
        _host.StepFrame(0.02f);

        // The smoke was born below a dying parent and must go with it. The raft was moved out in
        // time and lives on.
        Assert.True(ship.IsGone && crate.IsGone && smoke!.IsGone);
        Assert.True(raft.Exists() && raft.ActiveInTree);
        Assert.Equal([raft], _host.Roots);
        // The raft sat at the ship's own position, and leaving the parent keeps its place in the
        // world.
        Assert.Equal(new Vector3(5, 0, 0), raft.Transform.Position);
    }

    [Fact]
    public void A_gone_object_still_tells_its_name_and_last_pose_but_changes_nothing()
    {
        SceneObject hull = Scene.Create("hull");
        SceneObject gun = Scene.Create("gun", hull.Transform);
        gun.Transform.LocalPosition = new Vector3(0, 1, 0);
        hull.Transform.Position = new Vector3(3, 0, 0);
        // Fetched while the gun is alive, so the test can see it being cancelled by the removal.
        CancellationToken token = gun.Token;
        gun.Destroy();
        _host.StepFrame(0.02f);
        hull.Transform.Position = Vector3.Zero;

        Assert.True(token.IsCancellationRequested);
        // The pose is frozen at the removal: (0, 1, 0) below a hull at (3, 0, 0) gives (3, 1, 0),
        // and the hull's later move to zero no longer counts.
        Assert.Equal(("gun", new Vector3(3, 1, 0)), (gun.Name, gun.Transform.Position));
        Assert.Throws<ObjectGoneException>(() => gun.Transform.Position = Vector3.Zero);
        Assert.Throws<ObjectGoneException>(() => gun.Add<Diary>());
        Assert.Throws<ObjectGoneException>(() => Scene.Create("shell", gun.Transform));
    }

    [Fact]
    public void Searches_find_what_is_active()
    {
        SceneObject village = Scene.Create("village");
        SceneObject house = Scene.Create("house", village.Transform);
        house.Tag = "Shelter";
        SceneObject ruin = Scene.Create("ruin", village.Transform);
        ruin.Tag = "Shelter";
        ruin.Active = false;
        SceneObject template = _host.CreateTemplate("house template");
        template.Tag = "Shelter";

        Assert.Equal([house], Scene.WithTag("Shelter"));
        Assert.Same(house, Scene.Find("house"));
        Assert.Null(Scene.Find("ruin"));
        Assert.Null(Scene.Find("house template"));

        // Changes of tag and activity must show in the next search without a frame in between.
        house.Tag = SceneObject.NoTag;
        ruin.Active = true;
        Assert.Equal([ruin], Scene.WithTag("Shelter"));
        // DestroyNow does not wait for the frame to end, so the tag is free of the ruin at once.
        village.DestroyNow();
        Assert.Empty(Scene.WithTag("Shelter"));
    }

    [Theory]
    // Number of frames, their length in seconds, time scale, physics steps, and the game time that has passed.
    [InlineData(50, 0.02f, 1, 25, 1)]
    [InlineData(10, 0.1f, 1, 25, 1)]
    [InlineData(1, 5, 1, 8, 0.32)]
    [InlineData(10, 0.02f, 4, 20, 0.8)]
    [InlineData(10, 0.02f, 0, 0, 0)]
    public void Physics_keeps_up_with_the_game_clock(int frames, float dt, float scale, int steps, double time)
    {
        // A step lasts 0.04 s, as 25 of them fill one second. Frames of 0.1 s hold 2.5 steps, so
        // the rest must carry over to reach 25 in ten frames. One frame of 5 s is cut to 8 steps,
        // and the game clock advances by just 8 * 0.04 = 0.32 s.
        var moments = new List<float>();
        Scene.Create("wheel").Add<Actor>(a => a.Stepped = () => moments.Add(GameTime.Now));
        GameTime.Scale = scale;
        for (int i = 0; i < frames; i++)
            _host.StepFrame(dt);

        Assert.Equal(time, _host.Now, 1e-4);
        Assert.Equal(steps, moments.Count);
        // During a step, GameTime.Now is the time of that step and not of the frame around it.
        for (int i = 0; i < steps; i++)
            Assert.Equal((i + 1) * SceneHost.PhysicsStep, moments[i], 1e-4);
    }

    [Fact]
    public void A_service_that_another_one_asks_for_in_the_middle_of_a_phase_disturbs_no_one()
    {
        Counter counter = _host.Service<Counter>();
        _host.StepFrame(0.02f);
        _host.StepFrame(0.02f);

        // EarlyCounter is made in the middle of the first frame and sorts before Counter. It joins
        // from the second frame on, so it counts 1, and Counter is neither skipped nor called
        // twice.
        Assert.Equal(2, counter.Frames);
        Assert.Equal(1, _host.Service<EarlyCounter>().Frames);
    }

    [Fact]
    public void The_scene_refuses_other_threads()
    {
        SceneObject tank = Scene.Create("tank");
        // Exceptions are carried back to the test's thread, as one escaping from a bare thread
        // would end the process. A call that did not throw leaves a null, which fails the check
        // below.
        var failures = new List<Exception?>();
        var thread = new Thread(() =>
        {
            failures.Add(Record.Exception(() => Scene.Create("intruder")));
            failures.Add(Record.Exception(() => tank.Transform.Position = Vector3.One));
            failures.Add(Record.Exception(() => tank.Active = false));
            failures.Add(Record.Exception(() => tank.Destroy()));
        });
        thread.Start();
        thread.Join();

        Assert.All(failures, failure => Assert.IsType<InvalidOperationException>(failure));
        // The refused change must not have taken effect either.
        Assert.True(tank.Active);
    }

    private class Diary : SceneComponent
    {
        /// <summary>
        /// Tests replace this list in the Add callback, which runs before OnCreated; otherwise
        /// "created" would be missing from the shared log.
        /// </summary>
        public List<string> Log = [];

        protected override void OnCreated() => Log.Add("created " + Name);
        protected override void OnEnabled() => Log.Add("enabled " + Name);
        protected override void OnFirstFrame() => Log.Add("first " + Name);
        protected override void OnFrame(float dt) => Log.Add("frame " + Name);
        protected override void OnDisabled() => Log.Add("disabled " + Name);
        protected override void OnRemoved() => Log.Add("removed " + Name);
    }

    [FrameOrder(-5)]
    private sealed class EarlyDiary : Diary;

    private sealed class Broken : SceneComponent
    {
        protected override void OnFrame(float dt) => throw new InvalidOperationException("no fuel");
    }

    private sealed class Actor : SceneComponent
    {
        public Action? Stepped, Disabled;

        protected override void OnPhysicsStep(float step) => Stepped?.Invoke();
        protected override void OnDisabled() => Disabled?.Invoke();
    }

    private sealed class Counter : SceneService
    {
        public int Frames { get; private set; }

        protected internal override void OnFrameBegin(float stepFraction)
        {
            Frames++;
            // Asks again in each frame, but only the first request creates the service; later ones
            // return the same instance.
            Host.Service<EarlyCounter>();
        }
    }

    private sealed class EarlyCounter : SceneService
    {
        public int Frames { get; private set; }
        public override int Order => -1;

        protected internal override void OnFrameBegin(float stepFraction) => Frames++;
    }
}
