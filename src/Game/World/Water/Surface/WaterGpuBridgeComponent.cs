/*
 * Sends the sea's look and waves to global shader properties, which any water material can read.
 * Textures are written once on activation, values from tier and tuning when ApplyTier calls
 * PushStatic, and wave and weather values on each Update through PushDynamic. A change to the
 * tuning's static values therefore shows only after PushStatic runs again. Many lengths are sent
 * as reciprocals, and Floor keeps those divisions finite. Deactivation resets the wave count, sea
 * state and debug view.
 */
using Ids = Vantrel.Core.WaterShaderIds;

namespace Vantrel.Core;

public readonly record struct WaterGpuBridgeComponentConfig(IWaterStateSource Source, WaterCatalog Catalog, WaterTuning Tuning);

/// <summary>
/// Writes the state of the sea to shader globals. The components of the vectors are documented in the sea's shaders.
/// </summary>
public sealed class WaterGpuBridgeComponent : GameComponent<WaterGpuBridgeComponentConfig>, INotPooled, IUpdatable
{
    /// <summary>
    /// Lowest divisor: a tiling of 0 is sent as 1 / 0.001 = 1000 instead of infinity, and negative
    /// values are raised as well.
    /// </summary>
    private const float MinDivisor = 0.001f;
    private const float CausticsSpeed = 0.07f;

    /// <summary>Time wraps after this many seconds, as a float would soon be too coarse.</summary>
    private const double ClockRound = 3600;

    private WaterQualityTier _tier;

    public override int UpdateOrder => 210;

    public int DebugView
    {
        get;
        // One assignment stores the value for the getter and passes it on to the shader.
        set => ShaderGlobals.Set(Ids.Debug, field = value);
    }

    public static void SetChopTexture(Texture? chop) => ShaderGlobals.SetTexture(Ids.ChopTex, chop);
    public static void SetCausticsTexture(Texture? caustics) => ShaderGlobals.SetTexture(Ids.CausticsTex, caustics);

    public static void SetLookTextures(Texture? foam, Texture? normal)
    {
        ShaderGlobals.SetTexture(Ids.FoamTex, foam);
        ShaderGlobals.SetTexture(Ids.NormalTex, normal);
    }

    public static void SetFxTextures(Texture? foam, Texture? ramp)
    {
        ShaderGlobals.SetTexture(Ids.FxFoamTex, foam);
        ShaderGlobals.SetTexture(Ids.FxRampTex, ramp);
    }

    public override void OnActivate()
    {
        WaterCatalog catalog = Config.Catalog;
        SetChopTexture(catalog.chopFlipbook);
        SetLookTextures(catalog.foamTexture, catalog.normalTexture);
        SetCausticsTexture(catalog.causticsTexture);
        SetFxTextures(catalog.fxFoamTexture, catalog.fxFoamRamp);
    }

    public void Update(float dt) => PushDynamic();

    public override void OnDeactivate()
    {
        Set(Ids.WaveParams, 0, 0, 0, 0);
        // The first and last components stay at 1, not 0, in keeping with PushDynamic, which
        // floors both above zero.
        Set(Ids.SeaState, 1, 0, 0, 1);
        DebugView = 0;
        base.OnDeactivate();
    }

    public void ApplyTier(in WaterQualityTier tier)
    {
        _tier = tier;
        PushStatic();
    }

