namespace Vantrel.Engine;

/// <summary>Blurs the scene behind those parts of the interface that look like frosted glass.</summary>
public sealed class BackdropBlurFeature : RenderFeature
{
    private Pass? _pass;

    /// <summary>
    /// Fills the list with the parts of the interface that look like frosted glass, as fractions of the window from its lower left.
    /// </summary>
    public Action<List<RectF>>? FindAreas { get; set; }

    protected override void Enqueue(CameraContext camera, PassQueue passes)
    {
        if (camera.Camera.Target is not null || FindAreas is null)
            return;

        _pass ??= new Pass();
        _pass.Areas.Clear();
        FindAreas(_pass.Areas);
        if (_pass.Areas.Count > 0)
            passes.Add(_pass);
    }

    private sealed class Pass : RenderPass
    {
        private const int PassCopy = 0, PassSoften = 1;

        /// <summary>The image is halved until it has no more lines than this, so that the blur looks similar on every screen.</summary>
        private const int BlurredLines = 100;

        private static readonly ShaderProperty Source = ShaderProperty.Id("_Source");

        private readonly Material _material = new(Shaders.Get("blur"));

        public List<RectF> Areas { get; } = [];
        public override int Order => PassOrder.BeforePost + 35;
        public override string Name => "backdrop blur";

        public override void Record(CommandList commands, CameraContext camera)
        {
            camera.Filter(commands, _material, PassCopy);
            RenderTexture sharp = camera.Color;
            while (camera.Color.Height > BlurredLines)
                camera.Filter(commands, _material, PassSoften, new Int2(Math.Max(1, camera.Color.Width / 2), camera.Color.Height / 2));
            camera.Filter(commands, _material, PassSoften);

            commands.SetTexture(Source, camera.Color);
            commands.SetTarget(camera.Color = sharp);
            foreach (RectF area in Areas)
            {
                commands.SetScissor(new RectInt(
                    (int)(area.X * sharp.Width), (int)(area.Y * sharp.Height), (int)MathF.Ceiling(area.Width * sharp.Width), (int)MathF.Ceiling(area.Height * sharp.Height)));
                commands.DrawFullscreen(_material, PassSoften);
            }
        }
    }
}
