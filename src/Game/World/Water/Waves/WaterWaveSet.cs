namespace Vantrel.Core;

/// <summary>
/// Sixteen waves that represent a whole sea: one for each band of wavelengths, with its amplitude from the JONSWAP spectrum for
/// the wind. With the same tuning, the same seed and wind give the same waves.
/// </summary>
public sealed class WaterWaveSet
{
    public const int WaveCount = 16;
    public const float Gravity = 9.81f;
    private const int SpreadBins = 64;

    private readonly Wave[] _waves = new Wave[WaveCount];
    private readonly float[] _spreadCdf = new float[SpreadBins + 1];

    /// <summary>The wind direction that the waves spread around.</summary>
    public Vector2 BaseWindDirection { get; private set; } = Vector2.UnitX;

    /// <summary>The mean of the highest third of the waves, from trough to crest.</summary>
    public float SignificantWaveHeight { get; private set; }
    public bool IsGenerated { get; private set; }

    /// <summary>Length of a wave in metres. The first wave is the longest.</summary>
    public float WavelengthAt(int index) => _waves[index].wavelength;

    public void Generate(int seed, Vector2 windDirection, float windSpeed, WaterTuning tuning)
    {
        var random = new Xorshift(seed);
        BaseWindDirection = windDirection.LengthSquared() > WaterGerstner.Tiny ? Vector2.Normalize(windDirection) : Vector2.UnitX;
        float windAngle = MathF.Atan2(BaseWindDirection.Y, BaseWindDirection.X);
        float shortest = float.MaxNumber(tuning.minWavelength, 0.5f), ratio = float.MaxNumber(tuning.maxWavelength, 2 * shortest) / shortest;
        float peak = PeakFrequency(SpectrumWindSpeed(windSpeed, tuning), tuning);
        for (int band = 0; band < WaveCount; band++)
        {
            float low = (float)(shortest * Math.Pow(ratio, (double)band / WaveCount)), high = (float)(shortest * Math.Pow(ratio, (band + 1.0) / WaveCount));
            float wavelength = low * MathF.Pow(high / low, random.Next(0.05f, 0.95f)), k = MathF.Tau / wavelength, omega = MathF.Sqrt(Gravity * k);
            float angle = windAngle + SampleSpread(Spreading(omega, peak, tuning.directionalSpread), random.Next(0, 1));

            // Bands do not overlap, so filling from the end sorts them.
            _waves[^(band + 1)] = new Wave(new Vector2(MathF.Cos(angle), MathF.Sin(angle)), k, omega, wavelength, random.Next(0, MathF.Tau), MathF.Tau / high, MathF.Tau / low);
        }

        IsGenerated = true;
        UpdateAmplitudes(windSpeed, tuning);
    }

    /// <summary>Computes the amplitudes of the waves for this wind speed.</summary>
    public void UpdateAmplitudes(float windSpeed, WaterTuning tuning)
    {
        float wind = SpectrumWindSpeed(windSpeed, tuning), peak = PeakFrequency(wind, tuning), alpha = PhillipsAlpha(wind, tuning);
        float gamma = float.MaxNumber(tuning.peakEnhancement, 1), variance = 0, steepness = 0;
        foreach (ref Wave wave in _waves.AsSpan())
        {
            wave.amplitude = MathF.Sqrt(MathF.Max(2 * SpectrumK(wave.k, peak, alpha, gamma) * (wave.kHigh - wave.kLow), 0));
            variance += wave.amplitude * wave.amplitude / 2;
            steepness += wave.k * wave.amplitude;
        }

        float height = 4 * MathF.Sqrt(variance), cap = MathF.Max(tuning.maxSignificantWaveHeight, 0.05f), scale = height > cap ? cap / height : 1;
        SignificantWaveHeight = MathF.Min(height, cap);

        // Limits the horizontal displacement, so that the surface never folds over.
        float chop = MathF.Min(1 / MathF.Max(steepness * scale, 1e-4f), 1) * Math.Clamp(tuning.choppiness, 0, 1);
        foreach (ref Wave wave in _waves.AsSpan())
        {
            wave.amplitude *= scale;
            wave.chopAmplitude = chop * wave.amplitude;
        }
    }

