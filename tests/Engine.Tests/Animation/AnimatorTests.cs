/*
 * Tests the animator, which chooses and mixes clips by states, parameters and layers, and the
 * springs of VrmInstance. Model builds a figure with a single node, "Arm", and the clips made by
 * Holds keep that arm at a fixed place. The arm's position therefore tells which states play and
 * with what weight. Parameters and triggers are set first, and take effect when Run steps the
 * host.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class AnimatorTests : IDisposable
{
    /// <summary>
    /// Identifiers for the parameters that Model declares; the names must match.
    /// </summary>
    private static readonly AnimatorProperty X = AnimatorProperty.Id("X"), Y = AnimatorProperty.Id("Y"), Go = AnimatorProperty.Id("Go");

    private readonly SceneHost _host = new(new StepClock());

    public void Dispose() => _host.Dispose();

    [Theory]
    [InlineData(0, 0, 0, 0)]
    [InlineData(0.5f, 0, 0.5f, 0)]
    [InlineData(0, -0.25f, 0, -0.25f)]
    [InlineData(7, 0, 1, 0)]
    [InlineData(float.NaN, 0, 0, 0)]
    public void A_blend_space_plays_the_clips_around_its_parameters(float x, float y, float expectedX, float expectedY)
    {
        // Each clip holds the arm at its own point of the blend space, so the arm must end up
        // where the parameters point. 7 lies outside and is held at the edge, 1, and NaN counts as
        // 0.
        Vector2[] places = [new(0, 0), new(1, 0), new(-1, 0), new(0, 1), new(0, -1)];
        Animator animator = Model(Layer(new AnimatorState { BlendX = "X", BlendY = "Y", Blend = [.. places.Select(at => new BlendPoint { At = at, Clip = Holds(new Vector3(at, 0)) })] }));
        animator.SetFloat(X, x);
        animator.SetFloat(Y, y);
        Run(0.02f);
        Assert.True(Vector3.Distance(new Vector3(expectedX, expectedY, 0), Arm(animator)) < 1e-4f, $"it is at {Arm(animator)}");
    }

    [Fact]
    public void A_trigger_is_used_once_and_a_fade_that_is_interrupted_does_not_jump()
    {
        // The arm's X is 0 in A, 1 in B and -1 in C. Both transitions wait for the same trigger,
        // so a trigger that was not used up would lead straight on to C.
        Animator animator = Model(Layer(State("A", 0, When("B")), State("B", 1, When("C")), State("C", -1)));
        animator.SetTrigger(Go);
        Run(0.5f);
        // During a fade the state named is already the one being faded to.
        Assert.Equal(("B", true), (animator.GetState().Name, animator.GetState().IsFading));
        Assert.Equal(0.5f, Arm(animator).X, 0.03f);

        animator.SetTrigger(Go);
        // Sixty frames are 1.2 seconds, longer than the fade of one second. From 0.5 to -1 an even
        // fade moves 0.03 per frame, which the limits allow, while a jump to B's place would be
        // 0.5.
        for (int frame = 0; frame < 60; frame++)
        {
            float before = Arm(animator).X;
            Run(0.02f);
            Assert.InRange(Arm(animator).X - before, -0.08f, 0.04f);
        }

        Assert.Equal((-1, false), (Arm(animator).X, animator.GetState().IsFading));

        static AnimatorTransition When(string to) => new() { To = to, Duration = 1, Conditions = [new AnimatorCondition { Parameter = "Go" }] };
    }

    [Fact]
    public void A_loop_tells_its_events_in_every_round_until_its_exit_time()
    {
        var steps = new AnimationClip("steps", 1) { Loops = true, Events = [new ClipEvent(0, "left"), new ClipEvent(0.5f, "right")] };
        // The events come at 0, 0.5, 1 and 1.5 seconds. The exit at 1.75 rounds precedes the next
        // "left" at 2, and the four seconds below show that nothing more is told.
        Animator animator = Model(Layer(new AnimatorState { Name = "Walk", Clip = steps, Transitions = [new() { To = "Rest", ExitTime = 1.75f, Duration = 0 }] }, State("Rest", 0)));
        var told = new List<string>();
        animator.EventPassed += passed => told.Add(passed.Name);
        Run(4);
        Assert.Equal(["left", "right", "left", "right"], told);
    }

    [Theory, InlineData("Arm", 0.5f), InlineData("Leg", 0)]
    public void A_layer_moves_what_its_mask_names_by_its_weight(string mask, float expected)
    {
        // The upper layer pulls the arm from 0 to 1 with half weight, which gives 0.5. With a mask
        // that names only "Leg" the arm stays at 0.
        Animator animator = Model(Layer(State("Low", 0)), new AnimatorLayer { Weight = 0.5f, Mask = [mask], States = [State("High", 1)] });
        Run(0.02f);
        Assert.Equal(expected, Arm(animator).X, 1e-4f);
    }

    [Fact]
    public void Other_clips_take_over_where_the_state_is_and_replace_all_earlier_ones()
    {
        Animator animator = Model(Layer(State("A", 0), State("B", 1)));
        animator.Play("B");
        animator.SetFloat(X, 3);
        AnimationClip other = Holds(Vector3.UnitY);
        // Clips are replaced by name, and each clip from Holds is named "hold". The state and the
        // parameter must survive the exchange.
        animator.Override(new Dictionary<string, AnimationClip> { ["hold"] = other });
        Run(0.02f);
        Assert.Equal(("B", other, 3, Vector3.UnitY), (animator.GetState().Name, animator.GetState().Clip, animator.GetFloat(X), Arm(animator)));

        // The new table replaces the old one instead of adding to it. It names no clip in use, so
        // B plays its own again.
        animator.Override(new Dictionary<string, AnimationClip> { ["unused"] = other });
        Run(0.02f);
        Assert.Equal(Vector3.UnitX, Arm(animator));
    }

    [Theory, InlineData(30), InlineData(240)]
    public void A_spring_comes_to_rest_between_its_own_direction_and_a_force_at_any_frame_rate(int framesPerSecond)
    {
        SceneObject root = Scene.Create("figure");
        Transform strap = Scene.Create("strap", root.Transform).Transform;
        // The strap hangs straight down and the force pulls sideways, so it should rest halfway,
        // along (1, -1, 0).
        VrmInstance avatar = root.Add<VrmInstance>(made => made.Springs = [new SpringChain { Joints = [new SpringBone { Node = strap, Tail = -Vector3.UnitY * 0.1f, Drag = 0.2f }] }]);
        avatar.ExternalForce = Vector3.UnitX;
        for (int frame = 0; frame < framesPerSecond * 3; frame++)
            _host.StepFrame(1f / framesPerSecond);
        // The tail points against the strap's up axis. After three seconds it may be off by one
        // degree at most, with 90 frames as with 720.
        Assert.InRange(Turn.Between(-strap.Up, new Vector3(1, -1, 0)), 0, 1);
    }

    /// <summary>
    /// A single key gives the same place at any time of the clip.
    /// </summary>
    private static AnimationClip Holds(Vector3 place) => new("hold", 1) { Nodes = [new NodeTrack("Arm") { Position = new Keyframes<Vector3>([0], [place]) }] };
    private static AnimatorState State(string name, float x, params AnimatorTransition[] ways) => new() { Name = name, Clip = Holds(Vector3.UnitX * x), Transitions = [.. ways] };
    private static AnimatorLayer Layer(params AnimatorState[] states) => new() { States = [.. states] };
    private static Vector3 Arm(Animator animator) => animator.Transform.Find("Arm")!.LocalPosition;

    /// <summary>
    /// The tests expect a layer to begin in its first state, so the order of the states matters.
    /// </summary>
    private static Animator Model(params AnimatorLayer[] layers)
    {
        SceneObject root = Scene.Create("model");
        Scene.Create("Arm", root.Transform);
        return root.Add<Animator>(animator => animator.Controller = new AnimatorController
        {
            Parameters = [new() { Name = "X" }, new() { Name = "Y" }, new() { Name = "Go", Kind = AnimatorParameterKind.Trigger }],
            Layers = [.. layers]
        });
    }

    /// <summary>
    /// Fifty frames a second, so Run(0.02f) is exactly one frame.
    /// </summary>
    private void Run(float seconds)
    {
        for (int frame = 0; frame < MathF.Round(seconds * 50); frame++)
            _host.StepFrame(0.02f);
    }
}
