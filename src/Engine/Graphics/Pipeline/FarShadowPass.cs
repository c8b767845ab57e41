namespace Vantrel.Engine;

/// <summary>Draws the map of <see cref="FarShadows"/>: what stands still once, and over a copy of that, every few frames, what moves.</summary>
internal sealed class FarShadowPass(SceneLighting lighting) : RenderPass, IDisposable
{
    private static readonly ShaderProperty FarShadowMap = ShaderProperty.Id("_FarShadowMap");

    /// <summary>It has to cover a whole map, so it is larger than the sharp ones, up to a limit.</summary>
    private const int Enlargement = 4, MaxMapSize = 2048;

    /// <summary>Nobody sees in the distance that a shadow lags behind by so many frames.</summary>
    private const int FramesBetween = 3;

    /// <summary>Nor that the shadow of a house goes half a second after the house. In a battle something comes or falls all the time.</summary>
    private const int FramesBetweenChanges = 20;

    /// <summary>Models that are still on their way to the graphics card are missing in the map. It is drawn again after so many frames.</summary>
    private const int FramesBetweenTries = 60;

    /// <summary>Everything is drawn anew when the sun moves on, so the map follows it in steps of so many degrees.</summary>
    private const float SunStep = 0.5f;

    // How large things count, as shares of the map, when it comes to the form they are drawn in.
    private const float StandingSize = 4, MovingSize = 25;

    private readonly DrawList _standingList = new(), _movingList = new(), _strayList = new();
    private Texture? _standing, _whole;
    private FarShadows? _shadows;
    private Quaternion _sun;
    private Matrix4x4 _matrix;
    private float _radius;
    private int _changes, _drawnAt;
    private bool _isComplete;
    private bool _drawsStanding, _drawsMoving;
    private BufferRange _view;

    public override int Order => PassOrder.Shadows;
    public override string Name => "far shadows";

    /// <summary>Tells the camera's shaders where the map lies, and finds out what has to be drawn anew.</summary>
    public void Prepare(CameraContext camera, RenderQuality quality)
    {
        _drawsStanding = _drawsMoving = false;
        camera.Block.FarShadowPixel = Vector4.Zero;
        if (lighting.Sun is not { Shadows: true, FarShadows: { } shadows } sun || !camera.Camera.Shadows || !quality.HasShadows || quality.ShadowCascades == 0)
            return;

        RenderWorld world = camera.Pipeline.World;
        int size = Math.Min(quality.ShadowMapSize * Enlargement, MaxMapSize);
        if (_shadows != shadows || HasTurned(sun.Transform.Forward) || _standing?.Width != size)
            Place(shadows, sun.Transform.Rotation, size);

        int changes = world.ChangesIn(shadows.StaticLayers), age = world.FrameNumber - _drawnAt;
        _drawsStanding = _changes < 0 || _changes != changes && age >= FramesBetweenChanges || !_isComplete && age >= FramesBetweenTries;
        _drawsMoving = _drawsStanding || age >= FramesBetween && world.FrameNumber % FramesBetween == 0;
        if (_drawsStanding)
        {
            _changes = changes;
            _drawnAt = world.FrameNumber;
        }

        Vector3 center = shadows.Area.Center;
        camera.Block.FarShadowMatrix = Matrix4x4.CreateTranslation(camera.View.Position - center) * _matrix;
        camera.Block.FarShadowPixel = new Vector4(2 * _radius / size, 0, 0, 0);
        if (!_drawsMoving)
            return;

        ViewBlock block = camera.Block;
        block.Matrix = _matrix;
        block.Position = new Vector4(center, 0);
        camera.Pipeline.Device.Allocate<ViewBlock>(1, out _view)[0] = block;
    }

    public override void Record(CommandList commands, CameraContext camera)
    {
        if (_drawsStanding)
        {
            Draw(commands, camera, _standing!, _shadows!.StaticLayers, moves: false, _standingList);

            // What has never been drawn before is fetched only now, and is missing until it is there.
            _isComplete = camera.Pipeline.Device.Uploads.PendingCount == 0;
        }

        if (_drawsMoving)
        {
            commands.Copy(_standing!, _whole!);
            Draw(commands, camera, _whole!, _shadows!.Moving, moves: null, _movingList);

            // Soldiers and boats, among others, are on the layers of what stands still.
            Draw(commands, camera, _whole!, _shadows.StaticLayers, moves: true, _strayList);
        }

        commands.SetTexture(FarShadowMap, _whole);
    }

    public void Dispose()
    {
        _standing?.Dispose();
        _whole?.Dispose();
    }

    private bool HasTurned(Vector3 light) => Vector3.Distance(light, Vector3.Transform(Vector3.UnitZ, _sun)) > SunStep * Turn.ToRadians;

    private void Place(FarShadows shadows, Quaternion sun, int size)
    {
        (_shadows, _sun, _changes) = (shadows, sun, -1);

        // As tight round the land as the sun sees it: from a low one that is a flat strip.
        float Reach(Vector3 axis) => Vector3.Dot(Vector3.Abs(Vector3.Transform(axis, sun)), shadows.Area.Extents);
        float height = Reach(Vector3.UnitY), depth = Reach(Vector3.UnitZ);
        _radius = Reach(Vector3.UnitX);
        Vector3 eye = Vector3.Transform(Vector3.UnitZ, sun) * -depth;
        _matrix = Matrix4x4.CreateTranslation(-eye) * Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(sun)) * Projection.Ortho(height, _radius / height, 0, 2 * depth);
        if (_standing?.Width == size)
            return;

        Dispose();
        (_standing, _whole) = (MakeMap(size), MakeMap(size));
    }

    private static Texture MakeMap(int size) =>
        new(new TextureInfo(size, size, PixelFormat.Depth32F) { Wrap = TextureWrap.Clamp, IsShadowMap = true }) { Name = "far shadows" };

    private void Draw(CommandList commands, CameraContext camera, Texture map, LayerMask layers, bool? moves, DrawList list)
    {
        Vector3 center = _shadows!.Area.Center;
        float magnification = (map == _standing ? StandingSize : MovingSize) / (2 * _radius);
        camera.Pipeline.World.Cull(new CullQuery
        {
            Matrix = _matrix,
            Position = center,
            Eye = center,
            Layers = layers,
            Tag = PassTag.Depth,
            Magnification = magnification,
            IsOrthographic = true,
            // Half a pixel.
            MinScreenHeight = 2 * magnification * _radius / map.Width,
            Far = float.MaxValue,
            ForShadows = true,
            IsDynamic = moves
        }, list);
        commands.SetTarget(map, layer: 0);
        if (map == _standing)
            commands.ClearDepth();
        commands.SetView(_view);
        commands.Draw(list);
    }
}
