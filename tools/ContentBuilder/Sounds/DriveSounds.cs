namespace Vantrel.ContentBuilder;

/// <summary>Sounds of drives other than pistons and tracks: turbines, hulls in the water, tyres and legs.</summary>
public sealed class DriveSounds(Rand random)
{
    private const int LoopLength = AudioDsp.Rate * 2;

    /// <summary>The whine of the blades over the rush of the air, at full speed. Whole turns in the loop keep its seam silent.</summary>
    public float[] Turbine()
    {
        float[] rush = Looped(520, 0.6f), hiss = Looped(3400, 1.2f), rumble = Looped(90, 0.8f);
        return Loop((i, turn) =>
            0.5f * rush[i] + 0.22f * hiss[i] + 0.45f * rumble[i] + 0.3f * Sin(turn * 4400 + 2 * Sin(turn * 9)) + 0.14f * Sin(turn * 6630) + 0.12f * Sin(turn * 1460));
    }

    /// <summary>A turbine that winds up from silence to idling.</summary>
    public float[] TurbineStarting()
    {
        const float seconds = 2.6f;
        float[] air = AudioDsp.LowPass(AudioDsp.Noise(random, (int)(seconds * AudioDsp.Rate)), _ => 900).NormalizeRms(1);
        return Once(seconds, (i, t) => (0.4f * air[i] * t / seconds + 0.5f * Sin(Tau * (120 * t + 230 * t * t))) * Noise.SmoothStep(0, 0.5f, t)
            * (1 - Noise.SmoothStep(seconds - 0.7f, seconds, t)));
    }

    /// <summary>Water along a hull, in surges. They differ for a good while, or the loop would sound like a pump.</summary>
    public float[] Wash()
    {
        const int length = 7 * LoopLength;
        float[] body = Looped(380, 0.5f, length), spray = Looped(2600, 0.6f, length);
        return Loop((i, turn) =>
            0.6f * body[i] * (1 + 0.12f * (Sin(turn * 7) + Sin(turn * 11 + 2) + Sin(turn * 19 + 4))) +
            0.35f * spray[i] * (1 + 0.2f * (Sin(turn * 9 + 1) + Sin(turn * 17 + 3) + Sin(turn * 28 + 5))), length);
    }

    /// <summary>The hum of coarse treads.</summary>
    public float[] Tyres()
    {
        float[] roll = Looped(210, 1.2f), grit = Looped(1100, 0.7f);
        return Loop((i, turn) => 0.6f * roll[i] * (1 + 0.35f * Sin(turn * 150)) + 0.15f * grit[i]);
    }

    /// <summary>A step of a walker: tons of steel come down and ring, and the rams take up the weight.</summary>
    public float[] Step()
    {
        const float seconds = 0.7f;
        float pitch = random.Range(44f, 54f);
        float[] noise = AudioDsp.Noise(random, (int)(seconds * AudioDsp.Rate));
        float[] earth = AudioDsp.BandPass(noise, 160, 0.7f).NormalizeRms(1), clank = AudioDsp.BandPass(noise, pitch * 17, 9).NormalizeRms(1),
            ram = AudioDsp.BandPass(noise, 3000, 1).NormalizeRms(1);
        return Once(seconds, (i, t) =>
            (1.4f * Sin(Tau * pitch * t) * Exp(-t * 11) + 1.5f * earth[i] * Exp(-t * 13) + 0.8f * clank[i] * Exp(-t * 18) + 0.07f * ram[i] * Noise.SmoothStep(0.1f, 0.25f, t)) *
            Noise.SmoothStep(0, 0.003f, t) * (1 - Noise.SmoothStep(0.3f, seconds, t)));
    }

    private float[] Looped(float frequency, float q, int length = LoopLength) => AudioDsp.BandPassNormalized(AudioDsp.Noise(random, length), frequency, q);

    /// <param name="at">Value for the number of a sample and an angle that goes round once in the loop.</param>
    private static float[] Loop(Func<int, float, float> at, int length = LoopLength) =>
        Enumerable.Range(0, length).Select(i => Tanh(0.5f * at(i, Tau * i / length))).ToArray().RemoveDcOffset().NormalizePeak(0.75f);

    /// <param name="at">Value for the number of a sample and its time.</param>
    private static float[] Once(float seconds, Func<int, float, float> at) =>
        Enumerable.Range(0, (int)(seconds * AudioDsp.Rate)).Select(i => Tanh(0.6f * at(i, i / (float)AudioDsp.Rate))).ToArray().RemoveDcOffset().NormalizePeak(0.85f);
}
