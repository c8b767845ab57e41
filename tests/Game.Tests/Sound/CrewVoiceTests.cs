using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;
using static Vantrel.Core.CrewVoiceManager;
using static Vantrel.Core.CrewVoiceManager.CrewVoiceType;

namespace Vantrel.Tests.Sounds;

public sealed class CrewVoiceTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(seed: 1);
    private readonly List<(CrewVoiceType Type, float Value)> _heard = [];

    public CrewVoiceTests()
    {
        _game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        Voices.Initialize(NationType.RU, commander: null, isForce: false);
        Voices.OnLineStarted.AddListener(line => _heard.Add((line.Type, line.ParamValue)));
    }

    private static CrewVoiceManager Voices => CrewVoiceManager.Instance;
    private static SoundSetting Settings => CommonDataManager.Instance.GetSoundSetting();
    private static AudioService Audio => SceneHost.Current.Service<AudioService>();
    private static int Speaking => Audio.PlayingEvents.Count(name => name.StartsWith("voice-"));

    private Avalonia.Controls.TextBlock Subtitle => _game.View<GameMainOverlay_ViewBinding>().SubtitleLabel;

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Every_line_is_short_audible_and_spelled_out()
    {
        var recorder = new SoundRecorder();
        Audio.Output = recorder;

        // The volume of the player's vehicle must not affect the voices of the crew.
        Settings.playerVolume_v2 = 0;
        Settings.ApplySound();
        foreach (CrewVoiceType type in Enum.GetValues<CrewVoiceType>())
        {
            Settings.SetVoiceEnabled((int)type, true);
            foreach (int value in CrewSubtitles.ValuesOf(type))
            {
                int before = _heard.Count;
                if (ParameterOf(type) is null)
                    Voices.PlayVoice(type);
                else
                    Voices.PlayVoice(type, value);
                _game.RunUntil(() => _heard.Count > before, atMostSeconds: 1, $"{type} {value} is heard");
                Assert.DoesNotMatch("^$|Crew[A-Z]|[{_]", Subtitle.Text);
                _game.Run(0.3f);
                Assert.InRange(Audio.HeardVoiceCount, 1, 2);
                _game.RunUntil(() => Speaking == 0, atMostSeconds: 1.2f);
                _game.Run(0.04f);
            }
        }

        float[] ear = recorder.Samples.Ear(0);
        Assert.InRange(SoundAnalysis.Decibels(SoundAnalysis.Level(ear)), -28, -12);
        Assert.InRange(SoundAnalysis.Peak(ear), 0.1f, 0.9f);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Lines_wait_for_each_other_and_better_news_replaces_lesser()
    {
        Voices.PlayVoice(TargetDistance, 8);
        _game.RunUntil(() => _heard.Count > 0, atMostSeconds: 1);
        Voices.PlayVoice(AmmoLoaded);
        Voices.PlayVoice(ArmorPierced);
        Voices.PlayVoice(ArmorRicochet);
        Voices.PlayVoice(ModuleDamage, 2);
        Voices.PlayVoice(ModuleDamage, 2);
        Voices.PlayVoiceDelayed(EnemyOnFire, 750);
        Voices.PlayVoice(EnemyKilled);
        for (int frame = 0; frame < 250; frame++)
        {
            _game.Run(0.02f);
            Assert.InRange(Speaking, 0, 1);
        }

        Assert.Equal([(TargetDistance, 8), (ModuleDamage, 2), (EnemyKilled, 0)], _heard);
    }

    [Fact]
    public void A_line_that_is_switched_off_is_neither_heard_nor_shown_but_the_last_words_always_are()
    {
        Settings.SetVoiceEnabled((int)ShotFired, false);
        Settings.SetVoiceEnabled((int)VehicleDestroyed, false);
        Voices.PlayVoice(ShotFired);
        Voices.PlayVoice(TurretState, 0);
        _game.Run(1);
        Assert.Empty(_heard);
        Assert.False(Subtitle.IsEffectivelyVisible);

        Voices.PreviewVoice(ShotFired);
        _game.RunUntil(() => _heard.Count > 0, atMostSeconds: 1);
        Voices.PlayVoice(CrewKilled, 1);
        Voices.PlayVoice(VehicleDestroyed);
        _game.Run(0.1f);
        Assert.True(Subtitle.IsEffectivelyVisible);
        Assert.Equal([(ShotFired, 0), (VehicleDestroyed, 0)], _heard);
        _game.Run(3);
        Assert.Equal((2, false), (_heard.Count, Subtitle.IsEffectivelyVisible));
    }

    [Fact]
    public void The_commander_goes_before_the_override_and_that_before_the_nation()
    {
        Override("voice-de");
        Assert.Equal("voice-de", Pack());
        Override("");
        Assert.Equal("voice-ru", Pack());
        Voices.Initialize(NationType.JP, commander: null, isForce: false);
        Assert.Equal("voice-us", Pack());

        Assert.True(CrewManager.Instance.TryGetCrew("falk", out CrewData? falk));
        Voices.Initialize(NationType.RU, falk, isForce: false);
        Override("voice-de");
        Assert.Equal("voice-falk", Pack());

        // A mod replaces the voice for a while.
        var better = new CrewSndxVoiceData { Name = "voice-falk" };
        int packs = Voices.GetAllCrewVoices().Count;
        Voices.AddExternalVoiceData(better, "better.crewvoice");
        Voices.Initialize(NationType.RU, falk, isForce: false);
        var chosen = Voices.curCrewVoiceData;
        Voices.RemoveExternalVoiceData(better);
        Assert.NotSame(chosen, Voices.curCrewVoiceData);
        Assert.Equal(("voice-falk", packs), (Pack(), Voices.GetAllCrewVoices().Count));

        static string Pack() => Voices.curCrewVoiceData!.GetDescription().guid;

        static void Override(string guid)
        {
            Settings.voiceOverrideGuid = guid;
            Settings.OnVoiceOverrideChanged.Invoke();
        }
    }

    [Fact]
    public void A_kill_is_reported_and_then_confirmed()
    {
        Voices.PlayKillEffect(null);
        _game.RunUntil(() => Audio.PlayingEvents.Contains("kill/confirmed"), atMostSeconds: 1.3f);
        Assert.Equal([(EnemyKilled, 0)], _heard);
    }
}
