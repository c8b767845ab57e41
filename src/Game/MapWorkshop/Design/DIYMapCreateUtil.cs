using System.Diagnostics;
using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Makes the objects of a map from its design, and works out where bots can drive.</summary>
[LuaApi]
public static class DIYMapCreateUtil
{
    /// <summary>In metres: the range for placing items, and the distance of a new item if the camera looks at the sky.</summary>
    private const float PlacementRange = 5000, BeforeTheEye = 15;

    /// <summary>In metres: lifts the displayed navmesh, which lies up to half a metre below the ground and would be hidden.</summary>
    private const float AboveGround = 0.75f;

    private const float LongBuild = 10;

    private static readonly ShaderProperty BaseColor = ShaderProperty.Id("_BaseColor");

    /// <summary>Number of items requested so far, and its value when the map was last cleared.</summary>
    private static int _requestCount, _cancelledUpTo;

    /// <summary>
    /// The place for a new object: what the camera looks at, or else a point at height 0. If the camera looks at the sky, the place is 15
    /// metres ahead.
    /// </summary>
    public static Vector3 CalcPlacePosition(Vector3 cameraPosition, Vector3 cameraDirection)
    {
        if (cameraDirection.Length() < 1e-5f)
            return cameraPosition;

        // Ignore smoke, bushes and invisible walls.
        const int seen = ~(1 << SceneLayers.SmokeLayer | 1 << SceneLayers.AirWallLayer | 1 << SceneLayers.ViewObstacleLayer | 1 << SceneLayers.GizmoLayer);
        Vector3 direction = Vector3.Normalize(cameraDirection);
        if (Physics.Raycast(cameraPosition, direction, out RayHit hit, PlacementRange, seen))
            return hit.Point;
        return cameraPosition + direction * (direction.Y < 0 ? cameraPosition.Y / -direction.Y : BeforeTheEye);
    }

    /// <summary>Makes the object that a rule describes. The callback gets the complete object, or null if there is none.</summary>
    public static void AsyncCreateData(DIYMapUserDefined.Rule rule, bool isRuntimeMode, Action<SceneObject?>? onLoaded) =>
        CreateWithCallback(rule, isRuntimeMode, onLoaded).Forget($"Making the map item {rule.itemGuid}");

    /// <inheritdoc cref="AsyncCreateData"/>
    [NotForLua]
    public static async Task<SceneObject?> CreateAsync(DIYMapUserDefined.Rule rule, bool isRuntimeMode)
    {
        if (DIYMapDataManager.Instance.GetData(rule.itemGuid) is not { } definition)
            return null;

        DIYMapItemComponentJson record = definition.CreateJson();
        record.Fill(rule.itemJson);
        if (MapDesignValidator.FindFault(record) is { } fault)
            throw new BadDataException(fault);

        BaseGameMode? mode = GameModeManager.Instance.GetGameMode();
        int order = ++_requestCount;
        LuaOwner? owner = LuaOwner.Current;
        if (await SimpleResourceManager.Instance.InstantiateSceneScopedAsync(definition.ABLoadUri) is not { } item)
            return null;

        ScriptObjectQuota.Add(item, owner);
        // Remove the item if the player has meanwhile left the workshop or opened another map.
        if (!isRuntimeMode && (GameModeManager.Instance.GetGameMode() != mode || order <= _cancelledUpTo))
        {
            item.Destroy();
            return null;
        }

        DIYMapItemComponent component = record.AddTo(item, made => (made.ruleGuid, made.Order) = (rule.ruleGuid, order));
        component.OnCreated(record, definition, isRuntimeMode);
        if (!isRuntimeMode)
            AddPickBoxes(component);
        if (component.IsLoadAsync())
            await component.AsyncLoadAsync();
        return item;
    }

    /// <summary>Cancels the workshop's items that are still being created. Called when the map is cleared.</summary>
    internal static void CancelPending() => _cancelledUpTo = _requestCount;

    /// <summary>Makes the rule for a new copy of an item.</summary>
    public static DIYMapUserDefined.Rule CreateRule(string itemGuid, Vector3 position, Vector3 eulerAngles, Vector3 localScale)
    {
        DIYMapItemComponentJson record = DIYMapDataManager.Instance.GetData(itemGuid)!.CreateJson();
        (record.position, record.eulerAngles, record.localScale) = (new SerializeVector3(position), new SerializeVector3(eulerAngles), new SerializeVector3(localScale));
        return new DIYMapUserDefined.Rule { ruleGuid = Guid.NewGuid().ToString("n"), itemGuid = itemGuid, itemJson = RecordJson.Write(record) };
    }

    /// <summary>Places an item where a camera looks.</summary>
    public static void AutoPlaceItem(string itemGuid, Vector3 cameraPosition, Vector3 cameraDirection) =>
        AsyncCreateData(CreateRule(itemGuid, CalcPlacePosition(cameraPosition, cameraDirection), Vector3.Zero, Vector3.One), isRuntimeMode: false, onLoaded: null);

