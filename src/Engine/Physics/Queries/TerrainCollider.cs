namespace Vantrel.Engine;

/// <summary>The ground of a map. Its first sample lies at the object's place; scale and rotation are not for terrain.</summary>
public sealed class TerrainCollider : Collider
{
    [Stored] private HeightField? _field;

    public HeightField? Field
    {
        get => _field;
        set { _field = value; ShapeChanged(); }
    }

    /// <summary>To be called after changing heights or holes, with the samples that changed.</summary>
    public void HeightsChanged(int fromX, int fromZ, int toX, int toZ) => ShapeChanged();

    internal override void Triangulate(List<Vector3> corners)
    {
        if (_field is not { } field)
            return;

        for (int z = 0; z < field.CellsZ; z++)
        {
            for (int x = 0; x < field.CellsX; x++)
            {
                if (field.IsHole(x, z))
                    continue;
                corners.AddRange([field.Corner(x, z), field.Corner(x, z + 1), field.Corner(x + 1, z)]);
                corners.AddRange([field.Corner(x + 1, z), field.Corner(x, z + 1), field.Corner(x + 1, z + 1)]);
            }
        }
    }
}
