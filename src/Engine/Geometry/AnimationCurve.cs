namespace Vantrel.Engine;

/// <summary>Cubic Hermite spline through a few points: torque over speed, brightness over time.</summary>
public sealed class AnimationCurve
{
    /// <summary>In rising order of their times. Before the first and after the last one the curve is level.</summary>
    public List<CurveKey> Keys = [];

    public AnimationCurve() { }

    public AnimationCurve(params IEnumerable<CurveKey> keys) => Keys = [.. keys];

    /// <summary>A straight line between two points.</summary>
    public static AnimationCurve Line(float fromTime, float fromValue, float toTime, float toValue)
    {
        float slope = toTime > fromTime ? (toValue - fromValue) / (toTime - fromTime) : 0;
        return new AnimationCurve(new CurveKey(fromTime, fromValue, slope, slope), new CurveKey(toTime, toValue, slope, slope));
    }

    /// <summary>Ease in and out: the curve is level at both points.</summary>
    public static AnimationCurve Ease(float fromTime, float fromValue, float toTime, float toValue) =>
        new(new CurveKey(fromTime, fromValue), new CurveKey(toTime, toValue));

    public float Evaluate(float time)
    {
        if (Keys.Count == 0)
            return 0;
        if (time <= Keys[0].Time)
            return Keys[0].Value;

        for (int i = 1; i < Keys.Count; i++)
        {
            if (time < Keys[i].Time)
                return Between(Keys[i - 1], Keys[i], time);
        }

        return Keys[^1].Value;
    }

    private static float Between(CurveKey a, CurveKey b, float time)
    {
        float span = b.Time - a.Time;
        float t = (time - a.Time) / span;
        float t2 = t * t, t3 = t2 * t;
        return (2 * t3 - 3 * t2 + 1) * a.Value + (t3 - 2 * t2 + t) * span * a.SlopeOut +
               (3 * t2 - 2 * t3) * b.Value + (t3 - t2) * span * b.SlopeIn;
    }
}

/// <summary>A point of a curve, with the slopes before and after it.</summary>
public struct CurveKey(float time, float value, float slopeIn = 0, float slopeOut = 0)
{
    public float Time = time;
    public float Value = value;
    public float SlopeIn = slopeIn;
    public float SlopeOut = slopeOut;
}
