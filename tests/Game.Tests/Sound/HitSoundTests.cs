using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.Sounds;

/// <summary>A gunner can hear the effect of his shot.</summary>
public sealed class HitSoundTests : IDisposable
{
    private const float Distance = 300;

    /// <summary>Sounds below this level are lost in the noise of the player's own engine.</summary>
    private const float EngineDecibels = -32;

    private readonly FiringRange _range = new("tiger_e", shooter: "su100");
    private readonly SoundRecorder _recorder = new();

    public HitSoundTests()
    {
        Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        PoolManager.Initialize();
        PoolManager.Warm("ArmorPierced");
        Game.RunUntil(() => PoolManager.ResidentPackCount > 0 && !PoolManager.IsPrewarmPending, atMostSeconds: 10);
        Game.Host.Service<AudioService>().Output = _recorder;
        Game.Host.Service<AudioService>().SetBusVolume("vca:/Engines", 0);
        Scene.Create("Gunner").Add<AudioListener>().Transform.Position = _range.Target.GetPosition() + Vector3.UnitZ * Distance;
    }

    private HeadlessGame Game => _range.Field.Game;

    public void Dispose() => _range.Dispose();

    [Fact]
    public void A_bounce_a_stopped_shot_a_piercing_one_and_a_kill_are_told_apart_from_afar()
    {
        PenetrateBullet shell = _range.Shell<PenetrateBullet>();
        var feeble = new PenetrateBullet { caliber = 75, velocity = 800, penetration = 5, bulletVFX = shell.bulletVFX };
        Vector3 side = _range.Target.InstanceMesh!.Transform.ToWorld(new Vector3(1.56f, 1.5f, 1.9f));

        // The target has to survive three shots.
        _range.Target.basePawn!.GodModeBuffCounter++;
        Heard bounce = Hear(() => _range.Fire(shell, side, Vector3.Normalize(new Vector3(-0.07f, 0, 1))));
        Heard stopped = Hear(() => _range.Fire(feeble, side, -Vector3.UnitX));
        Heard pierced = Hear(() => _range.Fire(shell, side, -Vector3.UnitX));
        _range.Target.basePawn.GodModeBuffCounter--;
        Heard kill = Hear(() => _range.Target.basePawn!.OnDeadActionCalled(EDeadActionType.CrewKnockdown));

        string all = $"{bounce}\n{stopped}\n{pierced}\n{kill}";
        Assert.All([bounce, stopped, pierced, kill], heard => Assert.InRange(heard.Decibels, EngineDecibels, -12));
        Assert.True(bounce.Pitch > 1.8f * stopped.Pitch, $"a bounce whines\n{all}");
        Assert.True(pierced.Boom > stopped.Boom + 8, $"a piercing shot booms\n{all}");
        Assert.True(kill.Seconds > 1.5f * pierced.Seconds, $"a kill goes on\n{all}");
    }

    private Heard Hear(Action happening)
    {
        _recorder.Clear();
        happening();
        Game.Run(5);
        return new Heard(_recorder.Samples.Ear(0));
    }

    private sealed record Heard
    {
        private const int Moment = Mixer.Rate / 10;

        public Heard(float[] ear)
        {
            float[] levels = [.. ear.Chunk(Moment).Select(SoundAnalysis.Level)];
            Decibels = SoundAnalysis.Decibels(levels.Max());
            Seconds = levels.Count(level => level > levels.Max() / 8) / 10f;
            Boom = SoundAnalysis.Decibels(SoundAnalysis.Level([.. ear.Chunk(Mixer.Rate / 300).Select(Enumerable.Average)]));

            // The difference between two samples has the tone's level times its angular frequency.
            Pitch = SoundAnalysis.Level([.. ear.Skip(1).Zip(ear, static (next, last) => next - last)]) / SoundAnalysis.Level(ear) * Mixer.Rate / MathF.Tau;
        }

        /// <summary>Level of the sound's loudest moment.</summary>
        public float Decibels { get; }

        /// <summary>Time for which the sound is at least an eighth as loud as at its loudest moment.</summary>
        public float Seconds { get; }

        /// <summary>Level of the frequencies below about 150 Hz.</summary>
        public float Boom { get; }

        /// <summary>Mean frequency.</summary>
        public float Pitch { get; }
    }
}
