/*
 * Builds the visible side of the terrain: a grid mesh with its material, and grass that is created
 * on demand. AddLook must run before BuildMesh, which hands its mesh to the renderer and the
 * grid's size to the material. A rebuild then refreshes the grass, because that is given the mesh.
 * Later height edits only pass their dirty region to RefreshMesh, while RefreshLook and
 * SwitchGrass compare against the last applied values, so they are cheap to call in each frame of
 * editing.
 */
namespace Vantrel.Core;

// Appearance of the terrain.
public sealed partial class DIYMapTerrainItemComponent
{
    private static readonly ShaderProperty GroundTiling = ShaderProperty.Id("_GroundTiling"), SandTiling = ShaderProperty.Id("_SandTiling"), CliffTiling = ShaderProperty.Id("_CliffTiling"),
        Size = ShaderProperty.Id("_Size");

    private MeshRenderer _renderer = null!;
    private DynamicMesh _mesh = null!;
    private Material? _material;
    /// <summary>
    /// Stays null until grass is first wanted, so a terrain without grass never instantiates the
    /// template.
    /// </summary>
    private AbstractGrassRenderer? _grassRenderer;
    private bool _wantsGrass;
    private (float, float, float) _shownScales;

    /// <summary>Range that contains all heights since the mesh was built. The mesh's bounds are made from it, and need not be tight.</summary>
    private (float Lowest, float Highest) _heights;

    /// <summary>Whether to show grass. The workshop ignores the graphics setting, or the item's switch would do nothing there.</summary>
    private bool WantsGrass => Json.isEnableGrass && (!runtimeMode || CommonDataManager.Instance.GetRPNGraphic().isFoliage == EToggleDefaultOption.opened);

    protected override void OnRemoved()
    {
        // The mesh is null until the first BuildMesh, so removal before that must be tolerated.
        _mesh?.Dispose();
        base.OnRemoved();
    }

    private void AddLook()
    {
        DIYMapTerrainReference? model = Object.Get<DIYMapTerrainReference>();
        _material = new Material(Shaders.Get("autoterrain"));
        foreach ((string name, Texture? texture) in (ReadOnlySpan<(string, Texture?)>)
        [
            ("_Ground", model?.grassTex), ("_GroundNormal", model?.grassNormalTex), ("_Sand", model?.sandTex), ("_SandNormal", model?.sandNormalTex),
            ("_Cliff", model?.cliffTex), ("_CliffNormal", model?.cliffNormalTex), ("_Mottling", model?.mottlingTex)
        ])
        {
            // A missing texture is skipped, which leaves the shader's own default in that slot.
            if (texture is not null)
                _material.Set(ShaderProperty.Id(name), texture);
        }

        _renderer = Object.Add<MeshRenderer>(renderer => renderer.Materials = [_material]);
    }

    /// <summary>Updates how often the texture of each layer repeats along one side.</summary>
    private void RefreshLook()
    {
        if (_shownScales == (Json.textureUV1Scale, Json.textureUV2Scale, Json.textureUV3Scale))
            return;

        _shownScales = (Json.textureUV1Scale, Json.textureUV2Scale, Json.textureUV3Scale);
        var ground = (DIYMapTerrainData)baseData;
        _material!.Set(GroundTiling, new Vector4(ground.grassTiling * Json.textureUV1Scale, 0, 0));
        _material.Set(SandTiling, new Vector4(ground.sandTiling * Json.textureUV2Scale, 0, 0));
        _material.Set(CliffTiling, new Vector4(ground.cliffTiling * Json.textureUV3Scale, 0, 0));
    }

    private void SwitchGrass()
    {
        if (WantsGrass != _wantsGrass)
            RefreshGrass();
    }

    /// <summary>Creates the grass when it is first needed, and shows or hides it.</summary>
    private void RefreshGrass()
    {
        // Stored before the early return, so that a terrain without a grass template does not get
        // here again on every SwitchGrass.
        _wantsGrass = WantsGrass;
        // Grass that exists but is no longer wanted passes this check, since it still has to be
        // disabled below.
        if (Object.Get<DIYMapTerrainReference>() is not { grassRenderer: { } template } model || !_wantsGrass && _grassRenderer is null)
            return;

        if (_grassRenderer is null)
        {
            SceneObject grass = Scene.Instantiate(template, Transform);
            grass.Active = true;
            _grassRenderer = grass.GetBelow<AbstractGrassRenderer>();
        }

        if (_grassRenderer is null)
            return;

        _grassRenderer.Enabled = _wantsGrass;
        // Must be repeated after each BuildMesh, which disposes the mesh that the grass was given
        // before.
        if (_wantsGrass)
            _grassRenderer.AddGrass(_mesh, Transform, model.grassMaterial, new Vector2(_field.SizeX, _field.SizeZ));
    }

