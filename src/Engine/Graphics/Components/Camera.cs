namespace Vantrel.Engine;

/// <summary>
/// How the target is cleared. The last two are for overlays, which draw over the frame of another camera; for all others they clear to
/// black.
/// </summary>
public enum ClearMode { Sky, Color, Depth, Nothing }

public enum TextureNeed { WhenNeeded, On, Off }

/// <summary>
/// Draws the scene as seen from its object, into the window or into a texture. Its projections work without a graphics device too.
/// </summary>
public sealed class Camera : SceneComponent
{
    private RenderPipeline? _pipeline;

    // The cached view, and the settings that it was computed from.
    private CameraView _view;
    private (int, Int2, float, bool, float, float, float) _lens;

    /// <summary>Raised for each enabled camera after it has drawn a frame. Also raised where nothing is drawn.</summary>
    public static event Action<Camera>? Drawn;

    /// <summary>Vertical field of view, in degrees.</summary>
    [Stored] public float FieldOfView { get; set; } = 60;
    [Stored] public bool Orthographic { get; set; }

    /// <summary>Half the height of an orthographic view, in metres.</summary>
    [Stored] public float OrthoSize { get; set; } = 5;
    [Stored] public float Near { get; set; } = 0.1f;

    /// <summary>Things further away are culled. The sky has no limit.</summary>
    [Stored] public float Far { get; set; } = 5000;

    /// <summary>The part of the target that the camera fills, as fractions.</summary>
    [Stored] public RectF Viewport { get; set; } = RectF.Unit;

    /// <summary>Order among cameras with the same target: the lowest draws first.</summary>
    [Stored] public int Order { get; set; }
    [Stored] public LayerMask CullingMask { get; set; } = LayerMask.All;
    [Stored] public ClearMode Clear { get; set; }

    /// <summary>Background for <see cref="ClearMode.Color"/>. If it is translucent, so are the empty parts of a target texture.</summary>
    [Stored] public Color Background { get; set; } = Color.Black;

    /// <summary>The texture that the camera draws into; null for the window.</summary>
    [Stored] public RenderTexture? Target { get; set; }

    /// <summary>Cameras that draw over the frame of this one, first to last. They need not be enabled.</summary>
    public List<Camera> Overlays { get; } = [];
    [Stored] public bool Shadows { get; set; } = true;

    /// <summary>How the scene is drawn, such as normally or as thermal vision.</summary>
    public RenderProfile Profile { get; set; } = RenderProfile.Forward;

    /// <summary>Whether the camera's picture is post-processed.</summary>
    [Stored] public bool PostProcess { get; set; } = true;

    /// <summary>
    /// Copy of the scene's depth, for shaders to read. It is made as soon as something drawn needs it; with <c>On</c> always, with
    /// <c>Off</c> only for normals and motion vectors.
    /// </summary>
    public TextureNeed SceneDepth { get; set; }

    /// <summary>Size of the camera's image in pixels.</summary>
    public Int2 PixelSize
    {
        get
        {
            Int2 whole = Target?.Size ?? Pipeline.ScreenSize;
            return new Int2(Math.Max(1, (int)(whole.X * Viewport.Width)), Math.Max(1, (int)(whole.Y * Viewport.Height)));
        }
    }

    /// <summary>The view that is kept while <see cref="RenderPipeline.FreezeCulling"/> is on.</summary>
    internal CullQuery? HeldQuery { get; set; }
    internal GradingSettings Grading { get; set; }

    /// <summary>Distance in metres from which each layer's items are culled; 0 for <see cref="Far"/>.</summary>
    internal float[]? LayerFars { get; private set; }
    internal RenderTexture? GradingTable { get; set; }

    /// <summary>The view of the last frame that the camera drew, and the number of that frame.</summary>
    internal (CameraView View, int Frame) Last { get; set; } = (default, int.MinValue);

    /// <summary>The upscaler on the same object, while that is enabled.</summary>
    internal TemporalUpscaler? Upscaler { get; set; }

    /// <summary>The current view. Cached, because dozens of marks on the screen ask for it in every frame.</summary>
    internal ref readonly CameraView View
    {
        get
        {
            var lens = (Transform.Version, PixelSize, FieldOfView, Orthographic, OrthoSize, Near, Far);
            if (lens != _lens)
                (_lens, _view) = (lens, ViewFor(lens.PixelSize));
            return ref _view;
        }
    }

    private RenderPipeline Pipeline => _pipeline ??= Object.Host.Service<RenderPipeline>();

    /// <summary>
    /// Position of a point in the target, in pixels from the lower left corner. Z is its distance in front of the camera, negative
    /// behind it.
    /// </summary>
    public Vector3 WorldToScreen(Vector3 point)
    {
        ref readonly CameraView view = ref View;
        Vector3 position = view.Project(point);
        Vector2 corner = Corner;
        Int2 size = view.Size;
        return new Vector3(corner.X + position.X * size.X, corner.Y + position.Y * size.Y, position.Z);
    }

    /// <summary>The ray through a pixel, counted from the lower left corner.</summary>
    public Ray ScreenRay(Vector2 pixel) => View.RayThrough((pixel - Corner) / PixelSize);

    /// <summary>Culls render items on a layer that are further from the camera than this, in metres. 0 removes the limit.</summary>
    public void SetLayerFar(int layer, float distance) => (LayerFars ??= new float[32])[layer] = distance;

    /// <summary>
    /// Draws into <see cref="Target"/> now, whether the camera is enabled or not: thumbnails, minimaps. Everything in view is uploaded to
    /// the GPU first.
    /// </summary>
    public void Render()
    {
        if (Target is null)
            throw new InvalidOperationException($"The camera '{Name}' has no target. Only the frame itself draws into the window.");
        Pipeline.DrawNow(this);
    }

    /// <summary>View-projection matrix: from the world to the image, whose sides are at -1 and 1.</summary>
    public Matrix4x4 WorldToPicture =>
        Matrix4x4.CreateTranslation(-Transform.Position) * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(Transform.Rotation)) * ProjectionFor(PixelSize);

    /// <summary>Whether the target stays translucent where nothing is drawn.</summary>
    internal bool IsTranslucent => Target is not null && Clear == ClearMode.Color && Background.A < 1;

    internal CameraView ViewFor(Int2 size) => new(Transform.Position, Transform.Rotation, ProjectionFor(size), size);

    private Matrix4x4 ProjectionFor(Int2 size)
    {
        float aspect = (float)size.X / size.Y;
        return Orthographic ? Projection.Ortho(OrthoSize, aspect, Near, Far) : Projection.Perspective(FieldOfView, aspect, Near);
    }

    internal static void RaiseDrawn(Camera camera)
    {
        foreach (Action<Camera> listener in Delegate.EnumerateInvocationList(Drawn))
        {
            try
            {
                listener(camera);
            }
            catch (Exception e)
            {
                EngineLog.Error($"A listener to the camera '{camera.Name}' failed: {e.Message}", e);
            }
        }
    }

    protected override void OnEnabled() => Pipeline.Cameras.Add(this);
    protected override void OnDisabled() => Pipeline.Cameras.Remove(this);

    protected override void OnRemoved() => GradingTable?.Dispose();

    private Vector2 Corner
    {
        get
        {
            Int2 whole = Target?.Size ?? Pipeline.ScreenSize;
            return new Vector2(whole.X * Viewport.X, whole.Y * Viewport.Y);
        }
    }
}
