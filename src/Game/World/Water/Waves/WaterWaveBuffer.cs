namespace Vantrel.Core;

/// <summary>The waves of this frame, the longest first, as shaders and height queries read them.</summary>
public sealed class WaterWaveBuffer
{
    /// <summary>Room for two sets, while the wind turns.</summary>
    public const int Capacity = 2 * WaterWaveSet.WaveCount;

    private const float MinWeight = 0.001f;

    /// <summary>Direction (x, z), wavenumber, phase at the origin.</summary>
    public Vector4[] A { get; } = new Vector4[Capacity];

    /// <summary>Amplitude upwards, amplitude sideways, wavelength, angular frequency.</summary>
    public Vector4[] B { get; } = new Vector4[Capacity];
    public int Count { get; private set; }

    public void Fill(WaterWaveSet current, float currentWeight, WaterWaveSet? previous, float previousWeight, double time, Vector2 origin)
    {
        const int each = WaterWaveSet.WaveCount;
        Count = previous is { IsGenerated: true } && previousWeight > MinWeight ? Capacity : each;
        for (int i = 0, ours = 0, theirs = Capacity - Count; i < Count; i++)
        {
            if (theirs == each || ours < each && current.WavelengthAt(ours) >= previous!.WavelengthAt(theirs))
                current.Pack(ours++, currentWeight, time, origin, out A[i], out B[i]);
            else
                previous!.Pack(theirs++, previousWeight, time, origin, out A[i], out B[i]);
        }

        A.AsSpan(Count).Clear();
        B.AsSpan(Count).Clear();
    }

    public int CountWithWavelengthAbove(float wavelength)
    {
        int count = 0;
        while (count < Count && B[count].Z > wavelength)
            count++;
        return count;
    }

    /// <summary>Slope variance of the waves from this index on. They are not drawn, but make the surface look rougher.</summary>
    public float SlopeVarianceFrom(int from)
    {
        float variance = 0;
        for (int i = from; i < Count; i++)
            variance += A[i].Z * B[i].X * A[i].Z * B[i].X / 2;
        return variance;
    }

    /// <summary>Significant wave height of the first waves alone.</summary>
    public float HeightOfFirst(int count)
    {
        float variance = 0;
        for (int i = 0; i < count; i++)
            variance += B[i].X * B[i].X / 2;
        return 4 * MathF.Sqrt(variance);
    }
}
