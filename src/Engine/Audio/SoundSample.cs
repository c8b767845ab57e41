namespace Vantrel.Engine;

/// <summary>A decoded recording.</summary>
internal sealed class SoundSample
{
    /// <summary>Padding for the interpolation, which reads one sample before the position and two after it.</summary>
    public const int Before = 1, After = 2;

    /// <summary>The samples of each channel: two arrays for stereo, one for mono.</summary>
    public required short[][] Channels { get; init; }
    public required int Length { get; init; }

    /// <summary>Samples per second.</summary>
    public required int Rate { get; init; }

    /// <summary>Memory of the samples.</summary>
    public long Bytes => Channels.Sum(static values => (long)values.Length * sizeof(short));

    /// <param name="interleaved">Interleaved samples of all channels.</param>
    /// <param name="channels">1 or 2.</param>
    /// <param name="rate">Samples per second and channel.</param>
    /// <param name="loops">Pads the end with the beginning, for a seamless loop.</param>
    /// <param name="toMono">Mixes down to mono, for a sound with a position.</param>
    public static SoundSample From(ReadOnlySpan<short> interleaved, int channels, int rate, bool loops, bool toMono)
    {
        int length = interleaved.Length / channels;
        short[][] made = new short[toMono ? 1 : channels][];
        for (int channel = 0; channel < made.Length; channel++)
        {
            short[] values = made[channel] = new short[Before + length + After];
            Span<short> sound = values.AsSpan(Before, length);
            if (channels == 1)
                interleaved.CopyTo(sound);
            else
                Take(interleaved, channel, toMono, sound);

            if (loops)
            {
                values[0] = values[length];
                for (int i = 0; i < After; i++)
                    values[Before + length + i] = values[Before + i % length];
            }
        }

        return new SoundSample { Channels = made, Length = length, Rate = rate };
    }

    /// <summary>Copies one channel, or the mean of both.</summary>
    private static void Take(ReadOnlySpan<short> pairs, int channel, bool toMono, Span<short> sound)
    {
        int other = toMono ? 1 - channel : channel;
        for (int i = 0; i < sound.Length; i++)
            sound[i] = (short)((pairs[2 * i + channel] + pairs[2 * i + other]) / 2);
    }
}
