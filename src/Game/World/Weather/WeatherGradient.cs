namespace Vantrel.Core;

/// <summary>Adapts the colours of a clear day to the cloud cover.</summary>
public static class WeatherGradient
{
    /// <summary>
    /// Divisor from the weather's fog density, per kilometre, to that of the renderer's own, squared fog, per metre:
    /// 1000 √ln 2, so that both hide half at the same distance.
    /// </summary>
    private const float FogToSquared = 832.55f;

    private static readonly Vector3 OvercastLight = new(0.5f, 0.52f, 0.56f);

    /// <summary>Computes the state's gradient and ambient light.</summary>
    public static void Resolve(ref WeatherState state, SkyLightingProfile lighting)
    {
        SkyGradientKeyframe sky = SkyDayCycleDefault.Sample(SkyDayCycleDefault.Clear, state.dayFraction * 24);
        SkyLightModel.ApplySunElevation(ref sky, state.solarElevation);
        float cover = Math.Clamp(state.cloudCoverage, 0, 1), overcast = Math.Clamp(2 * cover - 1, 0, 1), dim = 1.6f - 1.1f * overcast;
        Vector3 clear = SkyAmbientModel.UpIrradiance(sky, state.sunDirection, state.nightFactor), tint = state.skyTint.Rgb;
        Vector3 night = lighting.nightSkyFloor.Rgb * state.nightFactor, glow = night * (lighting.nightDeckGlow * dim), deck = clear * dim + glow;
        state.deckTopIrradiance = clear + sky.lightColor * (sky.lightIntensity * MathF.Max(state.sunDirection.Y, 0));

        Cover(ref sky, deck, tint, cover);
        sky.skyHdr *= 1 - 0.28f * cover;
        sky.sunDisc *= 1 - MathF.Min(1.2f * cover, 1);
        sky.sunHalo *= tint;
        sky.sunHaloIntensity *= 1 - cover;
        sky.lightColor = Vector3.Lerp(sky.lightColor, OvercastLight, 0.55f * cover);
        sky.lightIntensity *= (1 - 0.72f * cover) * state.directIntensityMul;

        // The deck's glow at night is in the gradient already, and must not light the land a second time.
        var glowing = new SkyGradientKeyframe { zenithTransitionPos = sky.zenithTransitionPos, skyHdr = sky.skyHdr };
        Cover(ref glowing, glow, tint, cover);
        state.probeFloor = night - SkyAmbientModel.UpIrradiance(glowing, state.sunDirection, state.nightFactor);
        state.ambientSky = (SkyAmbientModel.UpIrradiance(sky, state.sunDirection, state.nightFactor) + state.probeFloor) * state.ambientIntensityMul;

        sky.starIntensity *= (1 - cover) * state.nightFactor;
        sky.fogDensity = (state.fogDensity + state.fogDensity2) / FogToSquared;
        sky.fogColor = Vector3.Lerp(sky.horizon, sky.horizonSun, 0.25f) * sky.skyHdr;
        sky.cloudBase = tint * Vector3.Lerp(sky.cloudBase, 1.3f * deck, overcast);
        sky.cloudMid = tint * Vector3.Lerp(sky.cloudMid, 0.8f * deck, overcast);
        sky.cloudShadow = tint * Vector3.Lerp(sky.cloudShadow, 0.45f * deck, overcast);
        state.gradient = sky;
    }

    private static void Cover(ref SkyGradientKeyframe sky, Vector3 deck, Vector3 tint, float cover)
    {
        sky.zenith = tint * Vector3.Lerp(sky.zenith, deck, 0.85f * cover);
        sky.zenithTransition = tint * Vector3.Lerp(sky.zenithTransition, deck, 0.85f * cover);
        sky.horizon = tint * Vector3.Lerp(sky.horizon, 1.1f * deck, 0.7f * cover);
        sky.horizonSun = tint * Vector3.Lerp(sky.horizonSun, deck, 0.9f * cover);
    }
}
