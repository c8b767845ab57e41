using System.Buffers.Binary;
using System.Runtime.InteropServices;
using NVorbis;

namespace Vantrel.Engine;

/// <summary>Decodes recordings: WAV with 16 bits, and OGG. Throws a <see cref="BadDataException"/> for anything wrong with a file.</summary>
internal static class SoundFiles
{
    private const int MinSampleRate = 8000, MaxSampleRate = 192_000;

    /// <summary>
    /// Limit on the length of an OGG recording, since a small file can hold hours of silence. No sound of the game is longer than this.
    /// </summary>
    private const int MaxSeconds = 15 * 60;

    /// <summary>With more samples a second, a recording must be shorter, so that it takes no more memory.</summary>
    private const int MaxRateAtFullLength = 48_000;

    public static SoundSample Read(byte[] file, bool loops, bool toMono) =>
        file.AsSpan().StartsWith("OggS"u8) ? ReadOgg(file, loops, toMono) : ReadWav(file, loops, toMono);

    private static SoundSample ReadWav(ReadOnlySpan<byte> file, bool loops, bool toMono)
    {
        if (file.Length < 12 || !file.StartsWith("RIFF"u8) || !file[8..12].SequenceEqual("WAVE"u8))
            throw new BadDataException("this is neither a WAV nor an OGG file");

        int channels = 0, rate = 0;
        for (ReadOnlySpan<byte> rest = file[12..]; rest.Length >= 8;)
        {
            uint length = BinaryPrimitives.ReadUInt32LittleEndian(rest[4..]);
            if (length > rest.Length - 8)
                throw new BadDataException("the WAV file ends too early");

            ReadOnlySpan<byte> part = rest.Slice(8, (int)length);
            if (rest.StartsWith("fmt "u8) && part.Length >= 16)
            {
                (channels, rate) = (BinaryPrimitives.ReadUInt16LittleEndian(part[2..]), BinaryPrimitives.ReadInt32LittleEndian(part[4..]));
                if (BinaryPrimitives.ReadUInt16LittleEndian(part) != 1 || BinaryPrimitives.ReadUInt16LittleEndian(part[14..]) != 16)
                    throw new BadDataException("only plain WAV files with 16 bits can be played");
            }
            else if (rest.StartsWith("data"u8))
            {
                return Sample(MemoryMarshal.Cast<byte, short>(part), channels, rate, loops, toMono);
            }

            // RIFF chunks start at even offsets.
            rest = rest[Math.Min(rest.Length, 8 + (int)length + (int)(length & 1))..];
        }

        throw new BadDataException("the WAV file holds no sound");
    }

    private static SoundSample ReadOgg(byte[] file, bool loops, bool toMono)
    {
        try
        {
            var packets = new VorbisPackets(file);
            using var decoder = new StreamDecoder(packets);
            CheckFormat(decoder.Channels, decoder.SampleRate);

            long maxSamples = (long)MaxSeconds * Math.Min(decoder.SampleRate, MaxRateAtFullLength);
            var values = new List<short>();
            float[] piece = new float[4096 * decoder.Channels];
            for (int count; (count = decoder.Read(piece, 0, piece.Length)) > 0;)
            {
                if (values.Count > maxSamples * decoder.Channels)
                    throw new BadDataException($"the sound is longer than {maxSamples / 60f / decoder.SampleRate} minutes");
                foreach (float value in piece.AsSpan(0, count))
                    values.Add((short)(value * short.MaxValue));
            }

            // Cut off what the encoder added to fill the last packet. A position that leaves nothing is wrong.
            long excess = (decoder.SamplePosition - packets.End) * decoder.Channels;
            ReadOnlySpan<short> sound = CollectionsMarshal.AsSpan(values);
            if (packets.End >= 0 && excess > 0 && excess < sound.Length)
                sound = sound[..^(int)excess];
            return Sample(sound, decoder.Channels, decoder.SampleRate, loops, toMono);
        }
        catch (Exception e) when (e is not BadDataException)
        {
            throw new BadDataException($"the OGG file is damaged: {e.Message}", e);
        }
    }

    private static SoundSample Sample(ReadOnlySpan<short> values, int channels, int rate, bool loops, bool toMono)
    {
        CheckFormat(channels, rate);
        if (values.Length < channels)
            throw new BadDataException("the file holds no sound");
        return SoundSample.From(values, channels, rate, loops, toMono);
    }

    private static void CheckFormat(int channels, int rate)
    {
        if (channels is not (1 or 2) || rate is < MinSampleRate or > MaxSampleRate)
            throw new BadDataException($"a sound needs one or two channels and {MinSampleRate} to {MaxSampleRate} values a second, not {channels} and {rate}");
    }
}
