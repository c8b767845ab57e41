/*
 * Processes samples a whole vector at a time for the mixer and the limiter. The casts drop an
 * incomplete last vector, so lengths must be multiples of the vector width; 480 and 48 divide by
 * 4, 8 and 16.
 */
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>SIMD functions on blocks of samples.</summary>
internal static class MixMath
{
    /// <summary>Adds a signal with a gain that changes linearly.</summary>
    public static void AddRamp(ReadOnlySpan<float> sound, float from, float to, Span<float> target)
    {
        // The last sample gets one step less than the final gain, so a following ramp can start
        // exactly there: 0 to 1 over 480 samples ends at 479/480.
        float step = (to - from) / target.Length;
        ReadOnlySpan<Vector<float>> sounds = MemoryMarshal.Cast<float, Vector<float>>(sound[..target.Length]);
        Span<Vector<float>> targets = MemoryMarshal.Cast<float, Vector<float>>(target);
        // With 8 lanes, the first vector holds steps 0 to 7, and the stride moves it to 8 to 15.
        Vector<float> gain = new Vector<float>(from) + Vector<float>.Indices * step, stride = new(step * Vector<float>.Count);
        for (int i = 0; i < targets.Length; i++)
        {
            targets[i] += sounds[i] * gain;
            gain += stride;
        }
    }

    /// <summary>Returns the greatest absolute value of a signal.</summary>
    public static float Peak(ReadOnlySpan<float> sound)
    {
        Vector<float> loudest = default;
        foreach (Vector<float> values in MemoryMarshal.Cast<float, Vector<float>>(sound))
            loudest = Vector.Max(loudest, Vector.Abs(values));

        // Each lane holds only its own maximum, so reduce them to one; an empty signal gives 0.
        float peak = 0;
        for (int i = 0; i < Vector<float>.Count; i++)
            peak = MathF.Max(peak, loudest[i]);
        return peak;
    }

    /// <summary>
    /// Not yet a mean: the mixer adds both channels and divides by the sample count.
    /// </summary>
    public static float SumOfSquares(ReadOnlySpan<float> sound)
    {
        Vector<float> sum = default;
        foreach (Vector<float> values in MemoryMarshal.Cast<float, Vector<float>>(sound))
            sum += values * values;
        return Vector.Sum(sum);
    }
}
