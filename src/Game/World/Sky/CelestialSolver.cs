namespace Vantrel.Core;

/// <summary>
/// Positions of sun and moon for a time and place, from low-precision orbital elements. Accurate to a few hundredths of a degree
/// for the sun, about one degree for the moon. Angles are in degrees; directions have X to the east and Z to the north.
/// </summary>
public static class CelestialSolver
{
    // Not the constants of Turn: Rad2Deg differs in the last digit, and all skies were computed with it.
    private const float Deg2Rad = 0.017453292f;
    private const float Rad2Deg = 57.29578f;

    // The moon's orbit: its mean distance in radii of the earth, its eccentricity, and how it is tilted.
    private const float MoonDistance = 60.2666f, MoonEccentricity = 0.0549f, MoonInclination = 5.1454f;

    /// <param name="sunDirection">Towards the sun.</param>
    /// <param name="moonPhase">0 for a new moon, 0.5 for a full one, up to 1.</param>
    /// <param name="starsRotation">Rotation of the stars.</param>
    public readonly record struct Result(
        Vector3 sunDirection, Vector3 moonDirection, float solarElevationDeg, float lunarElevationDeg, float moonPhase, Quaternion starsRotation);

    /// <param name="time">Local time.</param>
    /// <param name="utcOffsetHours">Offset of the local time from UTC.</param>
    public static Result Solve(DateTime time, float latitudeDeg, float longitudeDeg, float utcOffsetHours)
    {
        float universalTime = (float)time.TimeOfDay.TotalHours - utcOffsetHours;
        float day = 367 * time.Year - 7 * (time.Year + (time.Month + 9) / 12) / 4 + 275 * time.Month / 9 + time.Day - 730530 + universalTime / 24;
        float ecliptic = 23.4393f - 3.563e-7f * day;

        float sunPerihelion = Wrap360(282.9404f + 4.70935e-5f * day), sunAnomaly = Wrap360(356.047f + 0.98560023f * day);
        float sunLongitude = SunLongitude(sunPerihelion, sunAnomaly, 0.016709f - 1.151e-9f * day);
        float siderealTime = Wrap360(universalTime * 15 + sunAnomaly + sunPerihelion + 180 + longitudeDeg);
        (float sunAzimuth, float sunAltitude) = FromEcliptic(sunLongitude, 0, ecliptic, siderealTime, latitudeDeg);

        (float moonLongitude, float moonLatitude) = MoonPlace(day, sunPerihelion, sunAnomaly);
        (float moonAzimuth, float moonAltitude) = FromEcliptic(moonLongitude, moonLatitude, ecliptic, siderealTime, latitudeDeg);

        Quaternion stars = Quaternion.CreateFromAxisAngle(Vector3.UnitX, (90 - latitudeDeg) * Deg2Rad)
            * Quaternion.CreateFromAxisAngle(Vector3.UnitY, (siderealTime + 180) * Deg2Rad);
        return new Result(HorizontalToDirection(sunAzimuth, sunAltitude), HorizontalToDirection(moonAzimuth, moonAltitude),
            sunAltitude, moonAltitude, Wrap360(moonLongitude - sunLongitude) / 360, stars);
    }

    /// <summary>Converts equatorial to horizontal coordinates.</summary>
    /// <returns>The azimuth from north through east, and the height.</returns>
    public static (float Azimuth, float Altitude) ToHorizontal(float siderealTime, float rightAscension, float declination, float latitude)
    {
        float hour = siderealTime - rightAscension;
        float x = CosD(hour) * CosD(declination), y = SinD(hour) * CosD(declination), z = SinD(declination);
        float south = x * SinD(latitude) - z * CosD(latitude), up = x * CosD(latitude) + z * SinD(latitude);
        return (AtanD(y, south) + 180, AtanD(up, MathF.Sqrt(south * south + y * y)));
    }

    public static Vector3 HorizontalToDirection(float azimuth, float altitude) =>
        Vector3.Normalize(new Vector3(SinD(azimuth) * CosD(altitude), SinD(altitude), CosD(azimuth) * CosD(altitude)));

