namespace Vantrel.ContentBuilder;

/// <summary>Shapes the coast where the land meets the sea: with a beach, with cliffs, and with islands before it.</summary>
public sealed class Shore
{
    private const float BeachSlope = 0.05f, BeachWidth = 55, MaxDepth = 24;

    /// <summary>Slopes of an island's far coasts: that of the beaches and that of the cliffs.</summary>
    private const float MinCoastSlope = 0.2f, MaxCoastSlope = 1.3f;

    private readonly MapFile _map;
    private readonly SeaFile _file;
    private readonly Spline _line;
    private readonly ScalarGrid _inland;

    public Shore(MapFile map, SeaFile file)
    {
        (_map, _file, _line) = (map, file, Spline.Through(file.Shore).Extended());
        _inland = new ScalarGrid(map.Size * 1.1f, 256, SideOf);
    }

    /// <summary>Metres inland from the shore; negative on its seaward side.</summary>
    public float Inland(Vector2 position)
    {
        // Beyond the map the coast goes on in bays and headlands.
        float bays = _inland.Contains(position) ? 0 : 1500 * (Noise.Flat(position, 2100, 3) - 0.5f) * Noise.SmoothStep(0.55f, 1.3f, position.Length() / _inland.Size);
        return (_inland.Contains(position) ? _inland[position] : SideOf(position)) + bays + 36 * (Noise.Flat(position, 110, 2) - 0.5f);
    }

    /// <param name="hills">Height of the land without a sea; called only inland.</param>
    public float Height(Vector2 position, Func<Vector2, float> hills)
    {
        float inland = Inland(position), height;
        if (inland > 0)
            height = BeachSlope * BeachWidth * Sin(Min(inland / BeachWidth / (PI / 2), 1) * PI / 2) + hills(position) * Noise.SmoothStep(30, 520, inland);
        else
            height = Max(inland, -BeachWidth) * BeachSlope - MaxDepth * Noise.SmoothStep(30, 260, -inland);

        float cliff = 0, steep = 0;
        foreach (RiseFile rise in _file.Cliffs)
        {
            float share = Noise.SmoothStep(rise.Radius, 0, Vector2.Distance(rise.At, position));
            (cliff, steep) = (Max(cliff, rise.Height * share), Max(steep, Min(1, 3 * share)));
        }

        if (steep > 0 && inland > -BeachWidth * 4)
            height = float.Lerp(height, Crag(position, inland, Min(height, -9), height + cliff), steep);

        foreach (RiseFile island in _file.Islands)
        {
            float within = island.Radius - Vector2.Distance(island.At, position);
            if (within < -BeachWidth * 2)
                continue;

            within += island.Radius * 0.6f * (Noise.Flat(position, 70, 2) - 0.5f);
            float top = island.Height * (0.45f + 0.55f * Noise.SmoothStep(0, island.Radius, within));
            height = Max(height, Crag(position, within, float.Lerp(height, -4, Noise.SmoothStep(-45, -8, within)), top));
        }

        return Land.WaterLevel + (_file.Margin is { } margin ? Min(height, FarCoast(position, margin)) : height);
    }

    /// <summary>Maximum height of the land at a position near the map's edge.</summary>
    private float FarCoast(Vector2 position, float margin)
    {
        // A superellipse, so that the island's corners are round.
        float half = _map.Size / 2 - margin, along = Pow(Pow(Abs(position.X) / half, 4) + Pow(Abs(position.Y) / half, 4), 0.25f);
        float inland = half * (1 - along) - 90 * Noise.Flat(position, 150, 3) + 28;
        float slope = float.Lerp(MinCoastSlope, MaxCoastSlope, Noise.SmoothStep(0.42f, 0.58f, Noise.Flat(position, 130, 2)));
        return inland > 0 ? inland * slope * (0.7f + 0.6f * Noise.Flat(position, 13, 2)) : Max(inland * 0.3f, -MaxDepth);
    }

    /// <summary>A wall of rock with ledges and clefts.</summary>
    private static float Crag(Vector2 position, float inland, float foot, float top)
    {
        float up = Noise.SmoothStep(-9, 13, inland + 22 * (Noise.Flat(position, 17, 3) - 0.5f));
        return float.Lerp(foot, top, up + 0.035f * Sin(up * 3 * Tau));
    }

    private float SideOf(Vector2 position)
    {
        float distance = _line.Distance(position, out float at);
        return Vector2.Dot(position - _line.PlaceAt(at), Compass.Right(_line.Direction(at))) > 0 ? -distance : distance;
    }
}
