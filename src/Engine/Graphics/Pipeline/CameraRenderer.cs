/*
 * Turns a camera into one list of commands and has the device execute it. Draw begins the context,
 * Prepare fills the uniform block, culls and queues the passes, and Record then runs each pass
 * into the list. Context, queue and list are reused for every camera, so only one can be drawn at
 * a time. A failing feature is switched off and the frame continues, while a failure in the
 * renderer's own passes ends the frame.
 */
namespace Vantrel.Engine;

/// <summary>Draws the frame of one camera: collects the passes, records their commands, and executes them.</summary>
internal sealed class CameraRenderer : IDisposable
{
    /// <summary>
    /// Stands in for the blended volumes when a camera has post-processing off.
    /// </summary>
    private static readonly PostSettings Untouched = new() { Grading = { ToneMapping = ToneMapping.None } };

    private readonly RenderPipeline _pipeline;
    private readonly CommandList _commands = new();
    private readonly PassQueue _queue = new();
    private readonly CameraContext _context;
    private readonly ShadowPass _shadows;
    private readonly FarShadowPass _farShadows;
    private readonly DebugPass _debug = new();
    private readonly NormalsMotionPass _surfaces = new();
    private readonly DepthOfFieldPass _depthOfField = new();
    private readonly MotionBlurPass _motionBlur = new();
    private readonly ReflectionPass _reflections;
    private readonly RenderPass[] _stages;
    private bool _isDrawing;

    public CameraRenderer(RenderPipeline pipeline, SceneLighting lighting)
    {
        _pipeline = pipeline;
        _context = new CameraContext(pipeline);
        _shadows = new ShadowPass(lighting);
        _farShadows = new FarShadowPass(lighting);
        _reflections = new ReflectionPass(lighting);
        _stages =
        [
            _shadows, new OpaquePass(), new CopyPass(PassInputs.SceneDepth), new SkyPass(lighting), new CopyPass(PassInputs.SceneColor),
            new TransparentPass(), new OverlayPass(pipeline), new BloomPass(), new FinalPass()
        ];
    }

    public void Draw(Camera camera)
    {
        if (_isDrawing)
            throw new InvalidOperationException($"'{camera.Name}' cannot draw while another camera does. Passes and features must not call Camera.Render.");

        _isDrawing = true;
        try
        {
            _context.Begin(camera, _pipeline.Quality);
            Prepare(camera);
            foreach ((RenderPass pass, RenderFeature? owner) in _queue.Passes)
                Record(pass, owner);
            // Must come before End, which returns the borrowed textures that the commands still
            // refer to.
            _pipeline.Device.Execute(_commands);
        }
        finally
        {
            // Runs after a failure too, so that textures are returned and the next camera can
            // draw.
            _context.End();
            _isDrawing = false;
        }
    }

    public void Dispose()
    {
        _shadows.Dispose();
        _farShadows.Dispose();
    }

    /// <summary>Fills the view's uniform block, culls the scene, and collects the passes.</summary>
    private void Prepare(Camera camera)
    {
        _context.Post = camera.PostProcess ? _pipeline.BlendVolumes(_context.View.Position) : Untouched;
        _pipeline.FillBlock(ref _context.Block, _context.View, camera);
        _farShadows.Prepare(_context, _pipeline.Quality);
        _shadows.Prepare(_context, _pipeline.Quality);
        // Uploads a copy of the block, so whatever the shadow passes put into it has to be there
        // by now.
        _context.SendBlock();
        _pipeline.World.Cull(QueryFor(camera), _context.Scene);
        CollectPasses();
        // Needs both the culled scene and the full queue, since drawn items and passes alike can
        // ask for textures.
        _context.Needs = FindNeeds(camera);
        if ((_context.Needs & (PassInputs.Normals | PassInputs.Motion)) != 0)
            _queue.Add(_surfaces);
        _commands.Clear();
    }

