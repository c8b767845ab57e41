namespace Vantrel.ContentBuilder;

/// <summary>Rain, wind, thunder, and the animals of the fields by day and by night.</summary>
public sealed class WeatherSounds(Rand random)
{
    private const int Seconds = 8, Length = AudioDsp.Rate * Seconds;

    /// <summary>A loop with a different take for each ear, so that it is heard all around.</summary>
    public static SoundLayerSource Bed(string name, Func<WeatherSounds, float[]> make, params SoundCurve[] curves) =>
        new(name, [make(new WeatherSounds(new Rand(21)))], Loops: true) { Right = make(new WeatherSounds(new Rand(22))), Curves = curves };

    /// <summary>Single drops over a hiss. Many of them merge into a roar.</summary>
    public float[] Rain(int dropsASecond, float roar)
    {
        float[] drops = new float[Length];
        for (int drop = 0; drop < dropsASecond * Seconds; drop++)
        {
            float pitch = random.Range(900f, 5200f), power = Pow(random.Value(), 4);
            Add(drops, random.Range(0, Length), 0.012f, t => power * Exp(-t * 520) * Sin(2 * PI * pitch * t));
        }

        return Mix(0.11f, (drops, 0.55f), (Band(4200, 0.5f), 0.6f), (Band(700, 0.4f), roar));
    }

    /// <summary>A rush that swells and sinks, with a howl on top of each gust.</summary>
    /// <param name="seconds">Long, and different for each wind, so that players do not recognise a gust.</param>
    public float[] Wind(float howl, int seconds)
    {
        float shift = random.Range(0f, 0.8f);
        float[] rush = Band(170, 0.6f, seconds), low = Band(430, 9, seconds), high = Band(690, 12, seconds), hiss = Band(1900, 0.6f, seconds);
        for (int i = 0; i < rush.Length; i++)
        {
            float turn = 2 * PI * i / rush.Length, gust = 0.72f + 0.13f * Sin(2 * turn + shift) + 0.1f * Sin(3 * turn + 2 * shift + 1) + 0.05f * Sin(7 * turn + 2);
            (rush[i], low[i], high[i], hiss[i]) = (rush[i] * gust, low[i] * gust * gust, high[i] * Pow(gust, 5), hiss[i] * Pow(gust, 3));
        }

        return Mix(0.12f, (rush, 1), (low, howl), (high, howl * 0.6f), (hiss, 0.2f + 0.3f * howl));
    }

    public float[] Birds()
    {
        // Long enough that players do not recognise a phrase when it comes again. The loop's seam cuts no phrase in two.
        const int rounds = 5;
        float[] song = new float[Length * rounds];
        for (int phrase = 0; phrase < 4.5f * rounds; phrase++)
        {
            int start = random.Range(0, song.Length - 2 * AudioDsp.Rate);
            float pitch = random.Range(2400f, 4600f), sweep = random.Range(-9000f, 9000f), note = random.Range(0.05f, 0.12f), power = random.Range(0.25f, 1f);
            for (int notes = random.Range(3, 8); notes > 0; notes--, start += (int)(note * 1.5f * AudioDsp.Rate), pitch *= random.Range(0.92f, 1.06f))
                Add(song, start, note, t => power * Pow(Sin(PI * t / note), 2) * Sin(2 * PI * (pitch + sweep * t / 2) * t));
        }

        return Mix(0.05f, (song, 1), (Band(1100, 0.5f, Seconds * rounds), 0.25f));
    }

    public float[] Crickets()
    {
        const float Pulse = 0.03f;
        float[] chirps = new float[Length];
        for (int cricket = 0; cricket < 4; cricket++)
        {
            int count = random.Range(14, 24), first = random.Range(0, Length);
            float pitch = random.Range(3900f, 4800f), power = random.Range(0.3f, 1f);
            for (int chirp = 0; chirp < count; chirp++)
                Add(chirps, first + chirp * Length / count, 4 * Pulse, t => power * Pow(Sin(PI * t / Pulse), 4) * Sin(2 * PI * pitch * t));
        }

        return Mix(0.04f, (chirps, 1), (Band(500, 0.5f), 0.3f));
    }

    /// <summary>A crack, and then more cracks from ever more distant parts of the bolt, each of them lower.</summary>
    public float[] Thunder()
    {
        float[] swell = new float[Length];
        for (int clap = 0; clap < 22; clap++)
        {
            float start = clap == 0 ? 0 : 4.5f * Pow(random.Value(), 1.6f), power = random.Range(0.3f, 1f) * Exp(-start * 0.3f), fall = random.Range(2.2f, 7f);
            Add(swell, (int)(start * AudioDsp.Rate), 3, t => power * (1 - Exp(-t * 45)) * Exp(-t * fall) * (1 - t / 3));
        }

        float[] rumble = AudioDsp.LowPass(AudioDsp.Noise(random, Length), static t => 95 + 900 * Exp(-t * 2.2f));
        return AudioDsp.BandPass([.. rumble.Select((value, i) => value * swell[i] * (1 + 2f * i / Length))], 130, 0.25f).NormalizePeak(0.9f);
    }

    /// <summary>Adds a sound to a loop. The part beyond the end continues at the beginning.</summary>
    private static void Add(float[] loop, int start, float seconds, Func<float, float> valueAt)
    {
        for (int i = 0; i < seconds * AudioDsp.Rate; i++)
            loop[(start + i) % loop.Length] += valueAt(i / (float)AudioDsp.Rate);
    }

    private static float[] Mix(float loudness, params (float[] Sound, float Share)[] parts)
    {
        float[] sum = new float[parts[0].Sound.Length];
        foreach ((float[] sound, float share) in parts)
        {
            float[] even = sound.NormalizeRms(share);
            for (int i = 0; i < sum.Length; i++)
                sum[i] += even[i];
        }

        return [.. sum.RemoveDcOffset().NormalizeRms(loudness).Select(static value => 0.95f * Tanh(value))];
    }

    private float[] Band(float frequency, float q, int seconds = Seconds) => AudioDsp.BandPassLoop(AudioDsp.Noise(random, AudioDsp.Rate * seconds), frequency, q);
}
