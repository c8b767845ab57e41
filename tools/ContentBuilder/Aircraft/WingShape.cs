namespace Vantrel.ContentBuilder;

/// <summary>A wing, tailplane or fin. Positions on it are fractions of span and chord.</summary>
public sealed class WingShape
{
    private const float MaxStep = 0.7f, Gap = 0.012f;

    private static readonly Vector2 Panel = new(0.8f, 0.9f), Ribs = new(9, 0.3f);

    private readonly float[] _shares;
    private readonly Vector3 _up;

    public WingShape(WingFile file)
    {
        File = file;
        Vector3[] line = [.. file.Stations.Select(station => new Vector3(station[0], station[1], 0))];
        float[] steps = [0, .. line.Zip(line.Skip(1), Vector3.Distance)];
        Length = steps.Sum();
        _shares = [.. steps.Select((_, i) => steps[..(i + 1)].Sum() / Length)];
        Outwards = Vector3.Normalize(line[^1] - line[0]);
        _up = Vector3.Cross(Vector3.UnitZ, Outwards);
    }

    public WingFile File { get; }

    /// <summary>Length of the wing from root to tip, in metres.</summary>
    public float Length { get; }
    public Vector3 Outwards { get; }

    /// <summary>Greatest distance of the wing from the centre line; 0 for a fin that is not mirrored.</summary>
    public float X => File.Stations.Max(station => station[0]);

    /// <param name="face">1 is the upper side, -1 the lower one, 0 the line between.</param>
    public Vector3 At(float span, float chord, float face)
    {
        (Vector3 nose, float length, float thickness) = Section(span);
        chord = Math.Clamp(chord, 0, 1);

        // NACA four-digit airfoil, closed at the trailing edge.
        float half = 5 * thickness * (0.2969f * Sqrt(chord) + chord * (-0.126f + chord * (-0.3516f + chord * (0.2843f - 0.1036f * chord))));
        return nose - Vector3.UnitZ * (chord * length) + _up * ((4 * File.Camber * chord * (1 - chord) + face * half) * length);
    }

    public float Chord(float span) => Section(span).Chord;

    /// <summary>The fixed part of the wing.</summary>
    public ChartMesh Fixed(Shapes shapes)
    {
        if (File.Controls.Length == 0)
            return Front(shapes, 1);
        if (File.Hinge == 0)
            return new ChartMesh();

        ChartMesh mesh = Front(shapes, File.Hinge);
        mesh.Add(shapes.Skin((face, span) => At(span, File.Hinge, face), [-1, 1], Rows(0, 1), Surface.Dark, facing: -Vector3.UnitZ).OnlyNearby());
        float[] borders = [0, .. File.Controls.OrderBy(control => control.From).SelectMany(control => new[] { control.From, control.To }), 1];
        for (int i = 0; i < borders.Length; i += 2)
        {
            if (borders[i + 1] > borders[i])
                mesh.Add(Rear(shapes, borders[i], borders[i + 1], Panel with { X = Ribs.X }));
        }

        return mesh;
    }

    public ChartMesh Moving(Shapes shapes, ControlFile control) => File.Hinge == 0
        ? Front(shapes, 1)
        : Rear(shapes, control.From + Gap / Length, control.To == 1 ? 1 : control.To - Gap / Length, Ribs);

    /// <summary>Position and axis of a control's hinge. The axis points from the root to the tip.</summary>
    public (Vector3 At, Vector3 Axis) Hinge(ControlFile control)
    {
        if (File.Hinge == 0)
            return (At(0, 0.55f, 0), Outwards);
        Vector3 inner = At(control.From, File.Hinge, 0), outer = At(Min(control.To, 1 - File.Round / Length), File.Hinge, 0);
        return (inner, Vector3.Normalize(outer - inner));
    }

    /// <summary>Rings of the coarse hull that shells hit.</summary>
    public Vector3[][] Rings() =>
    [
        .. _shares[..^1].Append(1 - File.Round * 0.3f / Length).Select(span =>
            new[] { At(span, 0, 0), At(span, 0.15f, 1), At(span, 0.55f, 1), At(span, 1, 0), At(span, 0.55f, -1), At(span, 0.15f, -1) })
    ];

    private ChartMesh Front(Shapes shapes, float upTo)
    {
        // The chord position is squared, so that the points are densest at the nose, where the surface bends most.
        float[] around = Shapes.Range(-Sqrt(upTo), Sqrt(upTo), 20);
        Vector3 Place(float u, float span) => At(span, u * u, Sign(u));
        ChartMesh mesh = shapes.Skin(Place, around, Rows(0, 1), Surface.Paint, Panel);
        mesh.Add(shapes.Cap([.. around.Select(u => Place(u, 0))], -Outwards, Surface.Paint));
        return mesh;
    }

    /// <summary>The part behind the hinge, with a round nose that stays inside the wing.</summary>
    private ChartMesh Rear(Shapes shapes, float from, float to, Vector2 panel)
    {
        float[] around = [-2, -1.5f, -1.1f, -1, 0, 1, 1.1f, 1.5f, 2];
        ChartMesh mesh = shapes.Skin(Place, around, Rows(from, to), Surface.Paint, panel);
        mesh.Add(shapes.Cap([.. around.Select(u => Place(u, from))], -Outwards, Surface.Paint).OnlyNearby());
        mesh.Add(shapes.Cap([.. around.Select(u => Place(u, to))], Outwards, Surface.Paint).OnlyNearby());
        return mesh;

        Vector3 Place(float u, float span) => Abs(u) >= 1
            ? At(span, float.Lerp(File.Hinge, 1, Abs(u) - 1), Sign(u))
            : At(span, File.Hinge - 0.03f * (1 - u * u * u * u), u * (1 - 0.3f * (1 - Abs(u))));
    }

    private float[] Rows(float from, float to)
    {
        float tip = File.Round / Length;
        IEnumerable<float> rounding = Shapes.Range(0, PI / 2, File.Round > 0.2f ? 7 : 2).Select(angle => 1 - tip + tip * Sin(angle));
        IEnumerable<float> between = Shapes.Range(0, 1 - tip, (int)Ceiling(Length / MaxStep)).Concat(_shares).Concat(rounding);
        return [from, .. between.Where(span => span > from + 1e-4f && span < to - 1e-4f).Order().DistinctBy(span => Round(span, 4)), to];
    }

    private (Vector3 Nose, float Chord, float Thickness) Section(float span)
    {
        int index = 0;
        while (index < _shares.Length - 2 && span > _shares[index + 1])
            index++;
        float share = (span - _shares[index]) / (_shares[index + 1] - _shares[index]);
        float Value(int column) => float.Lerp(File.Stations[index][column], File.Stations[index + 1][column], share);

        // A long rounding narrows the wing to a point; a short one only closes it.
        float beyond = Math.Clamp(1 - (1 - span) * Length / File.Round, 0, 1), left = Sqrt(Max(1 - beyond * beyond, 0.0004f));
        float chord = Value(3) - Min(Value(3), 2.5f * File.Round) * (1 - left);
        return (new Vector3(Value(0), Value(1), Value(2) - (Value(3) - chord) * 0.5f), chord, Value(4) * left * Value(3) / chord);
    }
}
