namespace Vantrel.Engine;

/// <summary>
/// Number of an effect: constant, random between two limits, or a curve. Files write <c>2</c>, <c>[1, 3]</c> or <c>[[0, 1], [0.5, 3],
/// [1, 0]]</c>.
/// </summary>
public readonly struct EffectValue
{
    private readonly float _low;
    private readonly float _high;
    private readonly SampledCurve<float>? _line;

    public EffectValue(float value) : this(value, value) { }

    public EffectValue(float low, float high)
    {
        _low = low;
        _high = high;
    }

    /// <param name="points">In rising order of their times, from 0 to 1. The curve is level before the first and after the last.</param>
    public EffectValue(params (float Time, float Value)[] points)
    {
        _line = new SampledCurve<float>(points, static (a, b, fraction) => a + (b - a) * fraction);
        _low = points.Min(static point => point.Value);
        _high = points.Max(static point => point.Value);
    }

    /// <summary>The upper limit, or the greatest value of the curve.</summary>
    public float High => _high;
    public float Low => _low;

    /// <summary>The points of the curve; null if the value has none.</summary>
    public IReadOnlyList<(float Time, float Value)>? Points => _line?.Points;

    /// <param name="time">From 0 to 1.</param>
    /// <param name="random">From 0 to 1; chooses between the limits.</param>
    public float At(float time, float random)
    {
        if (_line is null)
            return _low + (_high - _low) * random;

        float place = time * SampledCurve<float>.Steps;
        int step = Math.Clamp((int)place, 0, SampledCurve<float>.Steps - 1);
        float a = _line.Samples[step];
        return a + (_line.Samples[step + 1] - a) * (place - step);
    }

    public static implicit operator EffectValue(float value) => new(value);
}

/// <summary>Curve through a few points. It is read thousands of times a frame, so its values are sampled beforehand.</summary>
internal sealed class SampledCurve<T>
{
    public const int Steps = 32;

    public SampledCurve((float Time, T Value)[] points, Func<T, T, float, T> between)
    {
        Points = points;
        int next = 0;
        for (int i = 0; i <= Steps; i++)
        {
            float time = (float)i / Steps;
            while (next < points.Length && points[next].Time <= time)
                next++;
            if (next == 0 || next == points.Length)
            {
                Samples[i] = points[Math.Max(0, next - 1)].Value;
                continue;
            }

            (float Time, T Value) a = points[next - 1], b = points[next];
            Samples[i] = between(a.Value, b.Value, (time - a.Time) / (b.Time - a.Time));
        }
    }

    public (float Time, T Value)[] Points { get; }
    public T[] Samples { get; } = new T[Steps + 1];
}
