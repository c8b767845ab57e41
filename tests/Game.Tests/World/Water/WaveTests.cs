using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.World.Water;

/// <summary>The formulas of the sea, without a game.</summary>
public sealed class WaveTests
{
    private static readonly Vector2 Wind = new(0.8f, 0.6f);

    /// <summary>The fetch law of JONSWAP gives 0.53 m for 6 m/s over 30 km; in a storm, the cap applies.</summary>
    [Theory, InlineData(6, 256, 0.53f, 0.18f), InlineData(6, 48, 0.53f, 0.18f), InlineData(30, 48, 1.5f, 0.001f)]
    public void Waves_are_as_high_as_the_wind_makes_them(float wind, float longest, float height, float within)
    {
        WaterWaveSet waves = Generate(1337, Wind, wind, new WaterTuning { maxWavelength = longest });
        WaterWaveBuffer buffer = Pack(waves);
        Assert.Equal(height, waves.SignificantWaveHeight, within);

        // Significant wave height: four times the standard deviation of the surface.
        float[] heights = [.. Enumerable.Range(0, 10_000).Select(i => HeightAt(buffer, new Vector2(i % 100 * 7.3f, i / 100 * 6.1f)))];
        Assert.Equal(waves.SignificantWaveHeight, 4 * MathF.Sqrt(heights.Average(h => h * h)), 0.06f * height);
    }

    [Fact]
    public void Waves_run_with_the_wind_and_never_fold_over()
    {
        WaterWaveBuffer buffer = Pack(Generate(7, Wind, 25, new WaterTuning { maxSignificantWaveHeight = 20 }));
        Vector2 mean = Enumerable.Range(0, buffer.Count).Aggregate(Vector2.Zero, (sum, i) => sum + new Vector2(buffer.A[i].X, buffer.A[i].Y) * buffer.B[i].X);
        Assert.True(Vector2.Dot(Vector2.Normalize(mean), Wind) > 0.8f);
        for (int i = 0; i < 4000; i++)
        {
            WaterGerstner.Evaluate(buffer.A, buffer.B, buffer.Count, new Vector2(i * 0.37f, i * 0.11f), 0.1f, 1, 0, out _, out Vector3 normal, out float jacobian);
            Assert.True(jacobian > 0 && normal.Y > 0);
        }
    }

    [Fact]
    public void The_sea_is_the_same_wherever_its_origin_lies_and_however_long_the_battle_has_lasted()
    {
        WaterWaveSet waves = Generate(1337, Wind, 12, new WaterTuning());
        Vector2 place = new(1403, -977), origin = new(1380, -1000);
        Assert.Equal(HeightAt(Pack(waves, 86_400), place), HeightAt(Pack(waves, 86_400, origin), place - origin), 0.002f);
        Assert.NotEqual(HeightAt(Pack(waves, 86_400), place), HeightAt(Pack(waves, 86_401), place), 0.002f);
    }

    /// <summary>This seed would set the random generator to 0, where it would stay.</summary>
    [Theory, InlineData(0, 0, 4, 256), InlineData(1, 0, float.NaN, float.NaN), InlineData(1, 1, 10, 3)]
    public void Odd_values_still_make_a_sea(float windX, float windY, float shortest, float longest)
    {
        int stuck = (int)(uint)(BigInteger.ModPow(2654435761, (1L << 31) - 1, 1L << 32) * ((1L << 32) - 2654435769) % (1L << 32));
        WaterWaveBuffer buffer = Pack(Generate(stuck, new Vector2(windX, windY), 6, new WaterTuning { minWavelength = shortest, maxWavelength = longest }));
        Assert.True(float.IsFinite(HeightAt(buffer, Vector2.One)));
        Assert.Equal(WaterWaveSet.WaveCount, buffer.A.Take(buffer.Count).Select(wave => wave.W).Distinct().Count());
    }

