namespace Vantrel.Engine;

/// <summary>
/// Colour of an effect: constant, random between two, or a curve. Files write <c>[1, 1, 1, 1]</c>, <c>[[1, 1, 1, 1], [0.5, 0.5, 0.5,
/// 1]]</c>, or with a time in front <c>[[0, 1, 1, 1, 1], [1, 1, 1, 1, 0]]</c>.
/// </summary>
public readonly struct EffectColor
{
    public static readonly EffectColor White = new(Color.White);

    private readonly Vector4 _low;
    private readonly Vector4 _high;
    private readonly SampledCurve<Vector4>? _line;

    public EffectColor(Color value) : this(value, value) { }

    public EffectColor(Color low, Color high)
    {
        _low = (Vector4)low;
        _high = (Vector4)high;
    }

    /// <param name="points">In rising order of their times, from 0 to 1.</param>
    public EffectColor(params (float Time, Color Value)[] points)
    {
        _line = new SampledCurve<Vector4>([.. points.Select(static point => (point.Time, (Vector4)point.Value))], Vector4.Lerp);
        _low = _line.Samples[0];
        _high = _line.Samples[^1];
    }

    /// <summary>The two colours between which a random one is chosen, or the ends of the curve. Equal for a constant colour.</summary>
    public Color Low => ToColor(_low);
    public Color High => ToColor(_high);

    /// <summary>The points of the curve; null if the colour has none.</summary>
    public IReadOnlyList<(float Time, Color Value)>? Points => _line?.Points.Select(static point => (point.Time, ToColor(point.Value))).ToList();

    /// <param name="time">From 0 to 1.</param>
    /// <param name="random">From 0 to 1; chooses between two colours.</param>
    public Vector4 At(float time, float random)
    {
        if (_line is null)
            return _low + (_high - _low) * random;

        float place = time * SampledCurve<Vector4>.Steps;
        int step = Math.Clamp((int)place, 0, SampledCurve<Vector4>.Steps - 1);
        Vector4 a = _line.Samples[step];
        return a + (_line.Samples[step + 1] - a) * (place - step);
    }

    public static implicit operator EffectColor(Color value) => new(value);

    private static Color ToColor(Vector4 v) => new(v.X, v.Y, v.Z, v.W);
}
