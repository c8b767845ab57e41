/*
 * Checks the calculations behind the sky without drawing anything. CelestialSolver is compared
 * with known positions of sun and moon and with the moon's phases, SkyDayCycleDefault with its own
 * keys, and SkyAmbientModel with a sky of one colour, whose light can be told in advance. The
 * functions are called directly, so no game or scene has to be started.
 */
using System.Globalization;
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.World;

public sealed class SkyTests
{
    /// <summary>
    /// Azimuth runs from north through east: the noon sun is at 180 in the north and at 0 south of
    /// the tropics, and at 70 degrees north it is still up at midnight in June. Noon heights follow
    /// from 90 minus the latitude plus the sun's declination, so 90 - 50 + 23.4 = 63.4.
    /// </summary>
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
        // A dot product of 0.998 is an angle of about 3.6 degrees. The upper bound lies just above
        // 1 because of rounding.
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
        // The phase is a circle on which 1 is 0 again. A result of 0.99 for a new moon is off by
        // 0.01, not by 0.99.
        Assert.InRange(MathF.Min(off, 1 - off), 0, 0.015f);
        // The phase is also the angle between sun and moon as part of a full turn: together at 0,
        // square at 0.25, opposite at 0.5. The margin leaves room for the tilt of the moon's path,
        // about 7 degrees at a quarter.
        Assert.InRange(Vector3.Dot(sky.sunDirection, sky.moonDirection), MathF.Cos(phase * 2 * MathF.PI) - 0.12f, MathF.Cos(phase * 2 * MathF.PI) + 0.12f);
    }

    /// <summary>Reference values from astronomy-engine 2.1.19, for an observer at sea level and without refraction.</summary>
    [Theory]
    [InlineData("2019-01-03 01:00", 45, 0, 73.50f, -41.13f, 0.906f)]
    [InlineData("2019-08-02 08:17", 50, 10, 98.70f, 26.84f, 0.047f)]
    [InlineData("2020-02-29 15:34", -34, 151, 250.71f, -47.71f, 0.182f)]
    [InlineData("2020-09-27 22:51", 64, -22, 182.62f, 6.67f, 0.378f)]
    [InlineData("2021-04-27 06:08", 1, 104, 128.05f, -72.59f, 0.504f)]
    [InlineData("2021-11-24 13:25", 45, 0, 326.08f, -13.44f, 0.656f)]
    [InlineData("2022-06-23 20:42", 50, 10, 21.60f, -26.89f, 0.839f)]
    [InlineData("2023-01-21 03:59", -34, 151, 272.62f, 56.13f, 0.972f)]
    [InlineData("2023-08-20 11:16", 64, -22, 104.35f, 2.21f, 0.124f)]
    [InlineData("2024-03-18 18:33", 1, 104, 297.54f, -0.13f, 0.302f)]
    [InlineData("2024-10-16 01:50", 45, 0, 239.51f, 27.31f, 0.445f)]
    [InlineData("2025-05-15 09:07", 50, 10, 269.56f, -38.69f, 0.582f)]
    [InlineData("2025-12-12 16:24", -34, 151, 73.99f, 23.77f, 0.776f)]
    [InlineData("2026-07-11 23:41", 64, -22, 8.41f, 0.89f, 0.905f)]
    [InlineData("2027-02-08 06:58", 1, 104, 224.16f, 78.09f, 0.050f)]
    [InlineData("2027-09-07 14:15", 45, 0, 136.28f, 3.91f, 0.244f)]
    [InlineData("2028-04-05 21:32", 50, 10, 207.88f, 46.45f, 0.364f)]
    [InlineData("2028-11-03 04:49", -34, 151, 98.94f, -54.03f, 0.526f)]
    [InlineData("2029-06-02 12:06", 64, -22, 261.47f, -7.35f, 0.701f)]
    [InlineData("2029-12-30 19:23", 1, 104, 108.89f, 5.15f, 0.838f)]
    public void The_moon_stands_where_an_ephemeris_says(string universalTime, float latitude, float longitude, float azimuth, float height, float phase)
    {
        // The clock is put ahead and the same offset is passed to the solver, so the two must
        // cancel out. A wrong sign would move the time by six hours and turn the moon far out of
        // the tolerance.
        const int HoursAhead = 3;
        CelestialSolver.Result sky = CelestialSolver.Solve(DateTime.Parse(universalTime, CultureInfo.InvariantCulture).AddHours(HoursAhead), latitude, longitude, HoursAhead);
        Assert.InRange(Turn.Between(sky.moonDirection, CelestialSolver.HorizontalToDirection(azimuth, height)), 0, 1.5f);
        // 0.004 of a lunar month is a little under three hours.
        Assert.Equal(phase, sky.moonPhase, 0.004f);
    }

    [Fact]
    public void Hours_between_keys_are_blended_and_days_follow_each_other()
    {
        SkyGradientKeyframe At(float hour) => SkyDayCycleDefault.Sample(SkyDayCycleDefault.Clear, hour);
        // Hours outside the day wrap round: 26 is 2 o'clock, and -1 is 23 o'clock of the day
        // before.
        Assert.Equal(At(2), At(26));
        Assert.Equal(At(23), At(-1));
        // 6.75 lies midway between the hours of the second and the third key, hence the blend of
        // one half.
        Assert.Equal(SkyGradientKeyframe.Lerp(SkyDayCycleDefault.Clear[1], SkyDayCycleDefault.Clear[2], 0.5f), At(6.75f));
        // Midnight must look the same from both ends of the day. Only the stored hour may differ,
        // so it is set equal on both sides.
        Assert.Equal(At(0) with { hour = 24 }, At(24) with { hour = 24 });
    }

    [Fact]
    public void An_even_sky_lights_with_its_own_colour()
    {
        var color = new Vector3(0.2f, 0.4f, 0.7f);
        SkyGradientKeyframe even = SkyDayCycleDefault.Clear[3] with { zenith = color, zenithTransition = color, horizon = color, horizonSun = color };
        Vector3 sun = Vector3.Normalize(new Vector3(1, 0.2f, 0));
        // The irradiance is scaled so that a sky of one colour gives back that colour, without a
        // factor of pi.
        Assert.InRange(Vector3.Distance(color, SkyAmbientModel.UpIrradiance(even, sun, 0)), 0, 0.001f);

        // The last argument is the light from below. With the sky's own colour there, the probe
        // must give the same result for normals in any direction, downward ones included.
        LightProbe probe = SkyAmbientModel.BuildProbe(even, sun, 0, Vector3.Zero, 1, color);
        foreach (Vector3 normal in (Vector3[])[Vector3.UnitY, -Vector3.UnitY, Vector3.UnitX, Vector3.Normalize(new Vector3(1, -2, 3))])
            Assert.InRange(Vector3.Distance(color, probe.At(normal)), 0, 0.01f);

        // With black below, a surface facing up keeps over 90 percent of the light and one facing
        // down gets less than 10. One channel is enough, as the sky has a single colour.
        LightProbe dark = SkyAmbientModel.BuildProbe(even, sun, 0, Vector3.Zero, 1, Vector3.Zero);
        Assert.True(dark.At(Vector3.UnitY).X > 0.9f * color.X && dark.At(-Vector3.UnitY).X < 0.1f * color.X);
    }
}
