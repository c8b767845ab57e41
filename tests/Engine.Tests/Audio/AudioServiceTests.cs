/*
 * Plays synthetic sounds through a real AudioService and judges it by the recorded samples and the
 * voice counts. A test hands SoundEvents to a SoundRig, starts them, lets game time pass with Run
 * or Step, and measures one ear with SoundAnalysis: the amplitude of a tone, the strongest tone,
 * the level or the peak. Game time moves only with the rig's frames, so a changed setting shows in
 * the next Run. Several tests discard a short run first, so that fades and echoes do not blur the
 * measurement.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;
using static Vantrel.Tests.SoundRig;

namespace Vantrel.Tests;

public sealed class AudioServiceTests
{
    [Fact]
    public void What_was_recorded_is_what_both_ears_hear()
    {
        using var rig = new SoundRig(Tone("hum", 440));
        rig.Start("hum");
        IReadOnlyList<float> heard = rig.Run(1.6f);

        for (int side = 0; side < 2; side++)
        {
            // The recording also covers the seam of the loop.
            float[] ear = heard.Ear(side, 0.1, 1.5);
            // The tone has amplitude 0.5, and a sound without a position reaches each ear at 0.707
            // of that, about 0.354. The level of a pure sine is again 0.707 of its amplitude,
            // which the next line relies on.
            Assert.Equal(0.5f * 0.707f, SoundAnalysis.Tone(ear, 440), 0.002f);
            Assert.Equal(SoundAnalysis.Tone(ear, 440) * 0.707f, SoundAnalysis.Level(ear), 0.001f);   // no other tone is heard
        }
    }

    [Fact]
    public void A_sound_comes_from_its_place()
    {
        using var rig = new SoundRig(Tone("low", 200, Placed), Tone("high", 6000, Placed));
        rig.Audio.PlaceListener(new Vector3(5, 0, 0), Turn.Euler(0, 90, 0));   // looking along X, so that -Z is on the right
        SoundInstance low = rig.Start("low"), high = rig.Start("high");

        Hear(new Vector3(5, 0, -50), out float[] left, out float[] right);
        Assert.True(SoundAnalysis.Tone(right, 200) > 2 * SoundAnalysis.Tone(left, 200), "it should be louder on the right");
        float near = SoundAnalysis.Tone(right, 200), nearHigh = SoundAnalysis.Tone(right, 6000);

        Hear(new Vector3(5, 0, -200), out _, out right);
        // Four times the distance, 200 instead of 50, should leave about a quarter of the tone.
        Assert.InRange(SoundAnalysis.Tone(right, 200), near / 6, near / 3);
        Assert.True(SoundAnalysis.Tone(right, 6000) / nearHigh < 0.8f * SoundAnalysis.Tone(right, 200) / near, "air should take more of the highs");

        Hear(new Vector3(55, 0, 0), out left, out right);
        Assert.Equal(SoundAnalysis.Tone(left, 200), SoundAnalysis.Tone(right, 200), 0.03f);   // the echoes differ a little

        // 600 is beyond the FarDistance of 500 that Placed sets, so the silence must be exact.
        Hear(new Vector3(5, 0, 600), out left, out _);
        Assert.Equal(0, SoundAnalysis.Peak(left));

        void Hear(Vector3 place, out float[] leftEar, out float[] rightEar)
        {
            low.SetPosition(place);
            high.SetPosition(place);
            rig.Run(3);   // until the echoes of the last position are gone
            IReadOnlyList<float> heard = rig.Run(0.5f);
            (leftEar, rightEar) = (heard.Ear(0), heard.Ear(1));
        }
    }

    [Fact]
    public void The_near_ear_hears_it_first()
    {
        SoundEvent click = Once("click", 0.05f, static t => t < 0.001f ? 0.9f : 0);
        click.FarDistance = 500;
        using var rig = new SoundRig(click);
        rig.Start("click", static sound => sound.SetPosition(new Vector3(-20, 0, 0)));
        IReadOnlyList<float> heard = rig.Run(0.1f);

        // At 48000 samples a second the right ear must lag by 24 to 38 samples. If nothing passed
        // 0.02, both indices would be -1 and their difference 0, which the range rejects.
        int left = Array.FindIndex(heard.Ear(0), static value => value > 0.02f), right = Array.FindIndex(heard.Ear(1), static value => value > 0.02f);
        Assert.InRange((right - left) / (float)Mixer.Rate, 0.0005f, 0.0008f);
    }

    [Fact]
    public void What_comes_nearer_sounds_higher_and_what_is_put_elsewhere_does_not()
    {
        using var rig = new SoundRig(Tone("siren", 1000, static sound => (sound.NearDistance, sound.FarDistance) = (100, 3000)));
        SceneObject car = Scene.Create("car");
        car.Transform.Position = new Vector3(0, 0, 100);
        rig.Start("siren", sound => sound.Follow(car.Transform));

        // A source approaching at v is heard at f * c / (c - v), here 1000 / 0.9 or 1111 Hz. The
        // car covers about 51 metres in 1.5 seconds, so from 100 it does not reach the listener.
        Assert.Equal(1000 / 0.9f, ToneAt(34.3f), 4f);   // a tenth of the speed of sound

        // The Doppler shift of a jet is limited, but still heard.
        car.Transform.Position = new Vector3(0, 0, 1200);
        // Without a limit, 230 m/s would give 1000 * 343 / 113, about 3035 Hz.
        Assert.InRange(ToneAt(230), 1700, 1800);

        car.Transform.Position = new Vector3(0, 0, 50);
        rig.Run(1);
        // The car jumps between 40 and 50 in each frame. Taken as motion, 10 metres in 0.02
        // seconds would be 500 m/s; the unchanged tone shows that such leaps count as placing.
        IReadOnlyList<float> moved = rig.Run(0.5f, () => car.Transform.Position = new Vector3(0, 0, 90 - car.Transform.Position.Z));
        Assert.Equal(1000, SoundAnalysis.StrongestTone(moved.Ear(0, 0.1), 900, 1200, 2), 2f);

        float ToneAt(float speed) =>
            SoundAnalysis.StrongestTone(rig.Run(1.5f, () => car.Transform.Position -= new Vector3(0, 0, speed * FrameTime)).Ear(0, 1), 900, 2000, 2);
    }

    [Fact]
    public void Who_looks_around_a_tank_hears_no_other_tone_from_its_neighbour()
    {
        using var rig = new SoundRig(Tone("engine", 1000, static sound => (sound.NearDistance, sound.FarDistance) = (100, 3000)));
        SceneObject tank = Scene.Create("tank"), eye = Scene.Create("eye"), neighbour = Scene.Create("neighbour");
        // The eye moves towards the neighbour at 30 m/s, which by itself would raise 1000 Hz to
        // about 1087. With the resting tank as Carrier the tone must stay. In 0.6 seconds the eye
        // gets to z = 18, short of the neighbour at 20.
        eye.Add<AudioListener>().Carrier = tank.Transform;
        neighbour.Transform.Position = new Vector3(0, 0, 20);
        rig.Start("engine", sound => sound.Follow(neighbour.Transform));
        IReadOnlyList<float> heard = rig.Run(0.6f, () => eye.Transform.Position += new Vector3(0, 0, 30 * FrameTime));
        Assert.Equal(1000, SoundAnalysis.StrongestTone(heard.Ear(0, 0.3), 900, 1200, 2), 2f);
    }

    [Fact]
    public void Parameters_change_volume_and_pitch()
    {
        // Values between two points are interpolated: rpm 50 is halfway between the pitches 1 and
        // 3, so 100 Hz becomes 200. Load goes from 0 to 1, which doubles the volume from 0.5 to 1.
        SoundEvent engine = Tone("engine", 100, static sound => sound.Layers[0].Curves =
        [
            new SoundCurve { Parameter = "rpm", Target = SoundTarget.Pitch, Points = [new(0, 1), new(100, 3)] },
            new SoundCurve { Parameter = "load", Points = [new(0, 0.5f), new(1, 1)] }
        ]);
        using var rig = new SoundRig(engine);
        SoundInstance sound = rig.Start("engine", static sound => sound.SetParameter("nobody's", 7));
        float[] idle = rig.Run(1).Ear(0, 0.2);
        Assert.Equal(100, SoundAnalysis.StrongestTone(idle, 50, 400));

        sound.SetParameter("rpm", 50);
        rig.Audio.SetParameter("load", 1);
        float[] driving = rig.Run(1).Ear(0, 0.2);
        Assert.Equal(200, SoundAnalysis.StrongestTone(driving, 50, 400));
        Assert.Equal(2 * SoundAnalysis.Level(idle), SoundAnalysis.Level(driving), 0.01f);
    }

    [Fact]
    public void Layers_of_one_sound_keep_step_whatever_happens_to_it()
    {
        // An engine's loops at half and at full speed, which fade into each other.
        SoundEvent engine = Tone("engine", 100, static sound => (sound.NearDistance, sound.FarDistance) = (10, 100));
        engine.Layers.AddRange(Tone("", 200).Layers);
        // Both layers have the same frequency at any rpm from 0 to 100, for example 100 * 1.5 =
        // 200 * 0.75 = 150 Hz at rpm 50. There both are at half volume and their waves add up, so
        // a change in the level shows that one has slipped against the other.
        engine.Layers[0].Curves = [Curve(SoundTarget.Pitch, 1, 2), Curve(SoundTarget.Volume, 1, 0)];
        engine.Layers[1].Curves = [Curve(SoundTarget.Pitch, 0.5f, 1), Curve(SoundTarget.Volume, 0, 1)];
        using var rig = new SoundRig(engine);
        SoundInstance sound = rig.Start("engine");
        float inStep = LevelBetween();

        for (int i = 0; i < 7; i++)
        {
            // Each end of the range silences one layer. It must keep its place in time while
            // silent, or the level at rpm 50 would differ afterwards.
            Turn(100);
            Turn(0);
            Assert.Equal(inStep, LevelBetween(), 0.01f);

            Turn(0);
            sound.SetPaused(true);
            rig.Run(0.1f);
            sound.SetPaused(false);
            Assert.Equal(inStep, LevelBetween(), 0.01f);

            // 500 is past the FarDistance of 100, so the pitch changes while the sound is out of
            // earshot. Using 70 + i varies that pitch from round to round.
            sound.SetPosition(new Vector3(0, 0, 500));
            Turn(70 + i);
            sound.SetPosition(default);
            Assert.Equal(inStep, LevelBetween(), 0.01f);
        }

        void Turn(float rpm)
        {
            sound.SetParameter("rpm", rpm);
            rig.Run(0.3f);
        }

        float LevelBetween()
        {
            Turn(50);
            return SoundAnalysis.Level(rig.Run(0.5f).Ear(0));
        }

        static SoundCurve Curve(SoundTarget target, float low, float high) => new() { Parameter = "rpm", Target = target, Points = [new(0, low), new(100, high)] };
    }

    [Fact]
    public void Each_start_is_tuned_anew_and_heavy_machinery_takes_time_to_follow()
    {
        SoundEvent bell = Tone("bell", 1000, static sound => sound.PitchSpread = 0.05f), wheel = Tone("wheel", 100, static sound => sound.Inertia = 0.5f);
        wheel.Layers[0].Curves = [new SoundCurve { Parameter = "rpm", Target = SoundTarget.Pitch, Points = [new(0, 1), new(100, 3)] }];
        using var rig = new SoundRig(bell, wheel);
        float[] pitches = [.. Enumerable.Range(0, 8).Select(_ =>
        {
            SoundInstance sound = rig.Start("bell");
            float[] heard = rig.Run(0.4f).Ear(0);
            // Ends this bell before the next one, so that its tone does not leak into the next
            // recording.
            sound.Stop(atOnce: true);
            rig.Run(0.1f);
            return SoundAnalysis.StrongestTone(heard, 900, 1100, 2);
        })];
        Assert.All(pitches, static pitch => Assert.InRange(pitch, 948, 1052));
        Assert.True(pitches.Max() - pitches.Min() > 30, string.Join(' ', pitches));

        // A value below the curves counts as their start: the sound glides from there to the next value, not from -500.
        SoundInstance wheels = rig.Start("wheel", static sound => sound.SetParameter("rpm", -500));
        rig.Step();
        wheels.SetParameter("rpm", 100);
        // Between 0.3 and 0.4 seconds the wheel must still be on its way from 100 Hz at rpm 0 to
        // 300 Hz at rpm 100.
        Assert.InRange(SoundAnalysis.StrongestTone(rig.Run(0.4f).Ear(0, 0.3), 50, 400), 170, 250);
        rig.Run(2.5f);
        Assert.Equal(300, SoundAnalysis.StrongestTone(rig.Run(0.5f).Ear(0), 50, 400), 2f);
    }

    [Fact]
    public void Volumes_of_groups_and_of_everything_count()
    {
        using var rig = new SoundRig(Tone("engine", 100, static sound => sound.Bus = "vca:/Engines"));
        SoundInstance sound = rig.Start("engine");
        float full = Level();

        // SoundRig has added this bus but no Choir, and the result tells whether the bus is known.
        // Group and master multiply: 0.5 * 0.5 leaves a quarter.
        Assert.True(rig.Audio.SetBusVolume("vca:/Engines", 0.5f));
        Assert.True(rig.Audio.SetBusVolume(AudioService.Master, 0.5f));
        Assert.False(rig.Audio.SetBusVolume("vca:/Choir", 0.5f));
        Assert.Equal(full / 4, Level(), 0.001f);

        rig.Audio.IsMuted = true;
        Assert.Equal(0, Level());
        rig.Audio.IsMuted = false;
        sound.SetPaused(true);
        Assert.Equal(0, Level());
        sound.SetPaused(false);
        Assert.Equal(full / 4, Level(), 0.001f);

        float Level()
        {
            // This run is thrown away, so that the measurement holds nothing from before the
            // change.
            rig.Run(0.1f);
            return SoundAnalysis.Level(rig.Run(0.5f).Ear(0));
        }
    }

    [Fact]
    public void Too_many_sounds_leave_out_the_least_important_and_those_return_where_they_would_be()
    {
        // A second of one tone, then a second of another.
        SoundEvent speech = Once("speech", 2, static t => 0.5f * MathF.Sin(2 * MathF.PI * (t < 1 ? 300 : 700) * t));
        speech.Priority = 10;
        // The speech has Priority 10 against 50 here and is the one left out. A Limit below
        // MaxVoices would cap the noise before the voices run out.
        SoundEvent noise = Tone("noise", 2000, static sound => (sound.Priority, sound.Limit, sound.Layers[0].Volume) = (50, 100, 0.01f));
        using var rig = new SoundRig(speech, noise);
        var noises = Enumerable.Range(0, AudioService.MaxVoices).Select(_ => rig.Start("noise")).ToList();
        rig.Start("speech");

        float[] crowded = rig.Run(0.8f).Ear(0, 0.1);
        Assert.Equal(AudioService.MaxVoices, rig.Audio.HeardVoiceCount);
        Assert.True(SoundAnalysis.Tone(crowded, 300) < 0.001f, "there was no voice left for it");

        // The speech has gone on unheard and is 0.8 seconds old. The next 0.15 seconds still
        // belong to its 300 Hz half; the run after that covers 0.95 to 1.55, and skipping its
        // first 0.15 leaves only 700 Hz.
        noises.ForEach(static sound => sound.Stop(atOnce: true));
        Assert.True(SoundAnalysis.Tone(rig.Run(0.15f).Ear(0, 0.02), 300) > 0.3f, "it should have come back");
        Assert.True(SoundAnalysis.Tone(rig.Run(0.6f).Ear(0, 0.15), 700) > 0.3f, "its second half should be due");
        rig.Run(1);
        Assert.Equal(0, rig.Audio.VoiceCount);
    }

    [Fact]
    public void So_many_of_one_event_are_heard_as_it_allows()
    {
        using var rig = new SoundRig(Tone("shot", 500, static sound => sound.Limit = 3));
        for (int i = 0; i < 10; i++)
            rig.Start("shot");
        rig.Run(0.1f);
        Assert.Equal(3, rig.Audio.HeardVoiceCount);
    }

    [Fact]
    public void Every_shot_of_a_burst_begins_with_its_crack()
    {
        // A 20 ms crack at 5000 Hz, then a long low tail. With a shot every 0.1 seconds, the fifth
        // already exceeds the Limit of 4, so an older one must give way at once. A full crack
        // measures 0.3 * 0.707, about 0.21, against the 0.15 asked for.
        SoundEvent shot = Once("shot", 1.5f, static t => 0.3f * (t < 0.02f ? MathF.Sin(2 * MathF.PI * 5000 * t) : MathF.Sin(2 * MathF.PI * 100 * t) * MathF.Exp(-4 * t)));
        shot.Limit = 4;
        using var rig = new SoundRig(shot);
        for (int i = 0; i < 15; i++)
        {
            rig.Start("shot");
            Assert.True(SoundAnalysis.Tone(rig.Run(0.1f).Ear(0, 0, 0.02), 5000) > 0.15f, $"shot {i} lacks it");
        }
    }

    [Fact]
    public void However_much_goes_on_it_never_clips()
    {
        SoundEvent blast = Once("blast", 1, static t => MathF.Sign(MathF.Sin(2 * MathF.PI * 90 * t)) * MathF.Exp(-4 * t));
        blast.Limit = 60;
        using var rig = new SoundRig(blast, Tone("hum", 440));
        rig.Start("hum");
        rig.Run(0.5f);
        for (int i = 0; i < 40; i++)
            rig.Start("blast");
        float[] heard = rig.Run(3).Ear(0);

        // Forty blasts of amplitude 1 start together and would add up to about 28 in each ear. The
        // lower bound makes sure that the output is not turned down more than needed.
        Assert.InRange(SoundAnalysis.Peak(heard), 0.9f, 0.98f);
        Assert.Equal(0.5f * 0.707f, SoundAnalysis.Tone(heard[^(Mixer.Rate / 2)..], 440), 0.005f);   // the tone is back at its full volume
    }

    [Fact]
    public void Sounds_end_as_they_are_told_and_leave_no_voices_behind()
    {
        SoundEvent late = Once("blow", 0.3f, static _ => 0.2f);
        late.Layers[0].Delay = 0.1f;
        using var rig = new SoundRig(Tone("loop", 250), late);
        SoundInstance cut = rig.Start("loop"), faded = rig.Start("loop"), released = rig.Start("loop"), blow = rig.Start("blow");
        rig.Run(0.1f);
        cut.Stop(atOnce: true);
        faded.Stop(atOnce: false);
        Assert.False(cut.IsPlaying);
        Assert.True(faded.IsPlaying && blow.IsPlaying);

        // A released loop can no longer be stopped, so it ends by itself after its one second.
        released.Release();
        Assert.False(released.IsValid);
        // The blow ends 0.4 seconds after its start, delay included. At 0.7 seconds the fade is
        // over too, and just the released loop is left until it ends at 1.
        rig.Run(0.6f);
        Assert.False(faded.IsPlaying || blow.IsPlaying);
        Assert.Equal(1, rig.Audio.VoiceCount);
        rig.Run(0.5f);
        Assert.Equal(0, rig.Audio.VoiceCount);

        // The handle of an ended sound must not stop the next one that reuses its slot.
        SoundInstance next = rig.Start("loop");
        released.Stop(atOnce: true);
        rig.Run(0.1f);
        Assert.True(next.IsPlaying);

        // Removing a bank must end its running sounds, make their handles invalid and leave
        // nothing to create under its names.
        rig.Audio.RemoveBank("test");
        rig.Run(0.1f);
        Assert.False(next.IsValid);
        Assert.False(rig.Audio.Create("loop").IsValid);
        Assert.Equal(0, rig.Audio.VoiceCount);
    }

    [Fact]
    public void The_listener_switched_on_last_hears()
    {
        using var rig = new SoundRig(Tone("hum", 440, Placed));
        rig.Start("hum");
        SceneObject far = Scene.Create("far"), near = Scene.Create("near");
        far.Transform.Position = new Vector3(0, 1000, 0);
        far.Add<AudioListener>();
        near.Add<AudioListener>();
        // Near was added last and stands at the sound; far is 1000 away, past the FarDistance of
        // 500. Once near is inactive, far takes over and must hear nothing.
        Assert.True(SoundAnalysis.Peak(rig.Run(0.1f).Ear(0)) > 0.2f);
        near.Active = false;
        rig.Run(3);
        Assert.Equal(0, SoundAnalysis.Peak(rig.Run(0.1f).Ear(0)));
    }

    [Fact]
    public void Nobody_allocates_while_sounds_play()
    {
        using var rig = new SoundRig(Tone("hum", 440, static sound => (sound.FarDistance, sound.Limit) = (500, 100)), Once("blow", 0.1f, static _ => 0.2f));
        for (int i = 0; i < 80; i++)
            rig.Start("hum", sound => sound.SetPosition(new Vector3(i, 0, 5)));
        // The recorder would allocate for the samples it keeps, so it is replaced. Play then calls
        // the mixer itself, on this thread, because the counter below covers no other.
        rig.Audio.Output = new NullOutput();
        var listening = new float[Mixer.BlockSamples];
        // A first round lets buffers grow and code be compiled, so that the second shows what
        // playing itself allocates.
        Play();

        long before = GC.GetAllocatedBytesForCurrentThread();
        Play();
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());

        void Play()
        {
            for (int i = 0; i < 50; i++)
            {
                SoundInstance blow = rig.Start("blow");
                blow.Release();
                rig.Step();
                rig.Audio.Mixer.Fill(listening);
            }
        }
    }

    /// <summary>
    /// Gives a sound a place: Tone leaves FarDistance at 0, which means no position.
    /// </summary>
    private static void Placed(SoundEvent sound) => (sound.NearDistance, sound.FarDistance) = (10, 500);
}
