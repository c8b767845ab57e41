/*
 * Steps particle systems by fixed frames in a SceneHost and counts the live particles, then passes
 * effect values and colours through RecordJson. The counting tests choose rates, lifetimes and
 * bursts whose outcome can be worked out by hand, and allow one particle either way for the frame
 * on which one falls. The JSON tests need no scene, since two small records at the end carry the
 * value under test.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Particles and their settings. Both must also work where nothing is drawn.</summary>
public sealed class EffectTimeTests
{
    private const float Frame = 0.05f;

    /// <summary>
    /// The expected counts follow from the settings: 10 a second for a duration of 2 gives 20, and
    /// a rate climbing from 0 to 20 across that duration averages 10, so also 20. A burst of 2 at 1
    /// second, repeated after 0.25, has made 4 by 1.3. The looped burst fires at 0.5, 1.5 and 2.5,
    /// which makes 6 by 3.2.
    /// </summary>
    [Theory]
    [InlineData("""{ "emission": { "perSecond": 10 }, "duration": 2 }""", 1, 10)]
    [InlineData("""{ "emission": { "perSecond": 10 }, "duration": 2 }""", 5, 20)]
    [InlineData("""{ "emission": { "perSecond": 10 }, "duration": 2, "loops": true }""", 5, 50)]
    [InlineData("""{ "emission": { "perSecond": [[0, 0], [1, 20]] }, "duration": 2 }""", 5, 20)]
    [InlineData("""{ "emission": { "perSecond": 10 }, "duration": 2, "delay": 1 }""", 1.5, 5)]
    [InlineData("""{ "emission": { "perSecond": 10 }, "duration": 2, "lifetime": 0.5 }""", 1.5, 5)]
    [InlineData("""{ "emission": { "perSecond": 10 }, "duration": 2, "maxParticles": 3 }""", 5, 3)]
    [InlineData("""{ "emission": { "bursts": [ { "count": 7 } ] }, "duration": 2 }""", 0.05, 7)]
    [InlineData("""{ "emission": { "bursts": [ { "time": 1, "count": 2, "times": 3, "interval": 0.25 } ] }, "duration": 2 }""", 1.3, 4)]
    [InlineData("""{ "emission": { "bursts": [ { "time": 0.5, "count": 2 } ] }, "duration": 1, "loops": true }""", 3.2, 6)]
    public void So_many_live_after_so_many_seconds(string settings, float seconds, int count)
    {
        using var host = new SceneHost(new StepClock());
        ParticleSystem system = Scene.Create("effect").Add<ParticleSystem>(s =>
        {
            // Set before the JSON is applied, so that particles outlive the test unless the
            // settings bring a lifetime of their own.
            s.Lifetime = 1000;
            RecordJson.Fill(s, settings);
        });
        // The added half keeps float rounding from changing the number of steps: 1 second gives a
        // bound of 20.5 and therefore 21 frames.
        for (int i = 0; i < seconds / Frame + 0.5f; i++)
            host.StepFrame(Frame);
        Assert.InRange(system.Count, count - 1, count + 1);
    }

    [Fact]
    public void A_moving_emitter_leaves_one_for_each_metre_but_none_when_it_leaps()
    {
        using var host = new SceneHost(new StepClock());
        ParticleSystem system = Scene.Create("effect").Add<ParticleSystem>(s => (s.Lifetime, s.Loops, s.Emission.PerMetre) = (1000, true, 2));
        host.StepFrame(Frame);
        for (int i = 0; i < 20; i++)
        {
            system.Transform.Position += Vector3.UnitX;
            host.StepFrame(Frame);
        }

        // At 2 a metre the 20 steps of one metre leave 40 particles. Treated as travel, this leap
        // would add 1000 more.
        system.Transform.Position += Vector3.UnitX * 500;
        host.StepFrame(Frame);
        Assert.InRange(system.Count, 39, 41);
    }

    [Fact]
    public void It_stops_softly_or_at_once_and_time_can_be_skipped()
    {
        using var host = new SceneHost(new StepClock());
        ParticleSystem system = Scene.Create("effect").Add<ParticleSystem>(s => (s.Lifetime, s.Loops, s.PlaysAtStart, s.Emission.PerSecond) = (1, true, false, 10));
        host.StepFrame(Frame);
        Assert.False(system.IsPlaying);

        // With a lifetime of 1 and 10 a second, about 10 are alive however long it runs, so
        // skipping 20 seconds must not give 200.
        system.Simulate(20);
        Assert.InRange(system.Count, 9, 11);
        system.Play();
        Run(2);
        Assert.InRange(system.Count, 9, 11);

        // A plain stop lets living particles age: half are left after 0.5 seconds, and none after
        // 1.5.
        system.Stop();
        Run(0.5f);
        Assert.InRange(system.Count, 4, 6);
        Run(1);
        Assert.False(system.IsPlaying);

        system.Play();
        Run(1);
        // No frame is stepped after this, so clearing has to end the playing at once.
        system.Stop(ParticleStop.Clear);
        Assert.False(system.IsPlaying);

        void Run(float seconds)
        {
            for (int i = 0; i < seconds / Frame; i++)
                host.StepFrame(Frame);
        }
    }

    [Theory]
    [InlineData("2")]
    [InlineData("[1,3]")]
    [InlineData("[[0,1],[0.5,3],[1,0]]")]
    public void Numbers_are_written_as_they_were_read(string json) => Assert.Equal($$"""{"Value":{{json}}}""", RecordJson.Write(RecordJson.Read<Values>($$"""{ "value": {{json}} }""")));

    [Theory]
    [InlineData("[1,0.5,0,1]")]
    [InlineData("[[1,1,1,1],[0,0,0,0]]")]
    [InlineData("[[0,1,1,1,1],[1,0,0,0,0]]")]
    public void Colours_are_written_as_they_were_read(string json) => Assert.Equal($$"""{"Color":{{json}}}""", RecordJson.Write(RecordJson.Read<Colors>($$"""{ "color": {{json}} }""")));

    /// <summary>
    /// Three bare numbers are neither a pair nor a list of points, two points must not share a
    /// position, and 1e99 exceeds the largest float, about 3.4e38.
    /// </summary>
    [Theory]
    [InlineData("\"fast\"")]
    [InlineData("[]")]
    [InlineData("[1, 2, 3]")]
    [InlineData("[[0, 1], [0, 2]]")]
    [InlineData("[[0, 1], 2]")]
    [InlineData("1e99")]
    public void What_is_no_number_is_refused(string json) => Assert.Throws<BadDataException>(() => RecordJson.Read<Values>($$"""{ "value": {{json}} }"""));

    private sealed class Values
    {
        [Stored] public EffectValue Value { get; set; }
    }

    private sealed class Colors
    {
        [Stored] public EffectColor Color { get; set; }
    }
}
