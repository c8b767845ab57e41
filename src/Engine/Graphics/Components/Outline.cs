namespace Vantrel.Engine;

/// <summary>Draws one outline around some objects, over the finished frame: nothing in front of them hides it.</summary>
public sealed class Outline : SceneComponent
{
    public Color Color = Color.White;

    /// <summary>Width of the outline in pixels, for a frame of 1080 lines.</summary>
    public float Width = 2;

    private OutlineFeature? _feature;

    /// <summary>Nodes whose opaque meshes get the outline, at the LOD that is visible.</summary>
    public HashSet<Transform> Targets { get; } = [];

    /// <summary>Layers that are outlined; null for those that the viewer sees.</summary>
    public LayerMask? Layers { get; set; }

    /// <summary>
    /// The one camera that shows the outline, which may be an overlay with the same view as its base; null for all that draw into the
    /// window.
    /// </summary>
    public Camera? Viewer { get; set; }

    protected override void OnEnabled() => Object.Host.Service<RenderPipeline>().Add(_feature ??= new OutlineFeature(this));
    protected override void OnDisabled() => Object.Host.Service<RenderPipeline>().Remove(_feature!);

    private sealed class OutlineFeature(Outline outline) : RenderFeature
    {
        private OutlinePass? _pass;

        public override LayerMask Layers => outline.Targets.Count > 0 && outline.Layers is { } layers ? layers : LayerMask.None;

        protected override void Enqueue(CameraContext camera, PassQueue passes)
        {
            if (outline.Targets.Count > 0 && (outline.Viewer is { } viewer ? camera.Camera == viewer || camera.Camera.Overlays.Contains(viewer) : camera.Camera.Target is null))
                passes.Add(_pass ??= new OutlinePass(outline));
        }
    }

    private sealed class OutlinePass(Outline outline) : RenderPass
    {
        private const int LinePass = 1;

        private static readonly PassTag ShapeTag = PassTag.Id("OutlineShape");
        private static readonly ShaderProperty Shape = ShaderProperty.Id("_OutlineShape"), LineColor = ShaderProperty.Id("_LineColor"), Reach = ShaderProperty.Id("_Reach");

        private readonly Material _material = new(Shaders.Get("outline"));
        private readonly DrawList _targets = new();

        public override int Order => PassOrder.AfterPost + 20;
        public override string Name => "outline";

        public override void Record(CommandList commands, CameraContext camera)
        {
            CullQuery query = CameraContext.QueryFor(camera.View, camera.Camera,
                outline.Layers ?? (outline.Viewer ?? camera.Camera).CullingMask, ShapeTag, camera.Pipeline.Quality);
            camera.Pipeline.World.Cull(query with { Only = outline.Targets, ReplacementMaterial = _material }, _targets);
            if (_targets.InstanceCount == 0)
                return;

            RectInt area = camera.TargetArea;
            RenderTexture shape = camera.Borrow(new TextureInfo(area.Width, area.Height, PixelFormat.R8) { Wrap = TextureWrap.Clamp });
            commands.SetTarget(shape);
            commands.ClearColor(Vector4.Zero);
            commands.SetView(camera.UnjitteredViewBlock);
            commands.Draw(_targets);

            float pixels = MathF.Max(1, outline.Width * area.Height / 1080);
            _material.Set(LineColor, (Vector4)outline.Color);
            _material.Set(Reach, new Vector4(pixels / area.Width, pixels / area.Height, 0, 0));
            commands.SetTarget(camera.Camera.Target);
            commands.SetViewport(area);
            commands.SetTexture(Shape, shape);
            commands.DrawFullscreen(_material, LinePass);
        }
    }
}
