namespace Vantrel.Engine;

/// <summary>
/// Cascaded shadow maps of the sun: one behind the other in front of the camera, each covering more ground than the one before.
/// </summary>
internal sealed class ShadowPass(SceneLighting lighting) : RenderPass, IDisposable
{
    private static readonly ShaderProperty ShadowMap = ShaderProperty.Id("_ShadowMap");

    // Distance in metres towards the sun within which casters still throw their shadow into the view.
    private const float CasterReach = 200;

    // Factor on detail: shadows can do with coarser LODs than the things themselves.
    internal const float DetailShare = 0.6f;
    private const float MinScreenHeight = 0.004f;

    private readonly DrawList[] _lists = [new(), new(), new(), new()];
    private readonly BufferRange[] _views = new BufferRange[ViewBlock.MaxCascades];
    private Texture? _maps;
    private int _count;

    public override int Order => PassOrder.Shadows;
    public override string Name => "shadows";

    /// <summary>Fits the cascades to this camera and finds their casters.</summary>
    public void Prepare(CameraContext camera, RenderQuality quality)
    {
        ref ViewBlock block = ref camera.Block;
        block.ShadowEnds = Vector4.Zero;
        _count = 0;
        if (lighting.Sun is not { Shadows: true } sun || !camera.Camera.Shadows || !quality.HasShadows || quality.ShadowCascades == 0)
            return;

        _count = Math.Clamp(quality.ShadowCascades, 1, ViewBlock.MaxCascades);
        MakeMaps(quality.ShadowMapSize);
        float start = camera.Camera.Near;
        for (int i = 0; i < _count; i++)
        {
            float end = EndOf(i, _count, quality.ShadowDistance);
            PlaceMap(i, ref block, camera.View, sun.Transform.Rotation, start, end, quality.ShadowMapSize);
            start = end;
        }

        for (int i = _count; i < ViewBlock.MaxCascades; i++)
            block.ShadowEnds[i] = start;
        block.Detail.Y = 1f / quality.ShadowMapSize;

        for (int i = 0; i < _count; i++)
            FindCasters(i, camera);
    }

    public override void Record(CommandList commands, CameraContext camera)
    {
        for (int i = 0; i < _count; i++)
        {
            commands.SetTarget(_maps!, layer: i);
            commands.ClearDepth();
            commands.SetView(_views[i]);
            commands.Draw(_lists[i]);
        }

        commands.SetTexture(ShadowMap, _maps);
    }

    public void Dispose() => _maps?.Dispose();

    /// <summary>
    /// Far end of a cascade, by the practical split scheme (PSSM, λ = 0.75): near maps cover little ground, so that shadows close by are
    /// sharp.
    /// </summary>
    private static float EndOf(int map, int count, float distance)
    {
        const float First = 6;
        float fraction = (map + 1f) / count;
        float steady = First + (distance - First) * fraction;
        float growing = First * MathF.Pow(distance / First, fraction);
        return steady * 0.25f + growing * 0.75f;
    }

    /// <summary>
    /// Stable cascade: the bounding sphere of this part of the view keeps its size however the camera turns, and the map moves by whole
    /// texels. Otherwise the edges of shadows would crawl.
    /// </summary>
    private static void PlaceMap(int map, ref ViewBlock block, in CameraView view, Quaternion sun, float start, float end, int mapSize)
    {
        float halfWidth = 1 / view.Projection.M11;
        float halfHeight = 1 / view.Projection.M22;
        float width = view.IsOrthographic ? halfWidth : halfWidth * end;
        float height = view.IsOrthographic ? halfHeight : halfHeight * end;
        float radius = MathF.Ceiling(new Vector3(width, height, (end - start) / 2).Length());
        float pixel = 2 * radius / mapSize;

        Quaternion toSun = Quaternion.Conjugate(sun);
        Vector3 center = view.Forward * ((start + end) / 2);
        Vector3 position = Vector3.Transform(view.Position + center, toSun);
        var snapped = new Vector3(MathF.Floor(position.X / pixel) * pixel, MathF.Floor(position.Y / pixel) * pixel, position.Z);
        center += Vector3.Transform(snapped - position, sun);

        Vector3 eye = center - Vector3.Transform(Vector3.UnitZ, sun) * (radius + CasterReach);
        block.ShadowMatrices[map] = Matrix4x4.CreateTranslation(-eye) * Matrix4x4.CreateFromQuaternion(toSun)
            * Projection.Ortho(radius, 1, 0, 2 * radius + CasterReach);
        block.ShadowEnds[map] = end;
        block.ShadowPixels[map] = pixel;
    }

    private void FindCasters(int map, CameraContext camera)
    {
        ViewBlock block = camera.Block;
        block.Matrix = block.ShadowMatrices[map];
        camera.Pipeline.Device.Allocate<ViewBlock>(1, out _views[map])[0] = block;

        CullQuery query = CameraContext.QueryFor(camera.View, camera.Camera, camera.Camera.CullingMask, PassTag.Depth, camera.Pipeline.Quality) with
        {
            Matrix = block.Matrix,
            Magnification = camera.View.Magnification * camera.Pipeline.Quality.LodBias * DetailShare,
            MinScreenHeight = MinScreenHeight,
            ForShadows = true
        };
        camera.Pipeline.World.Cull(query, _lists[map]);
    }

    private void MakeMaps(int size)
    {
        if (_maps is not null && _maps.Width == size && _maps.Info.Layers == _count)
            return;

        _maps?.Dispose();
        _maps = new Texture(new TextureInfo(size, size, PixelFormat.Depth32F)
        {
            Shape = TextureShape.Array,
            Layers = _count,
            Wrap = TextureWrap.Clamp,
            IsShadowMap = true
        })
        { Name = "shadow maps" };
    }
}
