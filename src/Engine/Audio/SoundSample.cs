namespace Vantrel.Engine;

/// <summary>A recording, ready to be mixed.</summary>
internal sealed class SoundSample
{
    /// <summary>The mixer looks at one value before and two after the place where it reads.</summary>
    public const int Before = 1, After = 2;

    /// <summary>One array for each loudspeaker, or a single one.</summary>
    public required short[][] Channels { get; init; }
    public required int Length { get; init; }

    /// <summary>Values a second.</summary>
    public required int Rate { get; init; }

    /// <param name="interleaved">The values of all channels in turn.</param>
    /// <param name="channels">1 or 2.</param>
    /// <param name="rate">Values a second of one channel.</param>
    /// <param name="loops">Its end joins its beginning.</param>
    /// <param name="toMono">It will come from a place, not from both loudspeakers.</param>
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

    /// <summary>One channel of two, or what lies between them.</summary>
    private static void Take(ReadOnlySpan<short> pairs, int channel, bool toMono, Span<short> sound)
    {
        int other = toMono ? 1 - channel : channel;
        for (int i = 0; i < sound.Length; i++)
            sound[i] = (short)((pairs[2 * i + channel] + pairs[2 * i + other]) / 2);
    }
}
