namespace Vantrel.Engine;

/// <summary>
/// Draws the shadow map of <see cref="FarShadows"/>: static casters into a cached map, and moving ones every few frames over a copy of it.
/// </summary>
internal sealed class FarShadowPass(SceneLighting lighting) : RenderPass, IDisposable
{
    private static readonly ShaderProperty FarShadowMap = ShaderProperty.Id("_FarShadowMap");

    /// <summary>The map covers a whole landscape, so it is larger than the cascades, up to a limit.</summary>
    private const int Enlargement = 4, MaxMapSize = 2048;

    /// <summary>Frames between updates of moving casters. In the distance nobody sees their shadows lag.</summary>
    private const int FramesBetween = 3;

    /// <summary>
    /// Frames between updates after a static caster has changed: its shadow may vanish that late. In a battle, casters appear or
    /// fall all the time.
    /// </summary>
    private const int FramesBetweenChanges = 20;

    /// <summary>Frames between redraws while meshes are still being uploaded, because these are missing in the map.</summary>
    private const int FramesBetweenTries = 60;

    /// <summary>The map follows the sun in steps of this many degrees, because each step redraws everything.</summary>
    private const float SunStep = 0.5f;

    // Factors on an item's size in the map when its LOD is chosen.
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

    /// <summary>Tells the camera's shaders where the map lies, and decides what has to be redrawn.</summary>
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

            // Meshes that are still being uploaded are missing in the map.
            _isComplete = camera.Pipeline.Device.Uploads.PendingCount == 0;
        }

        if (_drawsMoving)
        {
            commands.Copy(_standing!, _whole!);
            Draw(commands, camera, _whole!, _shadows!.Moving, moves: null, _movingList);

            // Draw also what moves on the static layers, such as soldiers.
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

        // Fits the map to the area's bounds in light space: with a low sun that is a flat strip.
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
            // Leave out casters smaller than a pixel of the map.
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
