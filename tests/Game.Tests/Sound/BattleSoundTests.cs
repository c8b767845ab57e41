using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Cameras;
using Xunit;

namespace Vantrel.Tests.Sounds;

/// <summary>The sounds that a player hears in a tank.</summary>
public sealed class BattleSoundTests : IDisposable
{
    // Firing frequency of twelve cylinders that fire every other turn, idling at 600 rpm and driving at 2100 rpm.
    private const float IdleTone = 60, DrivingTone = 210;

    private readonly PlayerField _field = new();
    private readonly SoundRecorder _recorder = new();

    public BattleSoundTests() => Audio.Output = _recorder;

    private AudioService Audio => _field.Game.Host.Service<AudioService>();

    public void Dispose() => _field.Dispose();

    [Fact]
    public void The_engine_starts_idles_and_pulls()
    {
        // The starter whines before the first cylinder fires.
        float[] starting = Hear(0.8f);
        Assert.True(SoundAnalysis.StrongestTone(starting, 40, 1000, 2) > 2 * DrivingTone);

        Hear(2.5f);
        float[] idling = Hear(1);
        Assert.Equal(IdleTone, SoundAnalysis.StrongestTone(idling, 40, 400), 1f);

        Press(Key.W);
        Hear(10);
        float[] driving = Hear(1);
        Assert.Equal(DrivingTone, SoundAnalysis.StrongestTone(driving, 40, 400), 2f);
        Assert.InRange(SoundAnalysis.Decibels(SoundAnalysis.Level(driving)), -26, -16);
        Assert.True(SoundAnalysis.Level(driving) > SoundAnalysis.Level(idling));
        Assert.Empty(_field.Game.Errors);
    }

    [Fact]
    public void A_shot_stands_out_and_dies_away_and_the_next_one_is_heard_to_be_ready()
    {
        Hear(5);
        float[] quiet = Hear(0.5f);
        Fire();
        float[] shot = Hear(0.5f);
        Assert.InRange(SoundAnalysis.Peak(shot), 0.5f, 0.98f);
        Assert.True(SoundAnalysis.Level(shot) > 4 * SoundAnalysis.Level(quiet));

        TankFire gun = _field.Parts.mainTankFire!;
        Hear(gun.ReloadPlugin!.GetReloadLeftTime() - 1.2f);
        Assert.Equal(SoundAnalysis.Level(quiet), SoundAnalysis.Level(Hear(0.1f)), 0.03f);
        Assert.True(SoundAnalysis.Peak(Hear(1.2f)) > 1.5f * SoundAnalysis.Peak(quiet), "nobody rams the shell home");
    }

    [Fact]
    public void Steel_around_the_gunner_swallows_the_highs()
    {
        Hear(5);
        float outside = Highs(Hear(0.5f));
        _field.View.ToggleZoomState();
        Hear(0.04f);
        Assert.True(Highs(Hear(0.5f)) < outside / 4, "the engine should be heard from inside at once");

        // Only one shot is heard: in the sight, the player hears no blast from outside.
        _field.Parts.mainTankFire!.FireActionToClient(createBullet: false);
        Assert.InRange(Highs(Hear(0.3f)), 0, outside);
        _field.View.ToggleZoomState();
        Hear(0.04f);
        Assert.Equal(outside, Highs(Hear(0.5f)), outside / 4);

        static float Highs(float[] ear) => SoundAnalysis.Level([.. ear.Skip(1).Zip(ear, static (next, last) => next - last)]);
    }

    [Fact]
    public void While_a_panel_holds_fire_no_shot_is_heard()
    {
        Hear(5);
        float quiet = SoundAnalysis.Peak(Hear(0.5f));
        Scene.Create("Panel").Add<UIBlockInputComponent>();
        _field.Game.Run(0.1f);
        Fire();
        Assert.True(SoundAnalysis.Peak(Hear(0.5f)) < 1.5f * quiet);
    }

    [Fact]
    public void In_a_pause_the_engine_rests_and_buttons_click()
    {
        Hear(5);
        float running = SoundAnalysis.Level(Hear(0.5f));
        GameTime.Scale = 0;
        Hear(0.2f);
        Assert.InRange(SoundAnalysis.Level(Hear(0.5f)), 0, running / 10);
        InterfaceSounds.Play(InterfaceSounds.Click);
        Assert.True(SoundAnalysis.Peak(Hear(0.2f)) > 0.05f);
        GameTime.Scale = 1;
        Hear(0.2f);
        Assert.Equal(running, SoundAnalysis.Level(Hear(0.5f)), running / 4);
    }

    [Theory]
    [InlineData(280, true)]
    [InlineData(320, false)]
    public void Shots_of_others_are_heard_up_to_a_distance(float distance, bool isHeard)
    {
        VehicleInitSystem other = _field.Spawn("t34_85", new Vector3(0, 0, distance) + _field.Eye.Position with { Y = 0 });
        Hear(6);
        float quiet = SoundAnalysis.Peak(Hear(0.5f));
        other.vehicleComponents.mainTankFire!.FireActionToClient(createBullet: true);
        Assert.Equal(isHeard, SoundAnalysis.Peak(Hear(1)) > 1.3f * quiet);
    }

    [Fact]
    public void A_wreck_is_silent_and_nothing_of_it_stays()
    {
        VehicleInitSystem other = _field.Spawn("panther_g", new Vector3(0, 0, 30));
        Hear(5);
        Assert.Contains("vehicles/engine-medium-others", Audio.PlayingEvents);
        other.basePawn!.OnDeadActionCalled(EDeadActionType.Normal);
        Hear(0.1f);
        Assert.DoesNotContain("vehicles/engine-medium-others", Audio.PlayingEvents);
        other.ManualDestroy();
        Hear(6);
        int rest = Audio.VoiceCount;

        for (int i = 0; i < 3; i++)
        {
            VehicleInitSystem next = _field.Spawn("is3", new Vector3(0, 0, 30));
            Hear(2);
            next.ManualDestroy();
            Hear(1);
        }

        Assert.Equal(rest, Audio.VoiceCount);
    }

    /// <summary>The left channel of the next seconds.</summary>
    private float[] Hear(float seconds)
    {
        _recorder.Clear();
        _field.Game.Run(seconds);
        return _recorder.Samples.Ear(0);
    }

    private void Press(Key key) => _field.Devices.Queue(new InputEvent(InputEventKind.KeyDown) { Code = (int)key });

    private void Fire()
    {
        _recorder.Clear();
        _field.HoldMouse(MouseButton.Left);
        _field.LetGoMouse(MouseButton.Left);
    }
}
