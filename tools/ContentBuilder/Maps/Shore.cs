namespace Vantrel.ContentBuilder;

/// <summary>Lets the land meet the sea: with a beach, with cliffs, and with islands before it.</summary>
public sealed class Shore
{
    private const float BeachSlope = 0.05f, BeachWidth = 55, Deepest = 24;

    private readonly SeaFile _file;
    private readonly Curve _line;
    private readonly SampledLand _inland;

    public Shore(MapFile map, SeaFile file)
    {
        (_file, _line) = (file, Curve.Through(file.Shore).Extended());
        _inland = new SampledLand(map.Size * 1.1f, 256, SideOf);
    }

    /// <summary>Metres from the waterline of the mainland; negative at sea.</summary>
    public float Inland(Vector2 place)
    {
        // Beyond the map the coast goes on in bays and headlands.
        float bays = _inland.Contains(place) ? 0 : 1500 * (Noise.Flat(place, 2100, 3) - 0.5f) * Noise.Step(0.55f, 1.3f, place.Length() / _inland.Size);
        return (_inland.Contains(place) ? _inland[place] : SideOf(place)) + bays + 36 * (Noise.Flat(place, 110, 2) - 0.5f);
    }

    /// <param name="hills">The land as it would be without a sea; asked only where it is needed.</param>
    public float Height(Vector2 place, Func<Vector2, float> hills)
    {
        float inland = Inland(place), height;
        if (inland > 0)
            height = BeachSlope * BeachWidth * Sin(Min(inland / BeachWidth / (PI / 2), 1) * PI / 2) + hills(place) * Noise.Step(30, 520, inland);
        else
            height = Max(inland, -BeachWidth) * BeachSlope - Deepest * Noise.Step(30, 260, -inland);

        float cliff = 0, steep = 0;
        foreach (RiseFile rise in _file.Cliffs)
        {
            float share = Noise.Step(rise.Radius, 0, Vector2.Distance(rise.At, place));
            (cliff, steep) = (Max(cliff, rise.Height * share), Max(steep, Min(1, 3 * share)));
        }

        if (steep > 0 && inland > -BeachWidth * 4)
            height = float.Lerp(height, Crag(place, inland, Min(height, -9), height + cliff), steep);

        foreach (RiseFile island in _file.Islands)
        {
            float within = island.Radius - Vector2.Distance(island.At, place);
            if (within < -BeachWidth * 2)
                continue;

            within += island.Radius * 0.6f * (Noise.Flat(place, 70, 2) - 0.5f);
            float top = island.Height * (0.45f + 0.55f * Noise.Step(0, island.Radius, within));
            height = Max(height, Crag(place, within, float.Lerp(height, -4, Noise.Step(-45, -8, within)), top));
        }

        return Land.WaterLevel + height;
    }

    /// <summary>A wall of rock with ledges and clefts.</summary>
    private static float Crag(Vector2 place, float inland, float foot, float top)
    {
        float up = Noise.Step(-9, 13, inland + 22 * (Noise.Flat(place, 17, 3) - 0.5f));
        return float.Lerp(foot, top, up + 0.035f * Sin(up * 3 * Tau));
    }

    private float SideOf(Vector2 place)
    {
        float distance = _line.Distance(place, out float at);
        return Vector2.Dot(place - _line.PlaceAt(at), Compass.Right(_line.Direction(at))) > 0 ? -distance : distance;
    }
}
