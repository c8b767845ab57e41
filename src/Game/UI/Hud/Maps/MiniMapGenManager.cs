namespace Vantrel.Core;

/// <summary>Renders a top-down map image for maps that come without one.</summary>
public sealed class MiniMapGenManager : IManager<MiniMapGenManager>
{
    private const int Resolution = 512;
    private const float CameraHeight = 500;

    /// <summary>
    /// Minimum height of the camera above the scene's highest point, in metres: enough for trees and houses on a hill. Players may build maps
    /// at any height.
    /// </summary>
    private const float AboveLand = 100;

    private MiniMapData? _rendered;

    /// <summary>Renders an image for the loaded map if it has none. Tries once for each load, even where nothing can be drawn.</summary>
    public void EnsureMiniMapData()
    {
        if (MapDataManager.Instance.currentMap is not { } map || map.miniMapData is { } known && (known == _rendered || known.GetTexture(0) is not null))
            return;

        MapDataManager.Instance.AttachMiniMap(map, _rendered = RenderMap());
    }

    /// <summary>Renders a square around the scene, north up. The texture follows some frames later, but only with a graphics card.</summary>
    public static MiniMapData RenderMap()
    {
        Bounds scene = CalculateSceneBounds();
        float half = MathF.Round(MathF.Max(scene.Extents.X, scene.Extents.Z));
        var map = new MiniMapData
        {
            resolution = Resolution,
            batchSize = 2 * half,
            batchs = [new MiniMapBatch { startPoint = scene.Center - new Vector3(half, 0, half) }],
            miniMapTextures = [null]
        };
        if (half > 0)
            RenderTopDown(scene.Center with { Y = MathF.Max(CameraHeight, scene.Max.Y + AboveLand) }, half, picture => map.miniMapTextures[0] = picture);
        return map;
    }

    /// <summary>
    /// Bounds of the terrain and of the objects that players have placed. Other scenery reaches to the horizon, and counts only if there is
    /// nothing else.
    /// </summary>
    private static Bounds CalculateSceneBounds()
    {
        List<TerrainCollider> grounds = Scene.Collect<TerrainCollider>();
        grounds.RemoveAll(TerrainManager.IsBackdrop);
        List<DIYMapBaseReference> items = Scene.Collect<DIYMapBaseReference>();
        List<MeshRenderer> meshes = grounds.Count == 0 && items.Count == 0 ? Scene.Collect<MeshRenderer>() : [];
        foreach (DIYMapBaseReference item in items)
        {
            if (item is not (DIYMapSkyBoxReference or DIYMapTerrainReference))
                meshes.AddRange(item.renderers.Where(static part => part.Exists()));
        }

        Bounds[] parts = [.. grounds.Select(static ground => ground.Bounds), .. meshes.Where(static mesh => mesh.Mesh is not null).Select(static mesh => mesh.Bounds)];
        return parts.Length == 0 ? default : parts.Aggregate(static (all, part) => all.Union(part));
    }

    private static void RenderTopDown(Vector3 from, float half, Action<Texture> done)
    {
        var target = new RenderTexture(Resolution, Resolution, PixelFormat.Rgba8Srgb) { Name = "map from above" };
        SceneObject cameraObject = Scene.Create("MiniMapCam"), light = ThumbnailLight.Create();
        cameraObject.Transform.SetPose(from, Turn.Euler(90, 0, 0));
        cameraObject.Add<Camera>(camera =>
        {
            camera.Enabled = false;
            camera.Orthographic = true;
            camera.OrthoSize = half;
            camera.CullingMask = GameCameraFactory.BattleCullingMask;
            camera.PostProcess = false;
            camera.Target = target;
        }).Render();
        cameraObject.DestroyNow();
        light.DestroyNow();

        SceneHost.Current.Service<RenderPipeline>().Device.Read(target, new RectInt(0, 0, Resolution, Resolution), pixels =>
        {
            target.Dispose();
            if (pixels is not null)
                done(new Texture(new TextureInfo(Resolution, Resolution, pixels.Format), [pixels.Pixels]) { KeepsPixels = true });
        });
    }
}
