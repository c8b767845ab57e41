/*
 * Checks how SoundFiles reads WAV and Ogg Vorbis data: channels, sample rate, length, and the
 * errors for damaged headers. WAV input comes from SoundRig, Ogg input from the encoder in Ogg.
 * Two tests then overwrite bytes of the finished Ogg file, and one plays it through a SoundRig to
 * hear the result.
 */
using System.Buffers.Binary;
using OggVorbisEncoder;
using Vantrel.Engine;
using Vantrel.Protocol;
using Xunit;

namespace Vantrel.Tests;

public sealed class SoundFilesTests
{
    /// <summary>
    /// Differs from the mixer's 48000, so that the reader or the mixer has to convert.
    /// </summary>
    private const int Rate = 44100;

    [Fact]
    public void Stereo_files_fill_both_ears_and_are_one_when_they_come_from_a_place()
    {
        byte[] file = SoundRig.Wav(static _ => 0.25f, 0.1f, channels: 2).Content;
        SoundSample music = SoundFiles.Read(file, loops: false, toMono: false), thing = SoundFiles.Read(file, loops: false, toMono: true);
        Assert.Equal((2, 4800), (music.Channels.Length, music.Length));
        // 32767 * 0.25 is cut to 8191. Mono must be the mean of the two equal channels, since
        // their sum would be twice that.
        Assert.Equal(8191, Assert.Single(thing.Channels)[100]);
    }

    [Fact]
    public void Ogg_files_are_heard_at_their_own_rate()
    {
        var file = new FileAsset(Ogg(static t => 0.5f * MathF.Sin(2 * MathF.PI * 500 * t), 1)) { Name = "tone" };
        using var rig = new SoundRig(new SoundEvent { Guid = "tone", FarDistance = 0, Layers = [new SoundLayer { Samples = [file] }] });
        rig.Start("tone");
        float[] heard = rig.Run(1.2f).Ear(1);
        // Played at the mixer's rate without conversion, the tone would be 500 * 48000 / 44100,
        // about 544 Hz.
        Assert.Equal(500, SoundAnalysis.StrongestTone(heard, 400, 800, 2));
        Assert.Equal(0.35f, SoundAnalysis.Tone(heard[(Mixer.Rate / 10)..(Mixer.Rate / 2)], 500), 0.02f);
        // The file lasts one second, so the last tenth of the 1.2 recorded must be silent.
        Assert.Equal(0, SoundAnalysis.Peak(heard[^(Mixer.Rate / 10)..]), 0.001f);
    }

    [Theory]
    [InlineData(43000, 43000)]
    [InlineData(30000, 30000)]   // before the last packet, as some programs leave it when they cut a sound
    [InlineData(99999, 43584)]
    [InlineData(0, 43584)]
    [InlineData(-1, 43584)]
    public void Ogg_files_end_where_their_last_page_says(long position, int length)
    {
        byte[] file = Ogg(static t => t, 1);
        // An Ogg page header holds its end position, 64 bits long, at offset 6. A position inside
        // the sound shortens it; 99999, 0 and -1 leave the 43584 samples that were decoded.
        BinaryPrimitives.WriteInt64LittleEndian(file.AsSpan(file.AsSpan().LastIndexOf("OggS"u8) + 6), position);
        Assert.Equal(length, SoundFiles.Read(file, loops: false, toMono: false).Length);
    }

    [Theory]
    [InlineData("its header ends too early", new byte[] { 0x42, 0x43, 0x56, 1, 0, 200, 0, 0, 1 })]
    [InlineData("its codebooks are too large", new byte[] { 0x42, 0x43, 0x56, 1, 0, 0, 0, 16, 1 })]
    [InlineData("its codebooks are too large", new byte[] { 0x42, 0x43, 0x56, 0, 0, 200, 0, 0, 1 })]
    public void Ogg_headers_cannot_claim_more_than_they_have(string error, byte[] codebook)
    {
        byte[] file = Ogg(static t => t, 0.1f);
        // Skips the seven bytes of the packet's signature and the count behind it, to reach the
        // first codebook.
        int books = file.AsSpan().IndexOf("\x05vorbis"u8) + 8;
        codebook.CopyTo(file, books);
        // Zeros replace the rest of the file, so that nothing valid follows the planted codebook.
        file.AsSpan((books + codebook.Length)..).Clear();
        Assert.Equal(error, Assert.Throws<BadDataException>(() => SoundFiles.Read(file, loops: false, toMono: false)).Message);
    }

    internal static byte[] Ogg(Func<float, float> wave, float seconds)
    {
        VorbisInfo info = VorbisInfo.InitVariableBitRate(2, Rate, 0.4f);
        var pages = new OggStream(1);
        pages.PacketIn(HeaderPacketBuilder.BuildInfoPacket(info));
        pages.PacketIn(HeaderPacketBuilder.BuildCommentsPacket(new Comments()));
        pages.PacketIn(HeaderPacketBuilder.BuildBooksPacket(info));
        var file = new MemoryStream();
        // The three header packets must come first and in this order. Forcing them out lets the
        // sound begin on a page of its own, as the format demands.
        Flush(force: true);

        ProcessingState state = ProcessingState.Create(info);
        int count = (int)(seconds * Rate);
        float[] values = [.. Enumerable.Range(0, count).Select(i => wave((float)i / Rate))];
        state.WriteData([values, values], count);
        // Marks the last packet; without it the stream would not count as finished and the end of
        // the sound would stay in the encoder.
        state.WriteEndOfStream();
        while (!pages.Finished && state.PacketOut(out OggPacket packet))
        {
            pages.PacketIn(packet);
            Flush(force: false);
        }

        Flush(force: true);
        return file.ToArray();

        void Flush(bool force)
        {
            // Unforced, PageOut gives only pages that are full enough; forced, it also gives a
            // partly filled one.
            while (pages.PageOut(out OggPage page, force))
            {
                file.Write(page.Header);
                file.Write(page.Body);
            }
        }
    }
}
