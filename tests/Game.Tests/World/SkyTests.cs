using System.Globalization;
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.World;

public sealed class SkyTests
{
    [Theory]
    [InlineData("2022-06-21 12:00", 50, 63.4f, 180)]
    [InlineData("2022-12-21 12:00", 50, 16.6f, 180)]
    [InlineData("2022-03-20 18:00", 0, 1.9f, 270)]
    [InlineData("2022-06-21 00:00", 70, 3.4f, 360)]
    [InlineData("2022-12-21 12:00", -35, 78.4f, 0)]
    public void The_sun_stands_where_almanacs_say(string time, float latitude, float height, float azimuth)
    {
        CelestialSolver.Result sky = CelestialSolver.Solve(DateTime.Parse(time, CultureInfo.InvariantCulture), latitude, 0, 0);
        Assert.InRange(sky.solarElevationDeg, height - 1.2f, height + 1.2f);
        Vector3 expected = CelestialSolver.HorizontalToDirection(azimuth, height);
        Assert.InRange(Vector3.Dot(expected, sky.sunDirection), 0.998f, 1.0001f);
    }

    [Theory]
    [InlineData("2022-07-13 18:38", 0.5f)]
    [InlineData("2022-06-29 02:52", 0)]
    [InlineData("2022-08-05 11:06", 0.25f)]
    public void The_moon_has_its_phases(string time, float phase)
    {
        CelestialSolver.Result sky = CelestialSolver.Solve(DateTime.Parse(time, CultureInfo.InvariantCulture), 45, 0, 0);
        float off = MathF.Abs(sky.moonPhase - phase);
        Assert.InRange(MathF.Min(off, 1 - off), 0, 0.015f);
        Assert.InRange(Vector3.Dot(sky.sunDirection, sky.moonDirection), MathF.Cos(phase * 2 * MathF.PI) - 0.12f, MathF.Cos(phase * 2 * MathF.PI) + 0.12f);
    }

    [Fact]
    public void Hours_between_keys_are_blended_and_days_follow_each_other()
    {
        SkyGradientKeyframe At(float hour) => SkyDayCycleDefault.Sample(SkyDayCycleDefault.Clear, hour);
        Assert.Equal(At(2), At(26));
        Assert.Equal(At(23), At(-1));
        Assert.Equal(SkyGradientKeyframe.Lerp(SkyDayCycleDefault.Clear[1], SkyDayCycleDefault.Clear[2], 0.5f), At(6.75f));
        Assert.Equal(At(0) with { hour = 24 }, At(24) with { hour = 24 });
    }

    [Fact]
    public void An_even_sky_lights_with_its_own_colour()
    {
        var color = new Vector3(0.2f, 0.4f, 0.7f);
        SkyGradientKeyframe even = SkyDayCycleDefault.Clear[3] with { zenith = color, zenithTransition = color, horizon = color, horizonSun = color };
        Vector3 sun = Vector3.Normalize(new Vector3(1, 0.2f, 0));
        Assert.InRange(Vector3.Distance(color, SkyAmbientModel.UpIrradiance(even, sun, 0)), 0, 0.001f);

        LightProbe probe = SkyAmbientModel.BuildProbe(even, sun, 0, Vector3.Zero, 1, color);
        foreach (Vector3 normal in (Vector3[])[Vector3.UnitY, -Vector3.UnitY, Vector3.UnitX, Vector3.Normalize(new Vector3(1, -2, 3))])
            Assert.InRange(Vector3.Distance(color, probe.At(normal)), 0, 0.01f);

        LightProbe dark = SkyAmbientModel.BuildProbe(even, sun, 0, Vector3.Zero, 1, Vector3.Zero);
        Assert.True(dark.At(Vector3.UnitY).X > 0.9f * color.X && dark.At(-Vector3.UnitY).X < 0.1f * color.X);
    }
}
