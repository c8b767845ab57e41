using System.Diagnostics;

namespace Vantrel.Engine;

/// <summary>
/// The renderer. It updates what has moved, draws every camera, lays the interface on top and presents the result. Without a graphics
/// device it draws nothing, while the scene runs in the same way.
/// </summary>
public sealed class RenderPipeline : SceneService
{
    // Lowest mip bias: below it, textures would shimmer.
    private const float MinMipBias = -1;

    private static readonly TimeSpan WarmUpFrameBudget = TimeSpan.FromMilliseconds(12);

    // Cameras with a target texture come first, since others may show it.
    private static readonly Comparison<Camera> ByTurn = static (a, b) =>
        (a.Target is null) != (b.Target is null) ? (a.Target is null ? 1 : -1)
        : a.Order != b.Order ? a.Order.CompareTo(b.Order) : a.Id.CompareTo(b.Id);

    private static readonly Comparison<PostVolume> ByPriority = static (a, b) =>
        a.Priority != b.Priority ? a.Priority.CompareTo(b.Priority) : a.Id.CompareTo(b.Id);

    private readonly CommandList _emptyWindow = new();
    private readonly IUiOverlay? _ui;
    private readonly SceneLighting _lighting;
    private readonly CameraRenderer? _renderer;
    private readonly List<Camera> _cameraOrder = [];
    private readonly List<(bool WithInterface, TaskCompletionSource<PixelBlock?> Promise)> _captures = [];
    private IDisplay? _display;

    // Layers that the cameras of the current frame draw. Drawing another camera during the frame must gather these again, together with its
    // own.
    private LayerMask _frameLayers;
    private bool _isSceneNew;

    public RenderPipeline() : this(new NullDevice()) { }

    /// <param name="device">Owned by the caller, who disposes of it after the scene.</param>
    /// <param name="ui">Drawn over the frame; null for none.</param>
    public RenderPipeline(GraphicsDevice device, IUiOverlay? ui = null)
    {
        Device = device;
        _ui = ui;
        World = new RenderWorld(device);
        _lighting = new SceneLighting(this);
        if (World.IsDrawn)
            _renderer = new CameraRenderer(this, _lighting);
    }

    /// <summary>Runs after everything that moves things.</summary>
    public override int Order => 1000;
    public GraphicsDevice Device { get; }
    public RenderWorld World { get; }

    /// <summary>The light that served as sun or moon in the last frame; null if there was none.</summary>
    public Light? Sun => _lighting.Sun;

    /// <summary>Can be set at any time.</summary>
    public RenderQuality Quality
    {
        get;
        set
        {
            field = value;
            Device.SetTextureQuality(value.Anisotropy, value.SkippedTextureLevels);
        }
    } = new();

    /// <summary>Replaces the frame with a debug image.</summary>
    public DebugView DebugView { get; set; }

    /// <summary>Whether cameras keep culling as they did when this was switched on. Fly on, and see from outside what was culled.</summary>
    public bool FreezeCulling { get; set; }

    /// <summary>Statistics of the last frame.</summary>
    public RenderStats Stats { get; private set; }

    /// <summary>Size of the window in pixels.</summary>
    public Int2 ScreenSize => Display.PixelSize;

    /// <summary>In the order in which they were added.</summary>
    public IReadOnlyList<RenderFeature> Features => FeatureList;

    internal List<RenderFeature> FeatureList { get; } = [];
    internal List<Camera> Cameras { get; } = [];
    internal List<Light> Lights { get; } = [];
    internal List<GroundContact> Contacts { get; } = [];
    internal List<Atmosphere> Atmospheres { get; } = [];
    internal List<ReflectionProbe> Probes { get; } = [];
    internal List<PostVolume> Volumes { get; } = [];

    /// <summary>The bloom, exposure, saturation and contrast that all volumes together give a camera at this position.</summary>
    public PostProfile GetPostProfileAt(Vector3 position)
    {
        PostSettings look = BlendVolumes(position);
        return new PostProfile { BloomIntensity = look.BloomIntensity, Exposure = look.Grading.Exposure, Saturation = look.Grading.Saturation, Contrast = look.Grading.Contrast };
    }

    private IDisplay Display => _display ??= Host.Service<DisplayService>().Display;

