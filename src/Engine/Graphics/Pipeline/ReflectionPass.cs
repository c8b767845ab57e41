namespace Vantrel.Engine;

/// <summary>Draws the sky into the faces of a <see cref="ReflectionProbe"/> that waits for it.</summary>
internal sealed class ReflectionPass(SceneLighting lighting) : RenderPass
{
    /// <summary>Value that tells the sky's shader whether it draws a reflection.</summary>
    private static readonly ShaderProperty IsMirrored = ShaderProperty.Id("_SkyIsMirrored");

    // Rotations of the camera for each face, in the order of a cube's layers.
    private static readonly Quaternion[] Turns =
        [Turn.Euler(0, 90, 0), Turn.Euler(0, -90, 0), Turn.Euler(-90, 0, 0), Turn.Euler(90, 0, 0), Quaternion.Identity, Turn.Euler(0, 180, 0)];

    // Turned upside down, because the rows of a face run downwards.
    private static readonly Matrix4x4 FaceProjection = Projection.Perspective(90, 1, 0.3f) * Matrix4x4.CreateScale(1, -1, 1);

    private ReflectionProbe? _probe;
    private int _drawnIn = -1;

    /// <summary>Runs after the features have prepared the textures that the sky reads.</summary>
    public override int Order => PassOrder.BeforeScene + 40;
    public override string Name => "reflection probe";

    /// <summary>True if there is something to do for this camera.</summary>
    public bool Prepare(CameraContext camera)
    {
        bool isFit = camera.Pipeline.Quality.EnableReflectionProbes && _drawnIn != camera.FrameNumber && camera.Camera.Clear == ClearMode.Sky;
        _probe = isFit ? camera.Pipeline.Probes.Find(static probe => probe.IsRendering) : null;
        return _probe is not null;
    }

    public override void Record(CommandList commands, CameraContext camera)
    {
        ReflectionProbe probe = _probe!;
        (_probe, _drawnIn) = (null, camera.FrameNumber);
        commands.SetGlobal(IsMirrored, Vector4.One);

        // Uses the pass without sun and stars if the sky has one: shaders add the sun's highlight themselves.
        Material sky = lighting.Sky;
        int pass = Math.Max(sky.Shader.PassFor(PassTag.Soft), 0);
        do
        {
            int face = --probe.FacesLeft;
            ViewBlock block = default;
            var view = new CameraView(probe.Transform.Position, Turns[face], FaceProjection, probe.Draft!.Info.SizeOf(0));
            camera.Pipeline.FillBlock(ref block, view, camera.Camera);
            camera.Pipeline.Device.Allocate<ViewBlock>(1, out BufferRange range)[0] = block;
            commands.SetTarget(probe.Draft, layer: face);
            commands.SetView(range);
            commands.DrawFullscreen(sky, pass);
        }
        while (probe is { IsSpread: false, IsRendering: true });

        commands.SetGlobal(IsMirrored, Vector4.Zero);
        if (probe.IsRendering)
            return;

        commands.MakeMips(probe.Draft);
        probe.Finish();
    }
}