    /// <summary>
    /// Builds the culling query, leaving out layers that LateLayersFeature takes from this camera.
    /// </summary>
    private CullQuery QueryFor(Camera camera)
    {
        LayerMask late = _pipeline.Find<LateLayersFeature>()?.TakenFrom(camera) ?? LayerMask.None;
        CullQuery query = CameraContext.QueryFor(_context.View, camera, camera.CullingMask.Without(late), camera.Profile.Tag, _pipeline.Quality) with
        {
            ReplacementMaterial = camera.Profile.ReplacementMaterial
        };
        // With culling frozen, the first query is stored and returned in later frames, even if the
        // camera moves. Unfreezing clears it, and the current query applies again.
        camera.HeldQuery = _pipeline.FreezeCulling ? camera.HeldQuery ?? query : null;
        return camera.HeldQuery ?? query;
    }

    /// <summary>
    /// Queues the fixed stages, then the optional passes this frame calls for, then those of the
    /// features.
    /// </summary>
    private void CollectPasses()
    {
        _queue.Clear();
        foreach (RenderPass stage in _stages)
            _queue.Add(stage);
        if (_context.Block.FarShadowPixel.X > 0)
            _queue.Add(_farShadows);
        if (_pipeline.DebugView != DebugView.None)
            _queue.Add(_debug);
        if (_context.Post.DepthOfField is not null)
            _queue.Add(_depthOfField);
        if (_context.Post.MotionBlur is { Intensity: > 0 })
            _queue.Add(_motionBlur);
        if (_reflections.Prepare(_context))
            _queue.Add(_reflections);

        foreach (RenderFeature feature in _pipeline.FeatureList)
        {
            if (!feature.Active || feature.IsBroken)
                continue;

            // Passes queued from here on belong to the feature, which lets Drop and Record tell
            // whose they are.
            _queue.Owner = feature;
            try
            {
                feature.CallEnqueue(_context, _queue);
            }
            catch (Exception e)
            {
                // The feature may have queued some passes before it failed; none of them may run.
                _queue.Drop(feature);
                feature.Break(e);
            }
        }

        // Passes added later, such as _surfaces, are the renderer's own again.
        _queue.Owner = null;
    }

    /// <summary>
    /// Records a pass. If that of a feature fails, it loses its commands, and the feature is switched off; the frame goes on without them.
    /// </summary>
    private void Record(RenderPass pass, RenderFeature? owner)
    {
        // If the first of a feature's three passes fails, the other two are still queued and are
        // skipped here.
        if (owner is { IsBroken: true })
            return;

        // Taken before the debug group opens, so that truncating removes the opening too and
        // groups stay balanced.
        int start = _commands.Length;
        RenderTexture picture = _context.Color;
        _commands.PushDebugGroup(pass.Name);
        try
        {
            pass.Record(_commands, _context);
            _commands.Close();
        }
        catch (Exception e) when (owner is not null)
        {
            _commands.Truncate(start);
            // The pass may have replaced the frame through Filter, but the commands that draw the
            // new texture are gone.
            _context.Color = picture;
            owner.Break(e);
        }
    }

    private PassInputs FindNeeds(Camera camera)
    {
        PassInputs needs = _context.Scene.Reads;
        foreach ((RenderPass pass, RenderFeature? _) in _queue.Passes)
            needs |= pass.Inputs;

        // Normals and motion are computed from the depth, so they need its copy too.
        PassInputs surfaces = needs & (PassInputs.Normals | PassInputs.Motion);
        // Surfaces override the camera's setting: with Off, a pass that reads motion still gets
        // the depth copy. Otherwise On makes the copy even if nothing reads it, and the default
        // only on request.
        PassInputs depth = surfaces != 0 ? PassInputs.SceneDepth : camera.SceneDepth switch
        {
            TextureNeed.On => PassInputs.SceneDepth,
            TextureNeed.Off => PassInputs.None,
            _ => needs & PassInputs.SceneDepth
        };
        return surfaces | depth | needs & PassInputs.SceneColor;
    }
}