    /// <summary>Adds a feature to the renderer. A feature that had failed gets another chance.</summary>
    public void Add(RenderFeature feature)
    {
        feature.ClearFailure();
        if (!FeatureList.Contains(feature))
            FeatureList.Add(feature);
    }

    /// <summary>The first feature of this kind, switched on or not.</summary>
    public T? Find<T>() where T : RenderFeature
    {
        foreach (RenderFeature feature in FeatureList)
        {
            if (feature is T found)
                return found;
        }

        return null;
    }

    /// <summary>Takes a feature out and frees what it holds.</summary>
    public void Remove(RenderFeature feature)
    {
        if (FeatureList.Remove(feature))
            feature.Dispose();
    }

    /// <summary>Compiles shader variants of these materials ahead of time, to avoid stutter when they are first seen.</summary>
    /// <param name="progress">Receives the finished fraction.</param>
    public async Task WarmAsync(IReadOnlyList<Material> materials, Action<float>? progress = null, CancellationToken token = default)
    {
        foreach (Material material in materials)
            Device.PrecompileVariants(material);

        long start = Stopwatch.GetTimestamp();
        for (int i = 0; i < materials.Count; i++)
        {
            while (!Device.AreVariantsReady(materials[i]) || Stopwatch.GetElapsedTime(start) > WarmUpFrameBudget)
            {
                await Frame.Next(token);
                start = Stopwatch.GetTimestamp();
            }

            progress?.Invoke((i + 1f) / materials.Count);
        }
    }

    /// <summary>Starts to compile the shader variants of a profile. Otherwise its first frame waits for the compiler.</summary>
    public void Prewarm(RenderProfile profile) => World.Prewarm(profile);

    /// <summary>Starts to compile the shader variants of a material with a keyword that it does not have yet.</summary>
    public void Prewarm(Material material, string keyword) => World.Prewarm(material, keyword);

    /// <summary>
    /// Call this after loading a scene. Its first frames then upload all they need at once, however long that takes. Otherwise ground and
    /// trees would get their colours while the player watches.
    /// </summary>
    public void ExpectNewScene() => _isSceneNew = true;

    /// <summary>
    /// Captures the next frame of the window; null where there is none. The result takes some frames to arrive; encode it in the
    /// background.
    /// </summary>
    public Task<PixelBlock?> CaptureAsync(bool withInterface = true)
    {
        var promise = new TaskCompletionSource<PixelBlock?>();
        if (_renderer is null)
            promise.SetResult(null);
        else
            _captures.Add((withInterface, promise));
        return promise.Task;
    }

    public override void Dispose()
    {
        _captures.ForEach(static capture => capture.Promise.TrySetResult(null));
        foreach (RenderFeature feature in FeatureList)
            SceneHost.Guard(feature.Name, feature.Dispose);
        FeatureList.Clear();
        _renderer?.Dispose();
    }

    protected internal override void OnRender()
    {
        if (!Host.IsFrameRendered)
            return;

        _cameraOrder.Clear();
        _cameraOrder.AddRange(Cameras);
        _cameraOrder.Sort(ByTurn);
        if (_renderer is not null)
            DrawFrame(_renderer);
        else
            _cameraOrder.ForEach(Camera.RaiseDrawn);
    }

    /// <summary>Blends all volumes for a camera at this position.</summary>
    internal PostSettings BlendVolumes(Vector3 position)
    {
        // Sort them each time, because priorities may have changed.
        Volumes.Sort(ByPriority);
        var settings = new PostSettings();
        foreach (PostVolume volume in Volumes)
        {
            if (volume.Profile is { } profile && volume.ShareAt(position) is > 0 and var fraction)
                settings.Add(profile, fraction);
        }

        return settings;
    }

    /// <summary>Draws one camera outside the order of the frame.</summary>
    internal void DrawNow(Camera camera)
    {
        if (_renderer is null)
            return;

        bool wasImmediate = Device.Uploads.IsImmediate;
        Device.Uploads.IsImmediate = true;
        Device.Uploads.Run();
        Prepare(_frameLayers | LayersOf(camera));
        _renderer.Draw(camera);
        Device.Uploads.IsImmediate = wasImmediate;
    }