    private static float SunLongitude(float perihelion, float anomaly, float eccentricity)
    {
        float eccentric = anomaly + eccentricity * Rad2Deg * SinD(anomaly) * (1 + eccentricity * CosD(anomaly));
        return Wrap360(AtanD(MathF.Sqrt(1 - eccentricity * eccentricity) * SinD(eccentric), CosD(eccentric) - eccentricity) + perihelion);
    }

    /// <summary>Ecliptic longitude and latitude, with the perturbations by the sun.</summary>
    private static (float Longitude, float Latitude) MoonPlace(float day, float sunPerihelion, float sunAnomaly)
    {
        float node = Wrap360(125.1228f - 0.05295381f * day), perigee = Wrap360(318.0634f + 0.16435732f * day), anomaly = Wrap360(115.3654f + 13.064993f * day);
        float eccentric = anomaly + MoonEccentricity * Rad2Deg * SinD(anomaly) * (1 + MoonEccentricity * CosD(anomaly));
        for (int i = 0; i < 3; i++)
            eccentric -= (eccentric - MoonEccentricity * Rad2Deg * SinD(eccentric) - anomaly) / (1 - MoonEccentricity * CosD(eccentric));

        float x = MoonDistance * (CosD(eccentric) - MoonEccentricity);
        float y = MoonDistance * MathF.Sqrt(1 - MoonEccentricity * MoonEccentricity) * SinD(eccentric);
        float distance = MathF.Sqrt(x * x + y * y), along = AtanD(y, x) + perigee;
        float xh = distance * (CosD(node) * CosD(along) - SinD(node) * SinD(along) * CosD(MoonInclination));
        float yh = distance * (SinD(node) * CosD(along) + CosD(node) * SinD(along) * CosD(MoonInclination));
        float zh = distance * SinD(along) * SinD(MoonInclination);

        float sun = sunAnomaly + sunPerihelion, moon = node + anomaly + perigee;
        float apart = moon - sun, fromNode = moon - node;
        float longitude = AtanD(yh, xh)
            - 1.274f * SinD(anomaly - 2 * apart) + 0.658f * SinD(2 * apart) - 0.186f * SinD(sunAnomaly)
            - 0.059f * SinD(2 * anomaly - 2 * apart) - 0.057f * SinD(anomaly - 2 * apart + sunAnomaly) + 0.053f * SinD(anomaly + 2 * apart)
            + 0.046f * SinD(2 * apart - sunAnomaly) + 0.041f * SinD(anomaly - sunAnomaly) - 0.035f * SinD(apart)
            - 0.031f * SinD(anomaly + sunAnomaly) - 0.015f * SinD(2 * fromNode - 2 * apart) + 0.011f * SinD(anomaly - 4 * apart);
        float latitude = AtanD(zh, MathF.Sqrt(xh * xh + yh * yh))
            - 0.173f * SinD(fromNode - 2 * apart) - 0.055f * SinD(anomaly - fromNode - 2 * apart) - 0.046f * SinD(anomaly + fromNode - 2 * apart)
            + 0.033f * SinD(fromNode + 2 * apart) + 0.017f * SinD(2 * anomaly + fromNode);
        return (longitude, latitude);
    }

    private static (float Azimuth, float Altitude) FromEcliptic(float longitude, float latitude, float ecliptic, float siderealTime, float observerLatitude)
    {
        float x = CosD(longitude) * CosD(latitude), across = SinD(longitude) * CosD(latitude), up = SinD(latitude);
        float y = across * CosD(ecliptic) - up * SinD(ecliptic), z = across * SinD(ecliptic) + up * CosD(ecliptic);
        return ToHorizontal(siderealTime, AtanD(y, x), AtanD(z, MathF.Sqrt(x * x + y * y)), observerLatitude);
    }

    private static float Wrap360(float degrees)
    {
        float rest = degrees % 360;
        return rest < 0 ? rest + 360 : rest;
    }

    private static float SinD(float degrees) => MathF.Sin(degrees * Deg2Rad);
    private static float CosD(float degrees) => MathF.Cos(degrees * Deg2Rad);
    private static float AtanD(float y, float x) => MathF.Atan2(y, x) * Rad2Deg;
}
