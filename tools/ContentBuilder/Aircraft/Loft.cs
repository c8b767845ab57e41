/*
 * Builds the surface of a body from a table of cross-sections, and tells whether a point lies
 * inside it. Value interpolates one column of the table at a given z, Station gathers the columns
 * into a cross-section, and At places a point on its outline. Skin, frames, ends and hull rings
 * all sample At, while Contains tests a point against the same outline. The table needs at least
 * two stations, with z falling strictly from front to rear.
 */
namespace Vantrel.ContentBuilder;

/// <summary>The smooth skin through the stations of a body.</summary>
public sealed class Loft(BodyFile file)
{
    private const float DefaultSquareness = 2.3f, MaxStep = 0.4f, FrameRadius = 0.02f;
    private const int Around = 32, PlatesAround = 8;

    private static readonly Vector2 Panel = new(0.75f, 0.95f);

    public BodyFile File => file;
    public float Front => file.Stations[0][0];
    public float Rear => file.Stations[^1][0];

    /// <param name="turn">Position around the body: 0 at the keel, 0.5 at the top, and 1 at the keel again.</param>
    public Vector3 At(float turn, float z)
    {
        (float half, float bottom, float top, float square, float waist) = Station(z);
        (float sin, float cos) = SinCos(turn * Tau);
        // The outline is a superellipse: a squareness of 2 gives an ellipse, higher values a
        // boxier shape. Rounding leaves sine and cosine slightly off zero at the keel, top and
        // sides, and an exponent below 1 would enlarge that error, so tiny values count as zero.
        float Bent(float value) => CopySign(Pow(Abs(value) < 1e-5f ? 0 : Abs(value), 2 / square), value);
        return new Vector3(file.X + half * Bent(sin), waist - Bent(cos) * (cos > 0 ? waist - bottom : top - waist), z);
    }

    public bool Contains(Vector3 point)
    {
        // Value holds the end sections beyond the ends, so without this test the body would seem
        // to go on forever.
        if (point.Z > Front || point.Z < Rear)
            return false;
        (float half, float bottom, float top, float square, float waist) = Station(point.Z);
        float height = point.Y > waist ? (point.Y - waist) / (top - waist) : (waist - point.Y) / (waist - bottom);
        // Dropping the sign of X lets a body set off from the centre line answer for both sides. A
        // point exactly on the skin counts as outside.
        return Pow(Abs(Abs(point.X) - file.X) / half, square) + Pow(height, square) < 1;
    }

    public ChartMesh Skin(Shapes shapes)
    {
        bool isSmall = file.Stations.Max(station => station[1]) < 0.25f;
        float[] turns = Shapes.Range(0, 1, isSmall ? Around / 2 : Around);
        ChartMesh mesh = file.IsGlazed ? shapes.Skin(At, turns, Rows(), Surface.Glass) : shapes.Skin(At, turns, Rows(), Surface.Paint, Panel);
        if (file.IsGlazed)
            return mesh;

        mesh.Add(End(shapes, turns, Front, 1, file.Intake));
        mesh.Add(End(shapes, turns, Rear, -1, file.Nozzle));
        return mesh;
    }

    /// <summary>The hoops and bars of a canopy.</summary>
    public ChartMesh Frames(Shapes shapes)
    {
        var mesh = new ChartMesh();
        foreach (float z in file.Frames ?? [])
            mesh.Add(shapes.Tube([.. Shapes.Range(0, 1, Around).Select(turn => At(turn, z))], FrameRadius * 1.2f, 5));
        // Rails are given in degrees from the top: 0 runs along turn 0.5, and 90 along turn 0.75,
        // where the body is widest.
        foreach (float angle in (file.Rails ?? []).SelectMany(angle => Sides.Of(angle).Select(side => angle * side)))
            mesh.Add(shapes.Tube([.. Rows().Select(z => At(0.5f + angle / 360, z))], FrameRadius, 5));
        return mesh;
    }

    /// <summary>Rings of the coarse hull that shells hit.</summary>
    public Vector3[][] Rings() => [.. file.Stations.Select(station => Shapes.Range(0, 1, PlatesAround)[..^1].Select(turn => At(turn, station[0])).ToArray())];

