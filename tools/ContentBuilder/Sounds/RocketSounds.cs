namespace Vantrel.ContentBuilder;

/// <summary>Weapons that hiss and hum instead of banging.</summary>
public sealed class RocketSounds(Rand random)
{
    private const int LoopSeconds = 2, Loop = AudioDsp.Rate * LoopSeconds;

    /// <summary>The charge that throws the rocket out of the tube, then the motor, which grows duller as it leaves.</summary>
    public float[] Launch()
    {
        const float seconds = 2.4f;
        const int length = (int)(AudioDsp.Rate * seconds);
        float[] kick = AudioDsp.BandPass(AudioDsp.Noise(random, length), 110, 0.7f).NormalizePeak(1);
        float[] rush = AudioDsp.LowPass(AudioDsp.Noise(random, length), static t => 500 + 4500 * Exp(-t / 0.5f)).NormalizePeak(1);
        float[] sound = [.. Enumerable.Range(0, length).Select(i =>
        {
            float t = (float)i / AudioDsp.Rate;
            return Min(t / 0.002f, 1) * (1.6f * kick[i] * Exp(-t / 0.12f) + rush[i] * (Exp(-t / 0.03f) + Min(t / 0.15f, 1) * Exp(-t / 0.8f))) * (1 - t / seconds);
        })];
        return sound.RemoveDcOffset().NormalizePeak(0.85f);
    }

    public float[] Motor() => Mix((Rush(260, 0.6f), 1), (Rush(1500, 0.5f), 0.7f), flutter: 23, depth: 0.2f);

    public float[] Flame() => Mix((Rush(95, 0.6f), 1), (Rush(700, 0.45f), 0.55f), flutter: 9, depth: 0.35f);

    /// <summary>Two buzzing notes that beat against each other, and air that sizzles.</summary>
    public float[] Beam()
    {
        float[] buzz = [.. Enumerable.Range(0, Loop).Select(static i =>
        {
            float turn = 2 * PI * i / AudioDsp.Rate;
            return Enumerable.Range(1, 7).Sum(overtone => (Sin(turn * 110 * overtone) + Sin(turn * 113 * overtone)) / overtone);
        })];
        return Mix((buzz.NormalizeRms(0.2f), 1), (Rush(5200, 1.2f), 0.25f), flutter: 31, depth: 0.15f);
    }

    private float[] Rush(float frequency, float q) => AudioDsp.BandPassLoop(AudioDsp.Noise(random, Loop), frequency, q).NormalizeRms(0.2f);

    /// <param name="flutter">A whole number of waves in a second, so that the loop has no seam.</param>
    private static float[] Mix((float[] Sound, float Share) low, (float[] Sound, float Share) high, int flutter, float depth) => Enumerable.Range(0, Loop)
        .Select(i => (low.Sound[i] * low.Share + high.Sound[i] * high.Share) * (1 + depth * Sin(2 * PI * flutter * i / AudioDsp.Rate + 2 * Sin(2 * PI * 3 * i / Loop))))
        .ToArray().RemoveDcOffset().NormalizePeak(0.8f);
}
