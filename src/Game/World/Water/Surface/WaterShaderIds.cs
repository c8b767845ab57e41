/*
 * Resolves the names of the sea's shader properties once, when the type is first used, so that the
 * code which writes them each frame handles ids instead of strings. The render feature,
 * WaterGpuBridgeComponent and WaterSurfaceComponent share these fields. A name must match its
 * shader exactly, as the compiler cannot check it. All but the last group and the keywords are
 * meant for globals or passes; the last group belongs to single materials.
 */
namespace Vantrel.Core;

/// <summary>Shader properties of the sea. Shaders of packages rely on the names.</summary>
public static class WaterShaderIds
{
    /// <summary>
    /// Limits for the surface shader's MaximumLod: WaterSurfaceComponent writes 400 while
    /// tessellation is active and 300 otherwise, so the shader's levels must fit these numbers.
    /// </summary>
    public const int ShaderLodTessellated = 400, ShaderLodPlain = 300;
    /// <summary>
    /// Far and refraction exclude each other: WaterSurfaceComponent never enables refraction on a
    /// far material.
    /// </summary>
    public const string KeywordFar = "_ORVEL_WATER_FAR", KeywordLite = "_ORVEL_WATER_LITE", KeywordRefraction = "_ORVEL_WATER_REFRACTION", KeywordDebug = "_ORVEL_WATER_DEBUG";

    public static readonly ShaderProperty WaveA = Id("_OrvelWaveA"), WaveB = Id("_OrvelWaveB");
    /// <summary>
    /// The position in the array equals the number in the name, so the order must be kept.
    /// </summary>
    public static readonly ShaderProperty[] SimCascade = [Id("_OrvelWaterSim0"), Id("_OrvelWaterSim1"), Id("_OrvelWaterSim2"), Id("_OrvelWaterSim3")];

    // The waves and the look of the sea.
    public static readonly ShaderProperty WaveParams = Id("_OrvelWaterWaveParams"), Origin = Id("_OrvelWaterOrigin"), Wind = Id("_OrvelWaterWind");
    /// <summary>
    /// SeaState changes with each update, whereas the two colours are written with tier and tuning.
    /// </summary>
    public static readonly ShaderProperty SeaState = Id("_OrvelWaterSeaState"), Absorption = Id("_OrvelWaterAbsorption"), Scattering = Id("_OrvelWaterScattering");
    public static readonly ShaderProperty Volume = Id("_OrvelWaterVolume"), Sss = Id("_OrvelWaterSss"), Surface = Id("_OrvelWaterSurface");
    public static readonly ShaderProperty Edge = Id("_OrvelWaterEdge"), Detail = Id("_OrvelWaterDetail"), DetailFade = Id("_OrvelWaterDetailFade");
    public static readonly ShaderProperty Foam = Id("_OrvelWaterFoam"), FoamParams = Id("_OrvelWaterFoamParams"), FoamMotion = Id("_OrvelWaterFoamMotion");
    /// <summary>
    /// These three follow different rhythms: Chop is written on each update, Debug when the view is
    /// changed, and Tess with tier and tuning.
    /// </summary>
    public static readonly ShaderProperty Chop = Id("_OrvelWaterChop"), Debug = Id("_OrvelWaterDebug"), Tess = Id("_OrvelWaterTess");
    public static readonly ShaderProperty ChopTex = Id("_OrvelWaterChopTex"), FoamTex = Id("_OrvelWaterFoamTex"), NormalTex = Id("_OrvelWaterNormalTex");

    // Disturbances by hulls and shells.
    public static readonly ShaderProperty DynParams = Id("_OrvelWaterDynParams"), DynMode = Id("_OrvelWaterDynMode"), DynTex = Id("_OrvelWaterDynTex");
    public static readonly ShaderProperty DynNormalTex = Id("_OrvelWaterDynNormalTex"), DynWindow = Id("_OrvelWaterDynWindow"), DynWindowPrev = Id("_OrvelWaterDynWindowPrev");
    public static readonly ShaderProperty WindowVP = Id("_OrvelWaterWindowVP"), DynSim = Id("_OrvelWaterDynSim"), DynFoamSim = Id("_OrvelWaterDynFoamSim");
    public static readonly ShaderProperty DynNormalGen = Id("_OrvelWaterDynNormalGen"), SimPrev = Id("_OrvelWaterSimPrev"), DynCascade = Id("_OrvelWaterDynCascade");
    public static readonly ShaderProperty DynCascadeCount = Id("_OrvelWaterDynCascadeCount"), DynHeightTex = Id("_OrvelWaterDynHeightTex"), FoamPrev = Id("_OrvelWaterFoamPrev");
    public static readonly ShaderProperty FoamSim = Id("_OrvelWaterFoamSim"), DynSrc = Id("_OrvelWaterDynSrc"), StampParams = Id("_OrvelWaterStampParams");
    public static readonly ShaderProperty StampRing = Id("_OrvelWaterStampRing"), StampTex = Id("_OrvelWaterStampTex");

    // The view under water.
    public static readonly ShaderProperty UnderwaterSource = Id("_OrvelWaterUnderwaterSource"), Underwater = Id("_OrvelWaterUnderwater"), Caustics = Id("_OrvelWaterCaustics");
    public static readonly ShaderProperty CausticsTex = Id("_OrvelWaterCausticsTex");

    // Foam behind ships, and wakes.
    public static readonly ShaderProperty FxTex = Id("_OrvelWaterFxTex"), FxMode = Id("_OrvelWaterFxMode"), FxFoamTex = Id("_OrvelWaterFxFoamTex");
    public static readonly ShaderProperty FxRampTex = Id("_OrvelWaterFxRampTex"), FxParams = Id("_OrvelWaterFxParams"), WakeParams = Id("_OrvelWaterWakeParams");
    /// <summary>
    /// WakeMode is reset together with DynMode, so both fall back to neutral in the same call.
    /// </summary>
    public static readonly ShaderProperty WakeMode = Id("_OrvelWaterWakeMode"), WakeTex = Id("_OrvelWaterWakeTex"), WakeNormalTex = Id("_OrvelWaterWakeNormalTex");

    // Set on each ring's material.
    public static readonly ShaderProperty MatWaveCount = Id("_WaveCount"), MatWaveVarianceTail = Id("_WaveVarianceTail");
    /// <summary>
    /// Written once, when the material is made, since a ring's spacing and fade do not change until
    /// the rings are rebuilt.
    /// </summary>
    public static readonly ShaderProperty MatRingSpacing = Id("_RingSpacing"), MatRingOuterFade = Id("_RingOuterFade");

    private static ShaderProperty Id(string name) => ShaderProperty.Id(name);
}
