namespace Vantrel.Core;

// How the ground looks.
public sealed partial class DIYMapTerrainItemComponent
{
    private static readonly ShaderProperty GroundTiling = ShaderProperty.Id("_GroundTiling"), SandTiling = ShaderProperty.Id("_SandTiling"), CliffTiling = ShaderProperty.Id("_CliffTiling"),
        Size = ShaderProperty.Id("_Size");

    private MeshRenderer _renderer = null!;
    private DynamicMesh _mesh = null!;
    private Material? _material;
    private (float, float, float) _shownScales;

    protected override void OnRemoved()
    {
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
            if (texture is not null)
                _material.Set(ShaderProperty.Id(name), texture);
        }

        _renderer = Object.Add<MeshRenderer>(renderer => renderer.Materials = [_material]);
    }

    /// <summary>A layer's texture lies so many times along a side of the ground.</summary>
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

    private void BuildMesh()
    {
        (int cellsX, int cellsZ) = (_field.CellsX, _field.CellsZ);
        _mesh?.Dispose();
        _mesh = new DynamicMesh((cellsX + 1) * (cellsZ + 1), cellsX * cellsZ * 6) { Name = "Terrain-Mesh" };
        for (int z = 0, k = 0; z <= cellsZ; z++)
        {
            for (int x = 0; x <= cellsX; x++, k++)
                _mesh.Uv![k] = new Vector2((float)z / cellsZ, (float)x / cellsX);
        }

        for (int z = 0, k = 0; z < cellsZ; z++)
        {
            for (int x = 0; x < cellsX; x++)
            {
                int v = z * (cellsX + 1) + x;
                foreach (int corner in (ReadOnlySpan<int>)[v, v + cellsX + 1, v + 1, v + 1, v + cellsX + 1, v + cellsX + 2])
                    _mesh.Indices[k++] = corner;
            }
        }

        _mesh.IndexCount = _mesh.Indices.Length;
        _mesh.IndicesChanged(0, _mesh.Indices.Length);
        _renderer.Mesh = _mesh;
        _material!.Set(Size, new Vector4(_field.SizeX, _field.SizeZ, 0, 0));
        RefreshMesh();
        RefreshLook();
    }

    /// <summary>Positions and normals after the heights.</summary>
    private void RefreshMesh()
    {
        float cell = _field.CellSize;
        (float lowest, float highest) = (float.MaxValue, float.MinValue);
        for (int z = 0, k = 0; z <= _field.CellsZ; z++)
        {
            for (int x = 0; x <= _field.CellsX; x++, k++)
            {
                _mesh.Positions[k] = _field.Corner(x, z);
                float left = _field[Math.Max(x - 1, 0), z], right = _field[Math.Min(x + 1, _field.CellsX), z];
                float near = _field[x, Math.Max(z - 1, 0)], far = _field[x, Math.Min(z + 1, _field.CellsZ)];
                _mesh.Normals![k] = Vector3.Normalize(new Vector3(left - right, 2 * cell, near - far));
                _mesh.Tangents![k] = new Vector4(Vector3.Normalize(new Vector3(2 * cell, right - left, 0)), 1);
                (lowest, highest) = (MathF.Min(lowest, _field.Heights[k]), MathF.Max(highest, _field.Heights[k]));
            }
        }

        _mesh.SetBounds(new Bounds(new Vector3(0, lowest, 0), new Vector3(_field.SizeX, highest, _field.SizeZ)));
        _mesh.VerticesChanged(0, _mesh.Positions.Length);
    }
}
