namespace Vantrel.Engine;

/// <summary>Easing functions, and values that follow others smoothly.</summary>
public static class Smoothing
{
    /// <summary>Progress of a change after a fraction of its time, with a gentle start and end.</summary>
    public static float SmoothStep(float fraction)
    {
        fraction = Math.Clamp(fraction, 0, 1);
        return fraction * fraction * (3 - 2 * fraction);
    }

    /// <summary>
    /// Critically damped spring (Lowe, Game Programming Gems 4, 1.10): moves towards the target and never swings past it.
    /// </summary>
    /// <param name="value">Present value.</param>
    /// <param name="target">Value to reach.</param>
    /// <param name="velocity">Speed of the value between two calls; the caller keeps it.</param>
    /// <param name="seconds">About how long the value lags behind a moving target.</param>
    /// <param name="dt">Seconds since the last call.</param>
    /// <param name="maxSpeed">Greatest speed of the value.</param>
    public static float SmoothDamp(float value, float target, ref float velocity, float seconds, float dt, float maxSpeed = float.PositiveInfinity)
    {
        seconds = MathF.Max(0.0001f, seconds);
        float rate = 2 / seconds;
        float x = rate * dt;
        // Close to exp(-x), and stable for any time step.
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