    /// <summary>Writes the values that change only with tier and tuning.</summary>
    public void PushStatic()
    {
        WaterTuning t = Config.Tuning;
        // Floored before use, because the fade's length below is measured from the value that is
        // really sent. A start of 50 and an end of 250 give 1 / 200 = 0.005; an end before the
        // start gives 1000, which is nearly a hard step.
        float flatStart = Floor(t.detailFlatStart);
        ShaderGlobals.Set(Ids.Absorption, (Vector4)(t.absorption with { A = 0 }));
        ShaderGlobals.Set(Ids.Scattering, (Vector4)(t.scattering with { A = 0 }));
        ShaderGlobals.Set(Ids.Foam, t.foamColor with { A = 1 });
        Set(Ids.Volume, t.anisotropy, t.ambientTerm, t.directTerm, t.refractionStrength);
        Set(Ids.Sss, t.sssIntensity, t.sssPinchMin, t.sssPinchMax, t.sssPinchFalloff);
        Set(Ids.Surface, t.smoothness, t.smoothnessFar, 1 / Floor(t.smoothnessFarDistance), t.minReflectionY);
        Set(Ids.Edge, Floor(t.edgeFade), 0, t.sssDirectionalFalloff, t.sunDiffuse);
        Set(Ids.FoamMotion, t.foamSpeed, t.foamSubSpeed, t.foamSubTiling, 0);
        Set(Ids.FxParams, t.fxFoamIntensity, 1 / Floor(t.fxFoamTiling), t.fxSolidCore, 0);
        Set(Ids.Detail, 1 / Floor(t.detailTiling), t.detailSecondScale, t.detailStrength, t.detailScrollSpeed);
        Set(Ids.DetailFade, flatStart, 1 / Floor(t.detailFlatEnd - flatStart), _tier.detailLayers, _tier.rainRipple ? 1 : 0);
        // A tier limit of 0 means no limit. With 32 in the tuning, a tier limit of 16 gives 16 and
        // a limit of 0 gives 32.
        Set(Ids.Tess, t.tessEdgePerMetre, t.tessMinEdge, _tier.tessMaxFactor > 0 ? MathF.Min(t.tessMaxFactor, _tier.tessMaxFactor) : t.tessMaxFactor, t.tessDistance);
        Set(Ids.Underwater, t.underwaterDensity, t.underwaterDepthFalloff, _tier.underwaterFx >= 1 ? 1 : 0, t.baseSpacing);
        Set(Ids.Caustics, 1 / Floor(t.causticsScale), t.causticsStrength, t.causticsDistortion, CausticsSpeed);
    }

    public void PushDynamic()
    {
        (WaterTuning t, WaterWaveBuffer waves) = (Config.Tuning, Config.Source.Waves);
        ref readonly WaterState state = ref Config.Source.State;
        // The source may ask for more waves than the buffer holds, so the smaller number wins.
        int count = Math.Min(Config.Source.VisibleWaveCount, waves.Count);
        // Both arrays are sent whole; the count in WaveParams tells how many entries are in use.
        ShaderGlobals.Set(Ids.WaveA, waves.A);
        ShaderGlobals.Set(Ids.WaveB, waves.B);
        Set(Ids.WaveParams, count, state.seaLevel, state.foamThreshold, state.foamStrength);
        // The remainder is taken in double precision before the cast: 7265.5 seconds become 65.5.
        // Below 3600 a float still resolves about a quarter of a millisecond, whereas casting
        // first would lose that in a long session.
        Set(Ids.Origin, state.origin.X, state.origin.Y, 0, (float)(state.elapsedSeconds % ClockRound));
        Set(Ids.Wind, state.windDirection.X, state.windDirection.Y, 0, state.rain);
        // The height is capped by that of the waves in use, so a tier with fewer waves does not
        // report a sea higher than the one drawn.
        Set(Ids.SeaState, Floor(MathF.Min(state.significantWaveHeight, waves.HeightOfFirst(count))), 0, t.foamCrestStart, Floor(t.shorelineFoamWidth));
        Set(Ids.FoamParams, t.foamWaveAmount, t.foamBaseAmount, 1 / Floor(t.foamTiling), t.FoamAt(state.windSpeed));
        // A tier without chop sends a strength of 0, while size and loop time stay valid divisors.
        Set(Ids.Chop, 1 / Floor(t.chopPatchSize), Floor(t.chopLoopSeconds), _tier.chop ? t.ChopAt(state.windSpeed) : 0, 0);
    }

    private static float Floor(float divisor) => MathF.Max(divisor, MinDivisor);

    private static void Set(ShaderProperty id, float x, float y, float z, float w) => ShaderGlobals.Set(id, new Vector4(x, y, z, w));
}
