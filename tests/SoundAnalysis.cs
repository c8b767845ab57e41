using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>Measures recorded sound, for tests.</summary>
public static class SoundAnalysis
{
    /// <summary>One channel of a stereo recording.</summary>
    /// <param name="sound">Left and right in turn.</param>
    /// <param name="side">0 for the left ear, 1 for the right one.</param>
    /// <param name="from">Seconds from its start.</param>
    /// <param name="to">Where the part ends; the end of the recording if it is left out.</param>
    public static float[] Ear(this IReadOnlyList<float> sound, int side, double from = 0, double to = double.MaxValue)
    {
        int start = (int)(from * Mixer.Rate), end = (int)Math.Min(to * Mixer.Rate, sound.Count / 2);
        return [.. Enumerable.Range(start, Math.Max(0, end - start)).Select(i => sound[2 * i + side])];
    }

    /// <summary>Root mean square: 0.707 for a tone at full amplitude.</summary>
    public static float Level(float[] ear) => ear.Length == 0 ? 0 : MathF.Sqrt(ear.Average(static value => value * value));

    public static float Decibels(float level) => 20 * MathF.Log10(level + 1e-9f);

    public static float Peak(float[] ear) => ear.Length == 0 ? 0 : ear.Max(MathF.Abs);

    /// <summary>Amplitude of a single frequency: one DFT bin under a Hann window. 1 for a tone at full amplitude.</summary>
    public static float Tone(float[] ear, float frequency)
    {
        double real = 0, imaginary = 0, weight = 0;
        for (int i = 0; i < ear.Length; i++)
        {
            // Hann window: without it, neighbouring tones would leak into this one.
            double window = 0.5 - 0.5 * Math.Cos(2 * Math.PI * (i + 0.5) / ear.Length), turn = 2 * Math.PI * frequency * i / Mixer.Rate;
            real += ear[i] * window * Math.Cos(turn);
            imaginary += ear[i] * window * Math.Sin(turn);
            weight += window;
        }

        return (float)(2 * Math.Sqrt(real * real + imaginary * imaginary) / weight);
    }

    /// <summary>The frequency of the strongest tone in a range.</summary>
    public static float StrongestTone(float[] ear, float from, float to, float step = 0.5f) =>
        Enumerable.Range(0, (int)((to - from) / step) + 1).Select(i => from + i * step).AsParallel().MaxBy(frequency => Tone(ear, frequency));
}
