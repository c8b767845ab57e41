namespace Vantrel.Engine;

/// <summary>Values that follow others without a jolt.</summary>
public static class Smoothing
{
    /// <summary>How far a change has come at a share of its time, if it begins and ends gently.</summary>
    public static float SmoothStep(float fraction)
    {
        fraction = Math.Clamp(fraction, 0, 1);
        return fraction * fraction * (3 - 2 * fraction);
    }

    /// <summary>Moves towards the target like a spring that never swings past it.</summary>
    /// <param name="value">Where it is.</param>
    /// <param name="target">Where it shall be.</param>
    /// <param name="velocity">What the spring remembers between two calls; the caller keeps it.</param>
    /// <param name="seconds">How long it takes to get there, roughly.</param>
    /// <param name="dt">Seconds since the last call.</param>
    /// <param name="maxSpeed">It is never faster than this.</param>
    public static float SmoothDamp(float value, float target, ref float velocity, float seconds, float dt, float maxSpeed = float.PositiveInfinity)
    {
        seconds = MathF.Max(0.0001f, seconds);
        float rate = 2 / seconds;
        float x = rate * dt;
        // Close to the exponential, and always stable.
        float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);

        float maxOffset = maxSpeed * seconds;
        float offset = Math.Clamp(value - target, -maxOffset, maxOffset);
        float step = (velocity + rate * offset) * dt;
        velocity = (velocity - rate * step) * decay;
        float result = value - offset + (offset + step) * decay;
        if (target - value > 0 != result > target)
            return result;

        velocity = 0;
        return target;
    }
}
