using OggVorbisEncoder;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class SoundFilesTests
{
    private const int Rate = 44100;

    [Fact]
    public void Stereo_files_fill_both_ears_and_are_one_when_they_come_from_a_place()
    {
        byte[] file = SoundRig.Wav(static _ => 0.25f, 0.1f, channels: 2).Content;
        SoundSample music = SoundFiles.Read(file, loops: false, toMono: false), thing = SoundFiles.Read(file, loops: false, toMono: true);
        Assert.Equal((2, 4800), (music.Channels.Length, music.Length));
        Assert.Equal(8191, Assert.Single(thing.Channels)[100]);
    }

    [Fact]
    public void Ogg_files_are_heard_at_their_own_rate()
    {
        var file = new FileAsset(Ogg(static t => 0.5f * MathF.Sin(2 * MathF.PI * 500 * t), 1)) { Name = "tone" };
        using var rig = new SoundRig(new SoundEvent { Guid = "tone", FarDistance = 0, Layers = [new SoundLayer { Samples = [file] }] });
        rig.Start("tone");
        float[] heard = rig.Run(1.2f).Ear(1);
        Assert.Equal(500, SoundAnalysis.StrongestTone(heard, 400, 800, 2));
        Assert.Equal(0.35f, SoundAnalysis.Tone(heard[(Mixer.Rate / 10)..(Mixer.Rate / 2)], 500), 0.02f);
        Assert.Equal(0, SoundAnalysis.Peak(heard[^(Mixer.Rate / 10)..]), 0.001f);
    }

    internal static byte[] Ogg(Func<float, float> wave, float seconds)
    {
        VorbisInfo info = VorbisInfo.InitVariableBitRate(2, Rate, 0.4f);
        var pages = new OggStream(1);
        pages.PacketIn(HeaderPacketBuilder.BuildInfoPacket(info));
        pages.PacketIn(HeaderPacketBuilder.BuildCommentsPacket(new Comments()));
        pages.PacketIn(HeaderPacketBuilder.BuildBooksPacket(info));
        var file = new MemoryStream();
        Flush(force: true);

        ProcessingState state = ProcessingState.Create(info);
        int count = (int)(seconds * Rate);
        float[] values = [.. Enumerable.Range(0, count).Select(i => wave((float)i / Rate))];
        state.WriteData([values, values], count);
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
            while (pages.PageOut(out OggPage page, force))
            {
                file.Write(page.Header);
                file.Write(page.Body);
            }
        }
    }
}
