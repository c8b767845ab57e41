namespace Vantrel.Engine;

/// <summary>
/// What a camera begins with. The last two are for overlays, which draw over the picture of another camera; one that stands
/// for itself begins with black.
/// </summary>
public enum ClearMode { Sky, Color, Depth, Nothing }

public enum TextureNeed { WhenNeeded, On, Off }

/// <summary>
/// Shows the scene from where its object stands, into the window or into a texture. Its arithmetic works without a picture too:
/// game rules aim with it.
/// </summary>
public sealed class Camera : SceneComponent
{
    private RenderPipeline? _pipeline;

    // How it last looked at the scene, and with what lens.
    private CameraView _view;
    private (int, Int2, float, bool, float, float, float) _lens;

    /// <summary>Raised when a camera's picture of this frame has been ordered, and headless once a frame.</summary>
    public static event Action<Camera>? Drawn;

    /// <summary>From the lower to the upper edge, in degrees.</summary>
    [Stored] public float FieldOfView { get; set; } = 60;
    [Stored] public bool Orthographic { get; set; }

    /// <summary>Half the height of what is seen without perspective, in metres.</summary>
    [Stored] public float OrthoSize { get; set; } = 5;
    [Stored] public float Near { get; set; } = 0.1f;

    /// <summary>Things further away are left out. The sky has no end.</summary>
    [Stored] public float Far { get; set; } = 5000;

    /// <summary>The part of the target that it fills, in shares.</summary>
    [Stored] public RectF Viewport { get; set; } = RectF.Unit;

    /// <summary>Of cameras with the same target, the lowest draws first.</summary>
    [Stored] public int Order { get; set; }
    [Stored] public LayerMask CullingMask { get; set; } = LayerMask.All;
    [Stored] public ClearMode Clear { get; set; }

    /// <summary>Where nothing is, for <see cref="ClearMode.Color"/>. If it is translucent, so is the picture in the target there.</summary>
    [Stored] public Color Background { get; set; } = Color.Black;

    /// <summary>Null for the window.</summary>
    [Stored] public RenderTexture? Target { get; set; }

    /// <summary>Cameras that draw over the picture of this one, first to last. They need not be enabled.</summary>
    public List<Camera> Overlays { get; } = [];
    [Stored] public bool Shadows { get; set; } = true;

    /// <summary>What kind of picture it takes.</summary>
    public RenderProfile Profile { get; set; } = RenderProfile.Forward;

    /// <summary>Takes part in the look that volumes give to the picture.</summary>
    [Stored] public bool PostProcess { get; set; } = true;

    /// <summary>A copy of the depth so far, for shaders to look at. It is made as soon as something drawn needs it; On makes it always.</summary>
    public TextureNeed SceneDepth { get; set; }

    /// <summary>Size of its picture in pixels.</summary>
    public Int2 PixelSize
    {
        get
        {
            Int2 whole = Target?.Size ?? Pipeline.ScreenSize;
            return new Int2(Math.Max(1, (int)(whole.X * Viewport.Width)), Math.Max(1, (int)(whole.Y * Viewport.Height)));
        }
    }

    /// <summary>What it looked for when <see cref="RenderPipeline.FreezeCulling"/> was switched on.</summary>
    internal CullQuery? HeldQuery { get; set; }
    internal GradingSettings Grading { get; set; }

    /// <summary>For layers with a limit of their own; 0 where <see cref="Far"/> holds.</summary>
    internal float[]? LayerFars { get; private set; }
    internal RenderTexture? GradingTable { get; set; }

    /// <summary>How it saw the scene in its last picture, and in which frame that was.</summary>
    internal (CameraView View, int Frame) Last { get; set; } = (default, int.MinValue);

    /// <summary>The one on its object, while that is enabled.</summary>
    internal TemporalUpscaler? Upscaler { get; set; }

    /// <summary>As it looks now. Dozens of marks on the screen ask for it in every frame.</summary>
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

    /// <summary>Pixels from the lower left corner; Z is how far the point lies in front of the camera, negative behind it.</summary>
    public Vector3 WorldToScreen(Vector3 point)
    {
        ref readonly CameraView view = ref View;
        Vector3 position = view.Project(point);
        Vector2 corner = Corner;
        Int2 size = view.Size;
        return new Vector3(corner.X + position.X * size.X, corner.Y + position.Y * size.Y, position.Z);
    }

    /// <summary>The line of sight through a pixel, counted from the lower left corner.</summary>
    public Ray ScreenRay(Vector2 pixel) => View.RayThrough((pixel - Corner) / PixelSize);

    /// <summary>Leaves out what is on this layer and further away than this. 0 takes the limit back.</summary>
    public void SetLayerFar(int layer, float distance) => (LayerFars ??= new float[32])[layer] = distance;

    /// <summary>
    /// Draws into <see cref="Target"/> now, whether the camera is enabled or not: thumbnails, map tiles. Everything it
    /// shows is brought to the graphics card first.
    /// </summary>
    public void Render()
    {
        if (Target is null)
            throw new InvalidOperationException($"The camera '{Name}' has no target. Only the frame itself draws into the window.");
        Pipeline.DrawNow(this);
    }

    /// <summary>From the world into the picture, whose sides lie at -1 and 1.</summary>
    public Matrix4x4 WorldToPicture =>
        Matrix4x4.CreateTranslation(-Transform.Position) * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(Transform.Rotation)) * ProjectionFor(PixelSize);

    /// <summary>True if whoever uses the target looks through where nothing was drawn.</summary>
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