    /// <summary>
    /// Writes a wave in the form of <see cref="WaterWaveBuffer"/>. Time and origin are part of the phase, so that
    /// shaders only need small numbers.
    /// </summary>
    public void Pack(int index, float weight, double time, Vector2 origin, out Vector4 a, out Vector4 b)
    {
        ref readonly Wave wave = ref _waves[index];
        double phase = (wave.phase - wave.omega * time + wave.k * ((double)origin.X * wave.dir.X + (double)origin.Y * wave.dir.Y)) % Math.Tau;
        a = new Vector4(wave.dir, wave.k, (float)(phase < 0 ? phase + Math.Tau : phase));
        b = new Vector4(wave.amplitude * weight, wave.chopAmplitude * weight, wave.wavelength, wave.omega);
    }

    /// <summary>The wind speed for the spectrum. Its minimum keeps the sea from looking like a mirror.</summary>
    public static float SpectrumWindSpeed(float windSpeed, WaterTuning tuning) => float.MaxNumber(tuning.minWindSpeed, tuning.windToWaveScale * windSpeed);

    public static float PeakFrequency(float wind, WaterTuning tuning) => 22 * MathF.Cbrt(Gravity * Gravity / (Fetch(tuning) * wind));

    public static float PhillipsAlpha(float wind, WaterTuning tuning) => 0.076f * MathF.Pow(wind * wind / (Fetch(tuning) * Gravity), 0.22f);

    /// <summary>Spectral density by wavenumber.</summary>
    public static float SpectrumK(float k, float peak, float alpha, float gamma)
    {
        float omega = MathF.Sqrt(Gravity * k), sigma = omega <= peak ? 0.07f : 0.09f;
        float nearPeak = MathF.Exp(-(omega - peak) * (omega - peak) / (2 * sigma * sigma * peak * peak));
        float density = alpha * Gravity * Gravity / MathF.Pow(omega, 5) * MathF.Exp(-1.25f * MathF.Pow(peak / omega, 4)) * MathF.Pow(gamma, nearPeak);
        return density * Gravity / (2 * omega);
    }

    /// <summary>Exponent of the cos²ˢ directional spreading: the waves at the peak of the spectrum keep closest to the wind.</summary>
    public static float Spreading(float omega, float peak, float atPeak) =>
        MathF.Max(float.MinNumber(atPeak * MathF.Pow(omega / peak, omega < peak ? 5 : -2.5f), 20), 1);

    /// <summary>Angle to the wind in radians, by inverse transform sampling.</summary>
    /// <param name="draw">From 0 to 1.</param>
    public float SampleSpread(float spreading, float draw)
    {
        const float bin = MathF.Tau / SpreadBins;
        for (int i = 0; i < SpreadBins; i++)
            _spreadCdf[i + 1] = _spreadCdf[i] + MathF.Pow(MathF.Max(MathF.Cos(((i + 0.5f) * bin - MathF.PI) / 2), 0), 2 * spreading);

        float drawn = draw * _spreadCdf[^1];
        for (int i = 0; i < SpreadBins; i++)
        {
            if (drawn <= _spreadCdf[i + 1])
                return (i + (drawn - _spreadCdf[i]) / MathF.Max(_spreadCdf[i + 1] - _spreadCdf[i], 1e-6f)) * bin - MathF.PI;
        }

        return 0;
    }

    private static float Fetch(WaterTuning tuning) => float.MaxNumber(tuning.fetchKm * 1000, 1000);

    /// <param name="kLow">With <paramref name="kHigh"/>, the band that the wave represents.</param>
    private record struct Wave(Vector2 dir, float k, float omega, float wavelength, float phase, float kLow, float kHigh)
    {
        public float amplitude, chopAmplitude;
    }

    /// <summary>A random generator of its own: the sea must not change the random numbers of a battle.</summary>
    private struct Xorshift(int seed)
    {
        private uint _state = Stepped(Math.Max(1, unchecked((uint)seed * 2654435761 + 2654435769)));

        public float Next(float from, float to)
        {
            float draw = BitConverter.UInt32BitsToSingle(_state >> 9 | 0x3F800000) - 1;
            _state = Stepped(_state);
            return from + draw * (to - from);
        }

        private static uint Stepped(uint state)
        {
            state ^= state << 13;
            state ^= state >> 17;
            return state ^ state << 5;
        }
    }
}
