namespace Vantrel.Core.GameMode.Campaign;

/// <summary>The rows in which a group arrives: four abreast around the middle of its zone, the next row ahead of the first.</summary>
public readonly record struct SpawnFormation(Vector3 Middle, Quaternion Rotation)
{
    private const int RowWidth = 4;

    /// <summary>From middle to middle. It grows only where hulls would touch.</summary>
    private const float ColumnSpacing = 4, RowSpacing = 6;

    /// <summary>Between two hulls.</summary>
    private const float LeastGap = 0.5f;

    /// <param name="hulls">Width and length of each vehicle.</param>
    /// <returns>A place for each, on the ground or above it.</returns>
    public Vector3[] Lay(IReadOnlyList<Vector2> hulls)
    {
        float[] widths = new float[RowWidth], lengths = new float[(hulls.Count + RowWidth - 1) / RowWidth];
        for (int i = 0; i < hulls.Count; i++)
        {
            widths[i % RowWidth] = MathF.Max(widths[i % RowWidth], hulls[i].X);
            lengths[i / RowWidth] = MathF.Max(lengths[i / RowWidth], hulls[i].Y);
        }

        float[] columns = Line(widths, ColumnSpacing), rows = Line(lengths, RowSpacing);
        var places = new Vector3[hulls.Count];
        for (int i = 0; i < places.Length; i++)
            places[i] = AboveGround(Middle + Vector3.Transform(new Vector3(columns[i % RowWidth] - columns[^1] / 2, 0, rows[i / RowWidth]), Rotation));
        return places;
    }

    private static float[] Line(float[] sizes, float spacing)
    {
        float[] places = new float[sizes.Length];
        for (int i = 1; i < places.Length; i++)
            places[i] = places[i - 1] + MathF.Max(spacing, (sizes[i - 1] + sizes[i]) / 2 + LeastGap);
        return places;
    }

    /// <summary>A zone lies at one height, and slopes do not.</summary>
    private static Vector3 AboveGround(Vector3 place)
    {
        const float reach = 1000;
        bool isBelow = Physics.Raycast(place + Vector3.UnitY * reach, -Vector3.UnitY, out RayHit ground, reach, 1 << SceneLayers.TerrainLayer);
        return isBelow ? ground.Point : place;
    }
}
