namespace Vantrel.Engine;

/// <summary>
/// Shows the ground of a map: its form, what covers it, and grass nearby. Its first sample lies at the object's place; the
/// ground is never turned.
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
    private static readonly ShaderProperty Size = ShaderProperty.Id("_Size");
    private static readonly ShaderProperty TileSizes = ShaderProperty.Id("_TileSizes");
    private static readonly ShaderProperty Roughness = ShaderProperty.Id("_Roughness");

    private RenderPipeline? _pipeline;
    private GroundTextures? _textures;
    private GroundPieces? _pieces;

    /// <summary>The same as the collider's, so that what is seen is what is driven on.</summary>
    [Stored] public HeightField? Field { get; set { field = value; Rebuild(); } }
    [Stored] public TerrainLook? Look { get; set { field = value; Rebuild(); } }

    /// <summary>To be called after changing heights or holes, with the first and the last sample that changed.</summary>
    public void HeightsChanged(int fromX, int fromZ, int toX, int toZ)
    {
        _textures?.Update(fromX, fromZ, toX, toZ);
        _pieces?.Measure(fromX, fromZ, toX, toZ);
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

        _textures = new GroundTextures(_pipeline.Device, Field, Look.Normals);
        _pipeline.Device.Uploads.Add(_textures.Heights, priority: 5);
        _pieces = new GroundPieces(Field, _textures, Transform, MakeMaterial(Field, Look, _textures)) { Layer = Object.Layer };
        _pipeline.World.Add(_pieces);
    }

    private static Material MakeMaterial(HeightField field, TerrainLook look, GroundTextures textures)
    {
        var material = new Material(Shaders.Get("terrain")) { Name = look.Name };
        material.Set(Heights, textures.Heights);
        material.Set(Normals, textures.Normals);
        material.Set(GroundState, textures.State);
        material.Set(Colors, look.Colors);
        material.Set(Cover, look.Cover);
        material.Set(Details, look.Details);
        material.Set(DetailNormals, look.DetailNormals);
        material.Set(Size, new Vector4(field.SizeX, field.SizeZ, field.CellSize, 0));

        Vector4 tileSizes = Vector4.One;
        Vector4 roughness = Vector4.One;
        for (int i = 0; i < Math.Min(4, look.Layers.Count); i++)
        {
            tileSizes[i] = look.Layers[i].TileSize;
            roughness[i] = look.Layers[i].Roughness;
        }

        material.Set(TileSizes, tileSizes);
        material.Set(Roughness, roughness);
        return material;
    }

    private void Clear()
    {
        if (_pieces is not null)
            _pipeline!.World.Remove(_pieces);
        _textures?.Dispose();
        _pieces = null;
        _textures = null;
    }
}