    private void BuildMesh()
    {
        (int cellsX, int cellsZ) = (_field.CellsX, _field.CellsZ);
        _mesh?.Dispose();
        // Cells share their corners: 2 x 1 cells need 3 x 2 = 6 vertices, and 2 x 6 = 12 indices
        // for two triangles each.
        _mesh = new DynamicMesh((cellsX + 1) * (cellsZ + 1), cellsX * cellsZ * 6) { Name = "Terrain-Mesh" };
        for (int z = 0, k = 0; z <= cellsZ; z++)
        {
            // U follows z and V follows x, each from 0 to 1 across the whole terrain whatever its
            // size.
            for (int x = 0; x <= cellsX; x++, k++)
                _mesh.Uv![k] = new Vector2((float)z / cellsZ, (float)x / cellsX);
        }

        for (int z = 0, k = 0; z < cellsZ; z++)
        {
            for (int x = 0; x < cellsX; x++)
            {
                int v = z * (cellsX + 1) + x;
                // Both triangles share the diagonal. With cellsX = 2, the cell x = 1, z = 0 has v
                // = 1 and gives 1, 4, 2 and 2, 4, 5.
                foreach (int corner in (ReadOnlySpan<int>)[v, v + cellsX + 1, v + 1, v + 1, v + cellsX + 1, v + cellsX + 2])
                    _mesh.Indices[k++] = corner;
            }
        }

        _mesh.IndexCount = _mesh.Indices.Length;
        _mesh.IndicesChanged(0, _mesh.Indices.Length);
        _renderer.Mesh = _mesh;
        _material!.Set(Size, new Vector4(_field.SizeX, _field.SizeZ, 0, 0));
        // Must be reset before RefreshMesh, which only widens the range. It starts at 0 to 0, so
        // height 0 always lies within.
        _heights = default;
        RefreshMesh(new GridRegion(0, 0, cellsX, cellsZ));
        RefreshLook();
    }

    /// <summary>Updates vertices and normals from the heights. The normals of neighbours change, too.</summary>
    private void RefreshMesh(GridRegion part)
    {
        float cell = _field.CellSize;
        (int fromX, int toX) = (Math.Max(part.FromX - 1, 0), Math.Min(part.ToX + 1, _field.CellsX));
        for (int z = Math.Max(part.FromZ - 1, 0); z <= Math.Min(part.ToZ + 1, _field.CellsZ); z++)
        {
            // Vertices are numbered row by row like the field's heights, so k indexes both.
            int first = z * (_field.CellsX + 1) + fromX;
            for (int x = fromX, k = first; x <= toX; x++, k++)
            {
                _mesh.Positions[k] = _field.Corner(x, z);
                (int left, int right) = (Math.Max(x - 1, 0), Math.Min(x + 1, _field.CellsX));
                (int near, int far) = (Math.Max(z - 1, 0), Math.Min(z + 1, _field.CellsZ));
                // Slope between the two neighbours; at a border the vertex itself replaces the
                // missing one and the distance shrinks to one cell. Heights 1 and 3 with cells of
                // 0.5 give (3 - 1) / (2 * 0.5) = 2.
                float alongX = (_field[right, z] - _field[left, z]) / ((right - left) * cell), alongZ = (_field[x, far] - _field[x, near]) / ((far - near) * cell);
                _mesh.Normals![k] = Vector3.Normalize(new Vector3(-alongX, 1, -alongZ));
                _mesh.Tangents![k] = new Vector4(Vector3.Normalize(new Vector3(1, alongX, 0)), 1);
                // Lowering a peak does not shrink the range, as that would need a scan of all
                // heights.
                _heights = (MathF.Min(_heights.Lowest, _field.Heights[k]), MathF.Max(_heights.Highest, _field.Heights[k]));
            }

            // Reported per row, because a part narrower than the grid is contiguous only within a
            // row.
            _mesh.VerticesChanged(first, toX - fromX + 1);
        }

        _mesh.SetBounds(new Bounds(new Vector3(0, _heights.Lowest, 0), new Vector3(_field.SizeX, _heights.Highest, _field.SizeZ)));
    }
}