    internal void FillBlock(ref ViewBlock block, in CameraView view, Camera camera)
    {
        block.Matrix = view.Matrix;
        block.Inverse = view.Inverse;
        block.Position = new Vector4(view.Position, 0);
        block.Forward = new Vector4(view.Forward, view.IsOrthographic ? 1 : 0);
        block.Screen = new Vector4(view.Size.X, view.Size.Y, 1f / view.Size.X, 1f / view.Size.Y);
        block.Clock = new Vector4((float)Host.Now, (float)Host.RealNow, (float)Host.Delta, camera.Near);
        block.Detail.X = view.Magnification * Quality.LodBias;
        _lighting.Fill(ref block, view);
    }

    private static LayerMask LayersOf(Camera camera)
    {
        LayerMask layers = camera.CullingMask;
        foreach (Camera overlay in camera.Overlays)
            layers |= overlay.CullingMask;
        return layers;
    }

    private void DrawFrame(CameraRenderer painter)
    {
        Device.WindowSize = ScreenSize;
        Device.BeginFrame(Host.IsStepped);
        if (_isSceneNew)
            Device.Uploads.Flush();
        Device.Uploads.HasGrown = false;
        try
        {
            foreach (Camera camera in _cameraOrder)
                _frameLayers |= LayersOf(camera);

            World.FrameNumber++;
            Device.SetMipBias(GetMipBias());
            World.Stats = new RenderStats { Cameras = _cameraOrder.Count };
            long start = Stopwatch.GetTimestamp();
            Prepare(_frameLayers);
            DrawCameras(painter);
            _isSceneNew &= _cameraOrder.Count == 0 || Device.Uploads.HasGrown;

            Stats = World.Stats with
            {
                DrawCalls = Device.DrawCalls,
                FrameBytes = Device.FrameBytes,
                UploadsWaiting = Device.Uploads.PendingCount,
                DrawTime = Stopwatch.GetElapsedTime(start).TotalMilliseconds - World.Stats.GatherTime - World.Stats.CullTime
            };
            Capture(withInterface: false);
            if (_ui is not null)
                Device.DrawUi(_ui.FinishPicture());
            Capture(withInterface: true);
            Display.Present();
        }
        finally
        {
            _frameLayers = LayerMask.None;
            Device.EndFrame();
        }
    }

    /// <summary>
    /// Mip bias for a scene of fewer pixels than the screen: without it, the GPU would choose coarser levels than the screen can show.
    /// </summary>
    private float GetMipBias()
    {
        float scale = Quality.RenderScale;
        foreach (Camera camera in _cameraOrder)
            scale = camera.Upscaler?.Scale ?? scale;
        return Math.Clamp(MathF.Log2(scale), MinMipBias, 0);
    }

    private void DrawCameras(CameraRenderer painter)
    {
        // Cameras with a target come first, because the interface may show it.
        int window = _cameraOrder.FindIndex(static camera => camera.Target is null);
        for (int i = 0; i < _cameraOrder.Count; i++)
        {
            if (i == window)
                _ui?.BeginPicture();
            Draw(_cameraOrder[i], painter);
        }

        if (window >= 0)
            return;

        // No camera draws into the window. Clear it, or the interface would lie over old frames.
        _emptyWindow.Clear();
        _emptyWindow.SetTarget(null);
        _emptyWindow.ClearColor(new Vector4(0, 0, 0, 1));
        Device.Execute(_emptyWindow);
    }

    private static void Draw(Camera camera, CameraRenderer painter)
    {
        // A handler of the previous camera's event may have disabled this one.
        if (!camera.IsWorking || camera.Target is { IsGone: true })
            return;

        try
        {
            painter.Draw(camera);
        }
        catch (Exception e)
        {
            EngineLog.Error($"The camera '{camera.Name}' could not draw: {e.Message}", e);
        }

        Camera.RaiseDrawn(camera);
    }

    private void Capture(bool withInterface)
    {
        for (int i = _captures.Count - 1; i >= 0; i--)
        {
            (bool isWithInterface, TaskCompletionSource<PixelBlock?> promise) = _captures[i];
            if (isWithInterface != withInterface)
                continue;

            _captures.RemoveAt(i);
            Device.ReadWindow(promise.SetResult);
        }
    }

    private void Prepare(LayerMask layers)
    {
        foreach (RenderFeature feature in FeatureList)
        {
            if (feature is { Active: true, IsBroken: false })
                layers |= feature.Layers;
        }

        World.Gather(layers, Host.LayerChanges);
        _lighting.Gather();
    }
}
