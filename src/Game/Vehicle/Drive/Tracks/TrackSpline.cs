namespace Vantrel.Core;

/// <summary>
/// Closed non-uniform Catmull–Rom spline through the nodes of a track, as cubic Bézier pieces
/// in the space of the track's root. A table of arc lengths keeps the links at equal distances.
/// </summary>
public sealed class TrackSpline(int nodeCount, int tailNode, TrackKnot ends)
{
    /// <summary>Points at which the arc length of each piece is measured.</summary>
    private const int Samples = 10;

    /// <summary>Exponent α of the parametrisation: 0 is uniform, 0.5 centripetal, 1 chordal.</summary>
    private const float CatmullRomAlpha = 1 / 3f;

    private readonly Vector3[] _nodes = new Vector3[nodeCount];

    /// <summary>Four Bézier points for each piece; the last one belongs to the next piece as well.</summary>
    private readonly (Vector3 Start, Vector3 Out, Vector3 In, Vector3 End)[] _curves = new (Vector3, Vector3, Vector3, Vector3)[nodeCount];

    /// <summary>Arc length at each sample, from the start of its piece.</summary>
    private readonly float[] _measures = new float[nodeCount * Samples];

    /// <summary>Arc length at the start of each piece; the last entry is the whole length.</summary>
    private readonly float[] _starts = new float[nodeCount + 1];

    public float Length => _starts[^1];

    public Vector3 Node(int index) => _nodes[index];

    public void SetNode(int index, Vector3 position) => _nodes[index] = position;

    /// <summary>Recomputes the curve from the current nodes.</summary>
    public void Rebuild()
    {
        int count = _nodes.Length;
        for (int i = 0; i < count; i++)
        {
            int next = (i + 1) % count;
            _curves[i] = (_nodes[i], _nodes[i] + Handle(i, isOut: true), _nodes[next] + Handle(next, isOut: false), _nodes[next]);
        }

        for (int i = 0; i < count; i++)
            _starts[i + 1] = _starts[i] + Measure(i);
    }

    /// <summary>The point at an arc length, from 0 to <see cref="Length"/>.</summary>
    public Vector3 At(float distance)
    {
        int curve = Array.BinarySearch(_starts, distance);
        curve = Math.Clamp(curve < 0 ? ~curve - 1 : curve, 0, _curves.Length - 1);

        float rest = distance - _starts[curve];
        ReadOnlySpan<float> measures = _measures.AsSpan(curve * Samples, Samples);
        int k = 1;
        while (k < Samples - 1 && rest > measures[k])
            k++;
        float fraction = (rest - measures[k - 1]) / MathF.Max(measures[k] - measures[k - 1], 1e-6f);
        return Point(curve, (k - 1 + Math.Clamp(fraction, 0, 1)) / (Samples - 1));
    }

    private float Measure(int curve)
    {
        float length = 0;
        Vector3 last = _curves[curve].Start;
        for (int k = 1; k < Samples; k++)
        {
            Vector3 point = Point(curve, k / (Samples - 1f));
            length += Vector3.Distance(last, point);
            _measures[curve * Samples + k] = length;
            last = point;
        }

        return length;
    }

    private Vector3 Point(int curve, float t)
    {
        (Vector3 start, Vector3 leave, Vector3 arrive, Vector3 end) = _curves[curve];
        float u = 1 - t;
        return u * u * u * start + 3 * u * u * t * leave + 3 * u * t * t * arrive + t * t * t * end;
    }

    private Vector3 Handle(int node, bool isOut)
    {
        // At both ends of the ground run, the tangents are level and have given lengths.
        if (node == tailNode)
            return new Vector3(0, 0, -(isOut ? ends.tailTangentOut : ends.tailTangentIn));
        if (node == 0)
            return new Vector3(0, 0, -(isOut ? ends.headTangentOut : ends.headTangentIn));

        Vector3 before = _nodes[(node + _nodes.Length - 1) % _nodes.Length], after = _nodes[(node + 1) % _nodes.Length];
        return isOut ? SmoothHandle(before, _nodes[node], after) : SmoothHandle(after, _nodes[node], before);
    }

    private static Vector3 SmoothHandle(Vector3 a, Vector3 b, Vector3 c)
    {
        float toA = Vector3.Distance(a, b), toC = Vector3.Distance(b, c);
        if (toA == 0)
            return (c - b) * 0.1f;
        if (toC == 0)
            return (b - a) * 0.1f;

        float nearA = MathF.Pow(toA, CatmullRomAlpha), nearC = MathF.Pow(toC, CatmullRomAlpha);
        float squareA = nearA * nearA, squareC = nearC * nearC;
        return (squareA * c - squareC * a + (squareC - squareA) * b) / (3 * nearA * (nearA + nearC));
    }
}