    /// <summary>
    /// Every station gets its own row, so no given section is missed. A stretch of 1.5 asks Range
    /// for 4, as 1.5 / 0.4 is 3.75; short ones ask for 3. Skip drops the start of a stretch, which
    /// the one before has already given.
    /// </summary>
    private float[] Rows() =>
    [
        Front,
        .. file.Stations.Zip(file.Stations.Skip(1)).SelectMany(pair =>
            Shapes.Range(pair.First[0], pair.Second[0], Math.Max(3, (int)Ceiling((pair.First[0] - pair.Second[0]) / MaxStep))).Skip(1))
    ];

    /// <summary>Closes the body with a flat end, or forms an opening: a lip with a throat behind it.</summary>
    private ChartMesh End(Shapes shapes, float[] turns, float z, int way, bool isOpen)
    {
        const float lip = 0.88f;
        Vector3 facing = Vector3.UnitZ * way, middle = (At(0, z) + At(0.5f, z)) / 2;
        if (!isOpen)
            return shapes.Cap([.. turns[..^1].Select(turn => At(turn, z))], facing, Surface.Paint);

        // At most a fifth of the length, so that the throats of an intake and a nozzle cannot meet
        // in a short body.
        float depth = Min(Station(z).Half * 1.2f, (Front - Rear) / 5);
        // At deep 0 the ring has 88% of the outline's size; at deep 1 it has 63% and lies a full
        // depth inside the body.
        Vector3 Throat(float turn, float deep) => Vector3.Lerp(middle, At(turn, z), lip - 0.25f * deep) - facing * (deep * depth);
        ChartMesh mesh = shapes.Skin((turn, inward) => Vector3.Lerp(At(turn, z), Throat(turn, 0), inward), turns, [0, 1], way > 0 ? Surface.Paint : Surface.Steel, facing: facing);
        mesh.Add(shapes.Skin(Throat, turns, [0, 1], way > 0 ? Surface.Dark : Surface.Steel, facing: facing));
        mesh.Add(shapes.Cap([.. turns[..^1].Select(turn => Throat(turn, 1))], facing, Surface.Dark));
        return mesh;
    }

    private (float Half, float Bottom, float Top, float Square, float Waist) Station(float z)
    {
        float bottom = Value(2, z), top = Max(Value(3, z), bottom + 0.004f);
        return (Max(Value(1, z), 0.002f), bottom, top, Value(4, z), float.Lerp(bottom, top, Value(5, z)));
    }

    /// <summary>Monotone cubic interpolation between the stations, which never overshoots them (Fritsch and Butland).</summary>
    private float Value(int column, float z)
    {
        float[][] stations = file.Stations;
        int index = 0;
        while (index < stations.Length - 2 && z < stations[index + 1][0])
            index++;
        // The length is negative because z falls towards the rear. Slopes are also per unit of z,
        // so their products have the right sign. The clamp keeps the end values beyond the ends.
        float length = stations[index + 1][0] - stations[index][0], t = Math.Clamp((z - stations[index][0]) / length, 0, 1), rest = 1 - t;
        return rest * rest * ((1 + 2 * t) * Given(index) + t * length * Slope(index)) + t * t * ((3 - 2 * t) * Given(index + 1) - rest * length * Slope(index + 1));

        // Values that a station leaves out are those of the station before, or the defaults.
        float Given(int i) => column < stations[i].Length ? stations[i][column] : i > 0 ? Given(i - 1) : column == 4 ? DefaultSquareness : 0.5f;
        float Rise(int i) => (Given(i + 1) - Given(i)) / (stations[i + 1][0] - stations[i][0]);

        float Slope(int i)
        {
            if (i == 0 || i == stations.Length - 1)
                return Rise(i == 0 ? 0 : i - 1) * (stations.Length > 2 ? 1.4f : 1);
            (float before, float after) = (Rise(i - 1), Rise(i));
            // The harmonic mean stays near the gentler side: rises of 1 and 3 give 1.5. Where the
            // rise changes sign the slope is 0, so a peak lies on its station.
            return before * after <= 0 ? 0 : 2 * before * after / (before + after);
        }
    }
}
