namespace Vantrel.Engine;

/// <summary>Values that follow others without a jolt.</summary>
public static class Smoothing
{
    /// <summary>How far a change has come at a share of its time, if it begins and ends gently.</summary>
    public static float Step(float share)
    {
        share = Math.Clamp(share, 0, 1);
        return share * share * (3 - 2 * share);
    }

    /// <summary>Moves towards the target like a spring that never swings past it.</summary>
    /// <param name="value">Where it is.</param>
    /// <param name="target">Where it shall be.</param>
    /// <param name="velocity">What the spring remembers between two calls; the caller keeps it.</param>
    /// <param name="seconds">How long it takes to get there, roughly.</param>
    /// <param name="dt">Seconds since the last call.</param>
    /// <param name="maxSpeed">It is never faster than this.</param>
    public static float Damp(float value, float target, ref float velocity, float seconds, float dt, float maxSpeed = float.PositiveInfinity)
    {
        seconds = MathF.Max(0.0001f, seconds);
        float rate = 2 / seconds;
        float share = rate * dt;
        // Close to the exponential, and always stable.
        float decay = 1 / (1 + share + 0.48f * share * share + 0.235f * share * share * share);

        float reach = maxSpeed * seconds;
        float way = Math.Clamp(value - target, -reach, reach);
        float step = (velocity + rate * way) * dt;
        velocity = (velocity - rate * step) * decay;
        float result = value - way + (way + step) * decay;
        if (target - value > 0 != result > target)
            return result;

        velocity = 0;
        return target;
    }
}
