namespace Vantrel.Engine;

/// <summary>
/// Draws the ground of a map: its shape, its surface, and grass nearby. The first height sample is at the object's position; rotation is
/// ignored.
/// </summary>
public sealed class TerrainRenderer : SceneComponent
{
    private static readonly ShaderProperty Heights = ShaderProperty.Id("_Heights");
    private static readonly ShaderProperty Normals = ShaderProperty.Id("_Normals");
    private static readonly ShaderProperty GroundState = ShaderProperty.Id("_State");
    private static readonly ShaderProperty Colors = ShaderProperty.Id("_Colors");
    private static readonly ShaderProperty Cover = ShaderProperty.Id("_Cover");
    private static readonly ShaderProperty Details = ShaderProperty.Id("_Details");
    private static readonly ShaderProperty DetailNormals = ShaderProperty.Id("_DetailNormals");
    private static readonly ShaderProperty Mottling = ShaderProperty.Id("_Mottling");
    private static readonly ShaderProperty Size = ShaderProperty.Id("_Size");
    private static readonly ShaderProperty TileSizes = ShaderProperty.Id("_TileSizes");
    private static readonly ShaderProperty Roughness = ShaderProperty.Id("_Roughness");
    private static readonly ShaderProperty GrassHeights = ShaderProperty.Id("_GrassHeights");
    private static readonly ShaderProperty GrassReach = ShaderProperty.Id("_GrassDistance");

    /// <summary>
    /// Lowest render queue of a backdrop. Trees and the ground in front of the backdrop are drawn first, because they hide much of it.
    /// </summary>
    private const int BehindTrees = 2460;

    private RenderPipeline? _pipeline;
    private TerrainTextures? _textures;
    private TerrainChunks? _chunks;
    private GrassField? _grass;

    /// <summary>The heights of the ground. The collider must have the same object, so that vehicles drive on what is drawn.</summary>
    [Stored] public HeightField? Field { get; set { field = value; Rebuild(); } }
    [Stored] public TerrainLook? Look { get; set { field = value; Rebuild(); } }

    /// <summary>Whether this is the land around another ground: drawn after it, and without grass or shadow.</summary>
    [Stored] public bool IsBackdrop { get; set { field = value; Rebuild(); } }

    /// <summary>Greatest distance at which blades of grass are drawn, in metres; 0 for none.</summary>
    [Stored] public float GrassDistance { get; set { field = value; ShowGrass(); } } = 35;

    /// <summary>Must be called after changing heights or holes, with the first and the last sample that changed.</summary>
    public void HeightsChanged(int fromX, int fromZ, int toX, int toZ)
    {
        _textures?.Update(fromX, fromZ, toX, toZ);
        _chunks?.Measure(fromX, fromZ, toX, toZ);
    }

    protected override void OnEnabled()
    {
        _pipeline = Object.Host.Service<RenderPipeline>();
        Rebuild();
    }

    protected override void OnDisabled()
    {
        Clear();
        _pipeline = null;
    }

    private void Rebuild()
    {
        Clear();
        if (_pipeline is not { World.IsDrawn: true } || Field is null || Look is null)
            return;

        _textures = new TerrainTextures(_pipeline.Device, Field, Look.Normals);
        _pipeline.Device.Uploads.Add(_textures.Heights, priority: 5);
        Material material = MakeMaterial("terrain");
        if (IsBackdrop)
            material.Queue = BehindTrees + (int)MathF.Log2(1 + Field.CellSize);
        _chunks = new TerrainChunks(Field, _textures, Transform, material) { Layer = Object.Layer, Shadows = IsBackdrop ? ShadowMode.Off : ShadowMode.On };
        _pipeline.World.Add(_chunks);
        ShowGrass();
    }

    private void ShowGrass()
    {
        if (_textures is null)
            return;

        if (_grass is not null)
            _pipeline!.World.Remove(_grass);
        _grass = null;
        if (IsBackdrop || GrassDistance <= 0 || !Look!.Layers.Exists(static layer => layer.GrassHeight > 0))
            return;

        Material material = MakeMaterial("terraingrass");
        material.Set(GrassHeights, OfLayers(static layer => layer.GrassHeight, 0));
        material.Set(GrassReach, GrassDistance);
        _grass = new GrassField(Field!, Transform, material) { Layer = Object.Layer, Shadows = ShadowMode.Off, Distance = GrassDistance };
        _pipeline!.World.Add(_grass);
    }

    private Material MakeMaterial(string shader)
    {
        var material = new Material(Shaders.Get(shader)) { Name = Look!.Name };
        material.Set(Heights, _textures!.Heights);
        material.Set(Normals, _textures.Normals);
        material.Set(GroundState, _textures.State);
        material.Set(Colors, Look.Colors);
        material.Set(Cover, Look.Cover);
        material.Set(Details, Look.Details);
        material.Set(DetailNormals, Look.DetailNormals);
        material.Set(Mottling, Look.Mottling);
        material.Set(Size, new Vector4(Field!.SizeX, Field.SizeZ, Field.CellSize, 0));
        material.Set(TileSizes, OfLayers(static layer => layer.TileSize, 1));
        material.Set(Roughness, OfLayers(static layer => layer.Roughness, 1));
        return material;
    }

    /// <summary>Reads one value from each of the first four layers.</summary>
    private Vector4 OfLayers(Func<TerrainLayer, float> number, float usual)
    {
        var numbers = new Vector4(usual);
        for (int i = 0; i < Math.Min(4, Look!.Layers.Count); i++)
            numbers[i] = number(Look.Layers[i]);
        return numbers;
    }

    private void Clear()
    {
        if (_chunks is not null)
            _pipeline!.World.Remove(_chunks);
        if (_grass is not null)
            _pipeline!.World.Remove(_grass);
        _textures?.Dispose();
        (_chunks, _grass, _textures) = (null, null, null);
    }
}
