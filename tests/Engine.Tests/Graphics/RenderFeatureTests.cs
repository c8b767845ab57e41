/*
 * Runs the render pipeline through whole frames and judges the outcome by a pixel, a flag or a
 * recorded value. A test usually builds a DrawnScene with a red box in front of the camera,
 * changes the pipeline, its device or a camera, and draws. The nested classes at the end plug into
 * the pipeline: Painter queues a FillPass and can fail while queuing or while recording,
 * BrokenSwarm fails when asked for its instances, and DepthReader hands what its pass learned back
 * to the test. Results read from a texture arrive by callback, so a frame is stepped before they
 * are used.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class RenderFeatureTests
{
    private static readonly Color Red = new(0.9f, 0.1f, 0.1f);

    [Theory]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public void A_feature_that_fails_is_left_out_and_the_picture_goes_on(bool failsEarly, bool failsLate)
    {
        using var scene = new DrawnScene();
        // The box covers the middle of the picture. If neither painter reached the target, the
        // pixel there would be red with a B near 0.1, and the check for B above 0.9 would fail.
        scene.AddBox(new Vector3(0, 0, 4), new Vector3(3), Red).Material = DrawnScene.Plain(Red);
        var good = new Painter(new Vector4(0, 0, 1, 1));
        var bad = new Painter(new Vector4(0, 1, 0, 1)) { FailsToEnqueue = failsEarly, FailsToRecord = failsLate };
        // Both passes share one order, so the sequence of adding matters here: the good feature
        // comes second and must still run after the bad one has thrown.
        scene.Pipeline.Add(bad);
        scene.Pipeline.Add(good);

        Color color = scene.Draw().At(0.5f, 0.5f);
        // A second frame shows that a broken feature is not tried again. If it were, OnBroken
        // would run once more and the count below would be 2.
        scene.Draw();

        Assert.True(bad.IsBroken);
        Assert.Equal(1, bad.Broken);
        Assert.False(good.IsBroken);
        Assert.True(color.B > 0.9f && color.G < 0.1f, $"The good feature should have painted last and the bad one not at all: {color}.");
    }

    [Fact]
    public void Instances_that_cannot_be_placed_are_hidden_and_the_rest_is_drawn()
    {
        using var scene = new DrawnScene();
        MeshRenderer box = scene.AddBox(new Vector3(0, 0, 4), new Vector3(3), Red);
        box.Material = DrawnScene.Plain(Red);
        // The item borrows the box's mesh and material, so its instance source is the one thing
        // wrong with it. The source announces five instances and throws when they are to be
        // written, which is after the pipeline has begun to count on them.
        var broken = new RenderItem(box.Mesh!, box.Material) { Source = new BrokenSwarm() };
        scene.Pipeline.World.Add(broken);

        Assert.True(scene.Draw().At(0.5f, 0.5f).R > 0.5f);
        Assert.True(broken.IsHidden);
    }

    [Fact]
    public void The_copy_of_depth_is_made_only_for_those_who_read_it()
    {
        using var scene = new DrawnScene();
        scene.AddBox(new Vector3(0, 0, 4), new Vector3(3), Red);
        var reader = new DepthReader();
        scene.Pipeline.Add(reader);
        scene.Draw();
        Assert.Equal(PassInputs.None, reader.Needs);

        // The feature stays in the pipeline. Its pass asks the owner for Wants whenever its inputs
        // are read, so the new value counts from the next draw on.
        reader.Wants = PassInputs.SceneDepth;
        scene.Draw();
        Assert.Equal(PassInputs.SceneDepth, reader.Needs);
    }

    [Fact]
    public void A_camera_draws_on_request_with_everything_in_place()
    {
        using var scene = new DrawnScene();
        // This budget holds uploads back: in the test of a new scene's first picture, the same
        // setting keeps the box from showing red. Render must therefore bring in what it needs by
        // itself.
        scene.Pipeline.Device.Uploads.Budget = new UploadBudget(0, 0);
        using var target = new RenderTexture(64, 64);
        // The camera is disabled, so the frame loop does not draw it and the target can be filled
        // by the explicit Render alone. The tuple assignment sets both properties in a single
        // expression.
        Camera camera = Scene.Create("thumbnail").Add<Camera>(c => (c.Enabled, c.Target) = (false, target));
        scene.AddBox(new Vector3(0, 0, 4), new Vector3(3), Red).Material = DrawnScene.Plain(Red);

        camera.Render();

        PixelBlock? block = null;
        scene.Pipeline.Device.Read(target, new RectInt(0, 0, 64, 64), b => block = b);
        // Read hands over its pixels through the callback, and block stays null until then. This
        // step gives the callback its chance to run before block is used.
        scene.Host.StepFrame(0.02f);
        Assert.True(new Picture(block!).At(0.5f, 0.5f).R > 0.5f);
    }

    [Fact]
    public void The_first_picture_of_a_new_scene_has_all_its_colours()
    {
        using var scene = new DrawnScene(clock: new WallClock());
        scene.Pipeline.Device.Uploads.Budget = new UploadBudget(0, 0);
        scene.AddBox(new Vector3(0, 0, 4), new Vector3(3), Red).Material = DrawnScene.Plain(Red);
        // The first picture has to lack the red. Otherwise the budget would not be holding
        // anything back, and the check after ExpectNewScene would prove nothing.
        Assert.False(ShowsRed());

        scene.Pipeline.ExpectNewScene();
        Assert.True(ShowsRed());

        // Compares channels instead of testing a brightness, so light and exposure matter little.
        // Red has an R nine times its B, and three times is enough to pass.
        bool ShowsRed() => scene.Draw().At(0.5f, 0.5f) is var color && color.R > color.B * 3;
    }

    [Fact]
    public void A_picture_drawn_in_between_leaves_the_next_camera_its_scene()
    {
        const int hidden = 5;
        using var scene = new DrawnScene();
        // Puts the scene's camera behind the one named first, whose order stays at its default.
        // The thumbnail is then drawn between the two, from inside the Drawn event.
        scene.Camera.Order = 1;
        scene.AddBox(new Vector3(0, 0, 4), new Vector3(3), Red).Material = DrawnScene.Plain(Red);
        using var target = new RenderTexture(16, 16);
        Camera first = Scene.Create("first").Add<Camera>(c => c.Target = target);
        // The mask lets in layer 5 alone, where the test puts nothing. If the thumbnail's empty
        // selection were left in place for the next camera, the red box would be missing from the
        // final picture.
        Camera thumbnail = Scene.Create("thumbnail").Add<Camera>(c => (c.Enabled, c.Target, c.CullingMask) = (false, target, LayerMask.Of(hidden)));
        // The comparison restricts the extra drawing to the moment after the first camera. It also
        // keeps a Drawn event for the thumbnail itself from starting another Render without end.
        void Listen(Camera camera)
        {
            if (camera == first)
                thumbnail.Render();
        }

        Camera.Drawn += Listen;
        Color color = scene.Draw().At(0.5f, 0.5f);
        // The event is static and would go on calling this listener, with its disposed target,
        // while other tests draw.
        Camera.Drawn -= Listen;

        Assert.True(color.R > color.B * 3, $"{color}");
    }

    [Fact]
    public void Orders_outside_the_frame_write_exact_numbers()
    {
        using var scene = new DrawnScene();
        using var numbers = new RenderTexture(256, 1);
        // The shader turns the custom number of a draw into a byte: number 7 becomes 7 / 255 in
        // red, which eight bits store as 7 again. Alpha becomes 255 / 255, which is 1.
        var files = new PackageShaderFiles("", new Dictionary<string, string>
        {
            ["number.frag"] = "#include \"surface.glsl\"\nvoid main() { outColor = vec4(float(look.z), 0, 0, 255) / 255.0; }"
        });
        var material = new Material(ShaderFile.Read("number.json", """{ "name": "number", "passes": [ { "tag": "Number", "vertex": "mesh.vert", "fragment": "number.frag" } ] }""", files));
        var builder = new MeshBuilder();
        // The quad is one metre wide and two high, from x = 0 to 1 and y = -1 to 1. Moved by i it
        // fills column i, and it reaches beyond the one metre high view at the top and bottom.
        builder.AddQuad(new Vector3(0, -1, 0), Vector3.UnitX, Vector3.UnitY * 2);
        Mesh pixel = builder.Build();

        // A row of 256 pixels, a metre each, without perspective.
        var commands = new CommandList();
        commands.SetTarget(numbers);
        // Starts from white, so a column that no quad reached reads 255 and fails against its
        // index, save for the last column, whose own number is 255.
        commands.ClearColor(Vector4.One);
        commands.ClearDepth();
        commands.SetView(new CameraView(new Vector3(128, 0, -5), Quaternion.Identity, Projection.Ortho(0.5f, 256, 0.1f, 10), numbers.Size));
        for (int i = 0; i < 256; i++)
            commands.DrawMesh(pixel, Matrix4x4.CreateTranslation(i, 0, 0), material, custom: (uint)i);
        scene.Pipeline.Device.Submit(commands);

        PixelBlock? block = null;
        scene.Pipeline.Device.Read(numbers, new RectInt(0, 0, 256, 1), b => block = b);
        scene.Host.StepFrame(0.02f);
        // The block holds four bytes to a pixel, so the indices divisible by four are the red
        // ones. They must read 0 to 255 from left to right, which checks both the values and their
        // places.
        Assert.Equal(Enumerable.Range(0, 256), block!.Pixels.Where(static (_, i) => i % 4 == 0).Select(static b => (int)b));
    }

    [Fact]
    public void A_shader_that_does_not_compile_leaves_its_material_to_the_plain_one()
    {
        using var scene = new DrawnScene();
        var files = new PackageShaderFiles("Odd mod", new Dictionary<string, string> { ["odd.frag"] = "nonsense" });
        Shader odd = ShaderFile.Read("odd.json", """{ "name": "odd", "passes": [ { "tag": "Forward", "vertex": "mesh.vert", "fragment": "odd.frag" } ] }""", files);
        scene.AddBox(new Vector3(0, 0, 4), new Vector3(3), Red).Material = new Material(odd);
        var log = new List<string>();
        void Listen(EngineLogEntry entry) => log.Add(entry.Message);

        EngineLog.Written += Listen;
        // Draws once before the picture that is judged. The log must hold a single message after
        // both frames, so the failure may not be reported anew with each one.
        scene.Draw();
        Color color = scene.Draw().At(0.5f, 0.5f);
        EngineLog.Written -= Listen;

        Assert.Single(log, static line => line.StartsWith("Package 'Odd mod'", StringComparison.Ordinal));
        // Red and green must lie close together, which the box's red would not satisfy, and R
        // above 0.1 rules out a black or missing shape.
        Assert.True(MathF.Abs(color.R - color.G) < 0.15f && color.R > 0.1f, $"It should be plain white in the light: {color}.");
    }

    [Fact]
    public void Warming_up_builds_everything_before_it_is_seen()
    {
        using var scene = new DrawnScene();
        var progress = new List<float>();
        // The task is not awaited here, because the frames it needs are stepped by this same
        // thread in the loop below. The limit of 1000 steps turns a task that never ends into a
        // failed check instead of a hanging test.
        Task task = scene.Pipeline.WarmAsync([DrawnScene.Paint(Red), DrawnScene.Glass(Red)], progress.Add, TestContext.Current.CancellationToken);
        for (int i = 0; i < 1000 && !task.IsCompleted; i++)
            scene.Host.StepFrame(0.02f);

        Assert.True(task.IsCompletedSuccessfully);
        // Two materials give two reports, each with the share that is done: 1 / 2 and then 2 / 2.
        Assert.Equal([0.5f, 1], progress);
    }

    [Fact]
    public void Passes_tell_how_long_they_took()
    {
        using var scene = new DrawnScene();
        scene.Pipeline.Device.TimesPasses = true;
        // Timings from a graphics card usually arrive some frames after the commands they belong
        // to, so a single frame might have none to show.
        for (int i = 0; i < 6; i++)
            scene.Host.StepFrame(0.02f);

        IReadOnlyList<PassTime> times = scene.Pipeline.Device.PassTimes;
        Assert.Equal(["shadows", "opaque", "depth copy", "sky"], times.Take(4).Select(static time => time.Name));
        Assert.All(times, static time => Assert.True(time.Processor >= 0 && time.Card >= 0, $"{time}"));
    }

    [Fact]
    public void A_held_view_does_not_find_what_comes_in_later()
    {
        using var scene = new DrawnScene();
        scene.Add(new MeshBuilder().Build("nothing"), DrawnScene.Plain(Red));
        scene.Draw();
        scene.Pipeline.FreezeCulling = true;
        // Drawn once more with the switch on, while the camera still stands at the origin, so that
        // this is the view being held.
        scene.Draw();

        // Seen from the origin, the box lies 40 m to the side and 4 m ahead, about 84 degrees off
        // the line of sight. The held view cannot contain it, although the moved camera looks
        // straight at it.
        scene.AddBox(new Vector3(-40, 0, 4), new Vector3(3), Red).Material = DrawnScene.Plain(Red);
        scene.Camera.Transform.Position = new Vector3(-40, 0, 0);
        Assert.True(scene.Draw().At(0.5f, 0.5f).R < 0.85f, "The held view found something that it could not see.");

        scene.Pipeline.FreezeCulling = false;
        Color color = scene.Draw().At(0.5f, 0.5f);
        Assert.True(color.R > color.B * 3, $"{color}");
    }

    [Theory]
    [InlineData(DebugView.Depth)]
    [InlineData(DebugView.Normals)]
    [InlineData(DebugView.Overdraw)]
    [InlineData(DebugView.Cascades)]
    public void Debug_views_tell_near_things_from_far_ones(DebugView view)
    {
        using var scene = new DrawnScene();
        scene.AddGround(Red);
        scene.AddBox(new Vector3(-1, 1, 4), new Vector3(1.5f), Red);
        // Raised to the height of the box, the camera sees it at half height and left of the
        // middle. The first sample below therefore hits the box, and the second, at the upper
        // right, the sky.
        scene.Camera.Transform.Position = new Vector3(0, 1, 0);
        scene.Pipeline.DebugView = view;

        Picture picture = scene.Draw().Save($"debug {view}");

        Color box = picture.At(0.3f, 0.5f);
        Color sky = picture.At(0.8f, 0.9f);
        Assert.True(Vector4.Distance((Vector4)box, (Vector4)sky) > 0.08f, $"The box is {box}, the sky {sky}.");
    }

    [Fact]
    public async Task Without_a_picture_a_screenshot_says_so()
    {
        // A bare host takes the place of a DrawnScene and no frame is stepped, so there is no
        // picture to capture. The answer must be null and not an exception.
        using var host = new SceneHost(new StepClock());
        Assert.Null(await host.Service<RenderPipeline>().CaptureAsync());
    }

    /// <summary>Fills the picture with a colour.</summary>
    private sealed class Painter(Vector4 color) : RenderFeature
    {
        /// <summary>
        /// One pass serves all frames and carries the Fails flag, which FailsToRecord merely
        /// forwards.
        /// </summary>
        private readonly FillPass _pass = new(color);

        public bool FailsToEnqueue { get; init; }
        public bool FailsToRecord { get => _pass.Fails; init => _pass.Fails = value; }
        public int Broken { get; private set; }

        protected override void Enqueue(CameraContext camera, PassQueue passes)
        {
            // Queues the pass before throwing, so the pipeline is left holding a pass of a feature
            // that has failed and has to cope with it.
            passes.Add(_pass);
            if (FailsToEnqueue)
                throw new InvalidOperationException("on purpose");
        }

        protected override void OnBroken() => Broken++;
    }

    private sealed class FillPass(Vector4 color) : RenderPass
    {
        public bool Fails { get; set; }
        /// <summary>
        /// Comes after post-processing, so grading does not alter the colour and the test can
        /// expect almost pure blue.
        /// </summary>
        public override int Order => PassOrder.AfterPost;

        public override void Record(CommandList commands, CameraContext camera)
        {
            commands.SetTarget(camera.Camera.Target);
            commands.ClearColor(color);
            // Throws when two commands have already been recorded, which leaves the pipeline with
            // half a pass.
            if (Fails)
                throw new InvalidOperationException("on purpose");
        }
    }

    private sealed class BrokenSwarm : IInstanceSource
    {
        public Bounds InstanceBounds => new(Vector3.Zero, Vector3.One);
        /// <summary>
        /// A count above zero is what makes the pipeline go on to Write, where the failure waits.
        /// </summary>
        public int PrepareInstances() => 5;
        public void Write(Span<InstanceRecord> records, in InstanceLook look) => throw new InvalidOperationException("on purpose");
    }

    /// <summary>
    /// Wants goes in before a draw and Needs comes out after it: the pass reports the camera's
    /// needs while it is being recorded.
    /// </summary>
    private sealed class DepthReader : RenderFeature
    {
        public PassInputs Wants { get; set; }
        public PassInputs Needs { get; private set; }

        protected override void Enqueue(CameraContext camera, PassQueue passes) => passes.Add(new Pass(this));

        private sealed class Pass(DepthReader owner) : RenderPass
        {
            public override int Order => PassOrder.AfterTransparent;
            /// <summary>
            /// Read from the owner at the time of asking and not copied when the pass is made.
            /// </summary>
            public override PassInputs Inputs => owner.Wants;
            public override void Record(CommandList commands, CameraContext camera) => owner.Needs = camera.Needs;
        }
    }
}