    [Theory, InlineData(0.5f, 32), InlineData(0.001f, 16)]
    public void Two_sets_are_merged_with_the_longest_waves_first(float oldWeight, int count)
    {
        var buffer = new WaterWaveBuffer();
        buffer.Fill(Generate(1, Wind, 6, new WaterTuning()), 1 - oldWeight, Generate(2, -Wind, 6, new WaterTuning()), oldWeight, 0, Vector2.Zero);
        float[] lengths = [.. buffer.B.Select(wave => wave.Z).Where(length => length > 0)];
        Assert.Equal(count, lengths.Distinct().Count());
        Assert.Equal(lengths.OrderDescending(), lengths);
        Assert.Equal(count, buffer.CountWithWavelengthAbove(0));
    }

    [Theory, InlineData(0, 2, 1), InlineData(32, 4, 1), InlineData(48, 6, 1), InlineData(192, 24, 0.5f), InlineData(900, 32, 0)]
    public void Short_waves_fade_evenly_from_ring_to_ring(float distance, float spacing, float fade)
    {
        new WaterClipmapLayout(2, 4, 32).Attenuation(new Vector2(-distance, distance / 3), out float foundSpacing, out float foundFade);
        Assert.Equal((spacing, fade), (foundSpacing, foundFade));
    }

    [Theory, InlineData(1 / 30f, 2, 1 / 60f), InlineData(1.01f / 60, 1, 1.01f / 60), InlineData(0.1f, 2, 1 / 60f), InlineData(0, 1, 0)]
    public void The_simulation_never_takes_long_steps(float frame, int count, float seconds)
    {
        (int foundCount, float foundSeconds) = InteractionPass.Substeps(frame, new WaterTuning());
        Assert.Equal(count, foundCount);
        Assert.Equal(seconds, foundSeconds, 1e-6f);
    }

    [Fact]
    public void A_trail_leaves_samples_behind_widens_fades_and_ages_out()
    {
        var trail = new WaterWakeTrail();
        for (int x = 0; x <= 14; x++)
        {
            trail.Push(new Vector3(x, 0, 5), time: x, weight: 1, seconds: 60, maxLength: 600);
            Assert.Equal(x >= 4, trail.Build(y: -1, startWidth: 2, endWidth: 6, tile: 600, foam: 0.5f));
        }

        Mesh mesh = trail.Mesh!;
        Assert.Equal([0, 4, 7, 10, 13, 14], mesh.Positions.Take(mesh.SubMeshes[0].Count / 3 + 2).Select(corner => corner.X).Distinct());
        Assert.Equal((new Vector3(0, -1, 2), 0f), (mesh.Positions[0], MathF.Round(mesh.Colors[0].A, 4)));
        Assert.Equal((new Vector3(14, -1, 6), new Color(1, 0.5f, 0)), (mesh.Positions[11], mesh.Colors[11]));
        Assert.True(trail.Overlaps(new Vector2(15, 0), 10, margin: 2));
        Assert.False(trail.Overlaps(new Vector2(17, 0), 10, margin: 2));

        trail.Push(new Vector3(14, 0, 5), time: 100, weight: 1, seconds: 60, maxLength: 600);
        Assert.False(trail.Build(-1, 2, 6, 600, 0.5f));
        trail.Release(null);
        Assert.True(mesh.IsGone);
    }

    private static WaterWaveSet Generate(int seed, Vector2 direction, float speed, WaterTuning tuning)
    {
        var waves = new WaterWaveSet();
        waves.Generate(seed, direction, speed, tuning);
        return waves;
    }

    private static WaterWaveBuffer Pack(WaterWaveSet waves, double time = 0, Vector2 origin = default)
    {
        var buffer = new WaterWaveBuffer();
        buffer.Fill(waves, 1, null, 0, time, origin);
        return buffer;
    }

    private static float HeightAt(WaterWaveBuffer buffer, Vector2 local) => WaterGerstner.SampleHeight(buffer.A, buffer.B, buffer.Count, local, 0.1f, 1, 0, 2, out _);
}
