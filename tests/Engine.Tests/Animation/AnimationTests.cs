/*
 * Tests keyframes and the player of single clips: interpolation, the writing of poses, speed and
 * direction, and events. A scene host with a step clock advances only when a test steps it, so
 * clip times are known to within rounding. Player puts a clip on an object, Run steps the host by
 * hundredths of a second, and Height or the Mouth component reads the result. The event test steps
 * the host itself, with frames of random length.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class AnimationTests : IDisposable
{
    private readonly SceneHost _host = new(new StepClock());

    public void Dispose() => _host.Dispose();

    [Theory]
    [InlineData(-1, 0)]
    [InlineData(0.25f, 0.5f)]
    [InlineData(0.5f, 1)]
    [InlineData(1.25f, 2.5f)]
    [InlineData(1.5f, 3)]
    [InlineData(9, 3)]
    public void Between_two_keys_the_value_moves_straight(float time, float expected)
    {
        // Two keys share the time 1, which makes the value jump from 1 to 2: at 1.25 it is halfway
        // from 2 to 3. Times before the first key or after the last give the end values.
        float[] times = [0, 0.5f, 1, 1, 1.5f];
        float[] values = [0, 1, 1, 2, 3];
        // near is where the search begins. Every start must find the same key, even one on the far
        // side of the time.
        for (int near = 0; near < times.Length; near++)
        {
            int key = new Keyframes<float>(times, values).Find(time, near, out float share);
            // A share of 0 uses the key alone, since the last key has no successor to blend with.
            Assert.Equal(expected, share > 0 ? float.Lerp(values[key], values[key + 1], share) : values[key], 1e-5f);

            // Stepped keys find the same key but give no share, so the value holds until the next
            // key.
            int held = new Keyframes<float>(times, values, isStepped: true).Find(time, near, out float none);
            Assert.Equal((key, 0), (held, none));
        }
    }

    [Fact]
    public void A_clip_moves_nodes_and_blend_shapes_before_late_hooks_look()
    {
        SceneObject head = Scene.Create("head");
        SceneObject jaw = Scene.Create("jaw", head.Transform);
        Mouth mouth = jaw.Add<Mouth>();
        AnimationPlayer player = Player(head, new AnimationClip("talk", 1)
        {
            Nodes =
            [
                new NodeTrack("jaw")
                {
                    // At 0.5 seconds the position and rotation are halfway, -1 and 45 degrees. The
                    // stepped scale has passed its key at 0.4 and is fully 2. The track with the
                    // empty name moves the player's own object, and the one for "beard" finds no
                    // node and must do no harm.
                    Position = new Keyframes<Vector3>([0, 1], [Vector3.Zero, new Vector3(0, -2, 0)]),
                    Rotation = new Keyframes<Quaternion>([0, 1], [Quaternion.Identity, Turn.Euler(90, 0, 0)]),
                    Scale = new Keyframes<Vector3>([0, 0.4f], [Vector3.One, new Vector3(2)], isStepped: true)
                },
                new NodeTrack("") { Position = new Keyframes<Vector3>([0], [new Vector3(0, 5, 0)]) },
                new NodeTrack("beard") { Position = new Keyframes<Vector3>([0], [Vector3.One]) }
            ],
            Shapes = [new ShapeTrack("jaw", 3, new Keyframes<float>([0, 1], [0, 1]))]
        });

        Assert.True(player.Play("talk"));
        Run(0.5f);
        Assert.Equal(-1, jaw.Transform.LocalPosition.Y, 1e-3f);
        Assert.Equal(45, jaw.Transform.LocalAngles.X, 1e-2f);
        Assert.Equal(new Vector3(2), jaw.Transform.LocalScale);
        Assert.Equal(5, head.Transform.Position.Y);
        Assert.Equal((3, 0.5f), (mouth.Shape, MathF.Round(mouth.Weight, 3)));
        // The late hook has seen the final place, which shows that the pose was written before it
        // in the same frame.
        Assert.Equal(jaw.Transform.Position, mouth.SeenLate);

        // Losing a node in the middle of a clip must not stop the player.
        jaw.DestroyNow();
        Run(0.1f);
        Assert.True(player.IsPlaying);
    }

    [Fact]
    public void A_hatch_opens_closes_backwards_and_opens_again()
    {
        SceneObject hatch = Scene.Create("hatch");
        AnimationPlayer player = Player(hatch, Slide("open", 1));
        // An unknown clip is refused without an exception.
        Assert.False(player.Play("close"));
        Assert.Null(player["close"]);

        player.Play("open");
        Run(0.5f);
        Assert.Equal((true, 0.5f), (player.IsPlaying, Height(hatch)));
        // Runs past the end: the player stops by itself and the hatch stays open.
        Run(1);
        Assert.Equal((false, 1f), (player.IsPlaying, Height(hatch)));

        // With a negative speed Play starts from the end. A quarter of a second at -2 goes back by
        // 0.5, to the middle.
        player["open"]!.Speed = -2;
        player.Play("open");
        Run(0.25f);
        Assert.Equal((true, 0.5f), (player.IsPlaying, Height(hatch)));
        Run(1);
        Assert.Equal((false, 0f), (player.IsPlaying, Height(hatch)));

        player["open"]!.Speed = 1;
        player.Play("open");
        Run(0.5f);
        // A disabled player keeps its pose and its time stands still.
        player.Enabled = false;
        Run(0.5f);
        Assert.Equal(0.5f, Height(hatch));

        // Stop goes back to the start, but the pose changes only with Sample, which works without
        // a frame and on a disabled player.
        player.Stop();
        player.Sample();
        Assert.Equal(0, Height(hatch));
    }

    /// <summary>
    /// After 2.8 rounds forwards the time is 0.8, past "clap" at 0.5 but short of "end". Backwards
    /// it is 0.2, past "step1" at 0.25 but short of "step0". Where rounds meet, the events at 0 and
    /// 1 are both told.
    /// </summary>
    [Theory]
    [InlineData(1, true, "step0 step1 clap end step0 step1 clap end step0 step1 clap")]
    [InlineData(-1, true, "end clap step1 step0 end clap step1 step0 end clap step1")]
    [InlineData(1, false, "step0 step1 clap end")]
    [InlineData(-1, false, "end clap step1 step0")]
    public void Every_event_is_told_once_whatever_the_frames_are(float speed, bool loops, string expected)
    {
        for (ulong seed = 0; seed < 20; seed++)
        {
            var clip = new AnimationClip("dance", 1) { Loops = loops, Events = [new(0, "step0"), new(0.25f, "step1"), new(0.5f, "clap"), new(1, "end")] };
            AnimationPlayer player = Player(Scene.Create("dancer"), clip);
            var told = new List<string>();
            player.EventPassed += passed => told.Add(passed.Name);
            player["dance"]!.Speed = speed;
            // Backwards the clip starts at its end, so that "end" is the first event.
            player["dance"]!.Time = speed < 0 ? 1 : 0;
            player.Play("dance");

            // Run for 2.8 times the length of the clip, in frames of random length.
            var rand = new Rand(seed);
            for (float left = 2.8f; left > 0;)
            {
                // A frame of up to 0.3 can pass more than one event, as they lie 0.25 apart. The
                // last frame is cut so that the sum stays 2.8.
                float dt = MathF.Min(left, rand.Range(0.001f, 0.3f));
                _host.StepFrame(dt);
                left -= dt;
            }

            Assert.Equal(expected, string.Join(' ', told));
            // The host is shared by the seeds, so the dancer is removed before the next one is
            // created.
            player.Object.DestroyNow();
        }
    }

    private static AnimationPlayer Player(SceneObject on, AnimationClip clip) => on.Add<AnimationPlayer>(player => player.Clips = [clip]);

    /// <summary>
    /// Lifts the object from 0 to 1, so that its height shows directly how far the clip has come.
    /// </summary>
    private static AnimationClip Slide(string name, float length) => new(name, length)
    {
        Nodes = [new NodeTrack("") { Position = new Keyframes<Vector3>([0, length], [Vector3.Zero, Vector3.UnitY]) }]
    };

    /// <summary>
    /// Rounded, because many small steps add up float errors and the tests compare exactly.
    /// </summary>
    private static float Height(SceneObject thing) => MathF.Round(thing.Transform.Position.Y, 3);

    private void Run(float seconds)
    {
        for (int i = 0; i < (int)MathF.Round(seconds * 100); i++)
            _host.StepFrame(0.01f);
    }

    /// <summary>
    /// Stands in for a mesh with blend shapes: it keeps the last weight it was given and the place
    /// it saw in the late hook.
    /// </summary>
    private sealed class Mouth : SceneComponent, IBlendShapes
    {
        [NotStored] public int Shape;
        [NotStored] public float Weight;
        [NotStored] public Vector3 SeenLate;

        public void SetShapeWeight(int shape, float weight) => (Shape, Weight) = (shape, weight);

        protected override void OnLateFrame(float dt) => SeenLate = Transform.Position;
    }
}
