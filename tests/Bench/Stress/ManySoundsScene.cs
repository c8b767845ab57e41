using System.Numerics;
using Vantrel.Engine;

namespace Vantrel.Bench.Stress;

/// <summary>More moving sounds than can be heard at once: measures the mixer's worst case.</summary>
public sealed class ManySoundsScene : BenchScene
{
    private const int Sounds = 200;

    private static AudioService Audio => SceneHost.Current.Service<AudioService>();

    public override string Name => "many-sounds";
    public override string Summary => "two hundred engines around the player";

    public override void Build()
    {
        Scene.Create("Eye").Add<AudioListener>();
        var engine = new SoundEvent
        {
            Guid = "engine",
            Limit = Sounds,
            NearDistance = 10,
            FarDistance = 1000,
            Layers =
            [
                new SoundLayer
                {
                    Loops = true,
                    Samples = [Hum()],
                    Curves = [new SoundCurve { Parameter = "rpm", Target = SoundTarget.Pitch, Points = [new(0, 0.7f), new(100, 1.5f)] }]
                }
            ]
        };
        Begin(new SoundBank { Name = "bench", Events = [engine] }).Forget("Two hundred engines");
    }

    public override void Report(BenchMetrics metrics)
    {
        metrics.Add("heard", Audio.HeardVoiceCount, "voices");
        metrics.Add("mixing", Audio.Mixer.Load * 100, "% of a core");
        metrics.Add("deciding", Audio.UpdateLoad * 100, "% of a core");
    }

    private static async Task Begin(SoundBank bank)
    {
        await Audio.LoadBankAsync("bench", bank);
        for (int i = 0; i < Sounds; i++)
        {
            SceneObject tank = Scene.Create("Tank");
            tank.Add<Drawing.CircleDrive>(drive => drive.Phase = i * 1.7f);
            tank.Transform.Position = new Vector3(i % 20 * 20 - 200, 0, i / 20 * 20 + 5);
            SoundInstance sound = Audio.Create("engine");
            sound.SetParameter("rpm", i % 100);
            sound.Follow(tank.Transform);
            sound.Start();
        }
    }

    /// <summary>One second of a sawtooth wave, as a WAV file.</summary>
    private static FileAsset Hum()
    {
        using var writer = new BinaryWriter(new MemoryStream());
        writer.Write("RIFF"u8);
        writer.Write(36 + Mixer.Rate * 2);
        writer.Write("WAVEfmt "u8);
        writer.Write(16);
        writer.Write((short)1);
        writer.Write((short)1);
        writer.Write(Mixer.Rate);
        writer.Write(Mixer.Rate * 2);
        writer.Write((short)2);
        writer.Write((short)16);
        writer.Write("data"u8);
        writer.Write(Mixer.Rate * 2);
        for (int i = 0; i < Mixer.Rate; i++)
            writer.Write((short)(i * 80 % Mixer.Rate / 8 - 3000));
        return new FileAsset(((MemoryStream)writer.BaseStream).ToArray()) { Name = "hum" };
    }
}
