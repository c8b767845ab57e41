namespace Vantrel.Core;

/// <summary>Tuning of the look and the movement of the sea. Units are metres and seconds unless a name has another.</summary>
public sealed class WaterTuning
{
    /// <summary>Must be incremented after a change, so that ships recreate their foam.</summary>
    public int Version;

    // The water itself. Absorption and scattering are per metre.
    public Color absorption = new(0.4f, 0.12f, 0.05f), scattering = new(0.02f, 0.07f, 0.085f);
    public float anisotropy = 0.4f, ambientTerm = 0.85f, directTerm = 1, sunDiffuse = 0.08f, edgeFade = 0.3f, refractionStrength = 0.08f;

    // Subsurface scattering in the crests.
    public float sssIntensity = 4, sssPinchMin = 0.1f, sssPinchMax = 0.7f, sssPinchFalloff = 1.5f, sssDirectionalFalloff = 4;

    // Reflections.
    public float smoothness = 0.94f, smoothnessFar = 0.55f, smoothnessFarDistance = 800, minReflectionY = 0.05f;

    // The waves. Fetch is the distance over which the wind has blown.
    public int seed = 1337;
    public float fetchKm = 30, peakEnhancement = 2, directionalSpread = 7, minWindSpeed = 2.5f, windToWaveScale = 1, maxSignificantWaveHeight = 1.5f;
    public float choppiness = 1, minWavelength = 4, maxWavelength = 256, crossfadeAngleDeg = 12, crossfadeSeconds = 2;
    public Vector2 defaultWindDirection = new(0.8f, 0.6f);
    public float defaultWindSpeed = 6;

    // Whitecaps and surf.
    public Color foamColor = new(0.9f, 0.94f, 0.96f);
    public float foamJacobianThreshold = 0.6f, foamCrestStart = 0.1f, foamWaveAmount = 2, foamBaseAmount, shorelineFoamWidth = 1.5f;
    public float foamTiling = 16, foamSubTiling = 1.93f, foamSpeed = 0.02f, foamSubSpeed = 0.1f, foamWindStart = 5, foamWindFull = 15;

    // Ripples.
    public float detailTiling = 9, detailSecondScale = 3.1f, detailStrength = 0.4f, detailScrollSpeed = 0.06f, detailFlatStart = 40, detailFlatEnd = 160;
    public float chopPatchSize = 16, chopLoopSeconds = 6, chopStrength = 1, chopWindStart = 1, chopWindFull = 7;

    // Disturbances by hulls and shells.
    public float simDamping = 0.05f, simCourant = 0.7f, simGravity = 9.81f, simFrequency = 60;
    public int simMaxSubsteps = 2, simCascades = 3;
    public float simHorizontalDisplace = 3, simDisplaceClamp = 0.3f, sphereWeight = 4, disturbImpulse = 6;
    public float simFoamFadeRate = 0.1f, simFoamStrength = 3.27f, simFoamCoverage = 0.569f, dynNormalStrength = 1, dynEdgeFade = 20;
    public float stampRingSeconds = 2, stampRingSpeed = 2.5f;

    // The square around the camera in which wakes are drawn.
    public float wakeFieldSize = 800, wakeFieldMaxSize = 3200, wakeEdgeFade = 40, wakeHeightMaxSpacing = 24;

    // The foam behind ships.
    public float fxFoamIntensity = 1, fxFoamTiling = 10, fxTrailScale = 1, fxTrailLifeScale = 6, fxTrailDensity = 1, fxBowTrailAft = 0.05f;
    public float fxSternTrailAhead = 0.27f, fxSternGrow = 1, fxTrailStretch = 1, fxTrailSpread = 1, fxSolidCore = 0.8f;
    public bool fxWakeLines;

    // The wakes of torpedoes and wading vehicles.
    public float wakeLength = 600, wakeTorpedoSeconds = 60, wakeTorpedoWidth = 3, wakeTorpedoFoam = 1.5f;
    public float wakeTankSeconds = 20, wakeTankWidth = 1, wakeTankEndWidth = 1.6f, wakeTankFoam = 1.2f;

    // The view under water.
    public float underwaterDensity = 0.3f, underwaterDepthFalloff = 0.08f;
    public float causticsScale = 5, causticsStrength = 3.2f, causticsDistortion = 0.16f;

    // The mesh.
    public float baseSpacing = 2, farDiscRadius = 20_000;
    public float tessEdgePerMetre = 0.0125f, tessMinEdge = 0.25f, tessMaxFactor = 16, tessDistance = 150;

    /// <summary>Amount of foam at a wind speed: from 0 in a light wind to 1 where every crest breaks.</summary>
    public float FoamAt(float windSpeed) => Ramp(foamWindStart, foamWindFull, windSpeed);

    public float ChopAt(float windSpeed) => Ramp(chopWindStart, chopWindFull, windSpeed) * chopStrength;

    private static float Ramp(float start, float full, float value) => start == full ? 0 : Math.Clamp((value - start) / (full - start), 0, 1);
}