    /// <summary>Works out where bots can drive, on all ground of the map. The game stands still meanwhile.</summary>
    public static void BuildNavigation()
    {
        long start = Stopwatch.GetTimestamp();
        List<DIYMapNavConfigItemComponent> items = Scene.Collect<DIYMapNavConfigItemComponent>();
        NavSettings settings = NavMeshSettingsUtil.ForBots(SeaLevel());
        settings.Layers |= 1 << SceneLayers.AirWallLayer;
        if (items is [{ } item, ..])
        {
            DIYMapNavConfigItemComponentJson config = item.GetConfig();
            settings.TileSize = Math.Clamp(config.tileSize, DIYMapNavConfigItemComponentJson.MinTileSize, DIYMapNavConfigItemComponentJson.MaxTileSize);
            settings.VoxelSize = Math.Clamp(config.voxelSize, DIYMapNavConfigItemComponentJson.MinVoxelSize, DIYMapNavConfigItemComponentJson.MaxVoxelSize);
        }

        Bounds ground = GroundBounds();
        NavMesh.Install(ground.IsEmpty ? null : NavMesh.Build(ground, settings));
        double seconds = Stopwatch.GetElapsedTime(start).TotalSeconds;
        if (seconds > LongBuild)
            GameDialog.ShowToast(LocalizationManager.Get("DIY_NavBuildTooLong"));
        GameLog.Info(LogModule.DIY, $"Build Navigation cost: {seconds}s");
    }

    /// <summary>
    /// Does the same as <see cref="BuildNavigation"/>, and makes an object that shows where bots can drive. The caller must destroy the
    /// object.
    /// </summary>
    public static SceneObject BuildVisualizeMesh()
    {
        BuildNavigation();
        NavMeshData data = NavMesh.Triangulation;
        var material = new Material(Shaders.Get("transparent"));
        material.Set(BaseColor, new Color(0, 0, 1, 0.75f));
        SceneObject preview = Scene.Create("MeshGo");
        preview.Transform.Position = Vector3.UnitY * AboveGround;
        preview.Add<MeshRenderer>(renderer => (renderer.Mesh, renderer.Materials) = (new Mesh(data.Vertices, data.Indices), [material]));
        return preview;
    }

    /// <summary>Works out how deep the sea is everywhere on the map, unless one of the map's landscapes already provides this.</summary>
    public static void BuildSeaFloor()
    {
        const int samples = 256;
        const float highest = 1000;
        List<SeaFloor> known = Scene.Collect<SeaFloor>();
        Bounds ground = GroundBounds();
        float level = SeaLevel(), side = MathF.Max(ground.Size.X, ground.Size.Z);
        if (known.Count > 0 || ground.IsEmpty || !float.IsFinite(level))
            return;

        byte[] pixels = new byte[samples * samples * 2];
        for (int i = 0; i < samples * samples; i++)
        {
            var off = new Vector3((i % samples + 0.5f) / samples - 0.5f, 0, (i / samples + 0.5f) / samples - 0.5f);
            bool isFound = Physics.Raycast((ground.Center + off * side) with { Y = level + highest }, -Vector3.UnitY, out RayHit bed, highest + SeaFloor.MaxDepth, 1 << SceneLayers.TerrainLayer);
            float depth = isFound ? MathF.Max(bed.Distance - highest, 0) : SeaFloor.MaxDepth;
            pixels[2 * i] = (byte)(255 * MathF.Min(depth / SeaFloor.Shallow, 1));
            pixels[2 * i + 1] = (byte)(255 * MathF.Min(depth / SeaFloor.MaxDepth, 1));
        }

        SceneObject floor = Scene.Create("SeaFloor");
        floor.Transform.Position = ground.Center;
        floor.Add<SeaFloor>(made => (made.size, made.depths) =
            (side, new Texture(new TextureInfo(samples, samples, PixelFormat.Rg8) { Wrap = TextureWrap.Clamp }, [pixels]) { Name = "sea floor", KeepsPixels = true }));
    }

    private static float SeaLevel() => OceanManager.IsValid && OceanManager.Instance.IsOceanEnabled ? OceanManager.Instance.GetSeaLevel() : float.NegativeInfinity;

    /// <summary>
    /// Bounds of all solid ground. In a landscape without terrain, which consists of blocks only, every solid object counts as ground.
    /// </summary>
    private static Bounds GroundBounds()
    {
        return Scene.Collect<Collider>().Where(IsGround)
            .Concat(Scene.Collect<DIYMapSubSceneComponent>().SelectMany(static landscape => landscape.Solids.Any(IsGround) ? [] : landscape.Solids))
            .Aggregate(Bounds.Empty, static (all, solid) => all.Union(solid.Bounds));

        static bool IsGround(Collider solid) => solid.Object.Layer == SceneLayers.TerrainLayer && !TerrainManager.IsBackdrop(solid);
    }

    private static async Task CreateWithCallback(DIYMapUserDefined.Rule rule, bool isRuntimeMode, Action<SceneObject?>? onLoaded)
    {
        SceneObject? item = null;
        try
        {
            item = await CreateAsync(rule, isRuntimeMode);
        }
        catch (BudgetExceededException)
        {
            // Do not report the exceeded budget for each item: the code that loads the map reports it once, at the end.
        }
        catch (BadDataException e)
        {
            GameLog.Error(LogModule.DIY, $"The map item {rule.ruleGuid} cannot be read: {e.Message}");
        }
        finally
        {
            onLoaded?.Invoke(item);
        }
    }

    /// <summary>Gives each mesh a box by which a click in the workshop finds the item.</summary>
    private static void AddPickBoxes(DIYMapItemComponent item)
    {
        foreach (MeshRenderer renderer in item.Object.Get<DIYMapBaseReference>()?.renderers ?? [])
        {
            if (!renderer.Exists() || renderer.Mesh is not { } mesh)
            {
                GameLog.Info(LogModule.DIY, $"{renderer} failed to create view data.");
                continue;
            }

            SceneObject box = Scene.Create("Box-Go", renderer.Transform);
            box.Layer = SceneLayers.GizmoLayer;
            box.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
            box.Add<DIYMapComponentViewData>(view => view.itemComponent = item);
            box.Add<BoxCollider>(collider => (collider.Center, collider.Size, collider.IsTrigger) = (mesh.Bounds.Center, mesh.Bounds.Size, true));
        }
    }
}
