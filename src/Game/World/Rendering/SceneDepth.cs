namespace Vantrel.Core;

[Flags]
public enum ESceneDepthReader
{
    None = 0, Map = 1, WaterSurface = 2, Weather = 4, Precipitation = 8, VfxSoftParticles = 16,
    VehicleDecal = 32, RtsFogOfWar = 64, Fsr2 = 128, GlobalIllumination = 256
}

/// <summary>The systems that need the scene depth. Each sets and clears its own bit.</summary>
public static class SceneDepth
{
    private const string SoftParticlesKeyword = "_SOFT_PARTICLES";

    public static readonly ShaderProperty SoftParticlesId = ShaderProperty.Id("_OrvelSoftParticles");

    public static ESceneDepthReader Readers { get; private set; }
    public static bool Available => Readers != ESceneDepthReader.None;
    public static bool SoftParticles => (Readers & ESceneDepthReader.VfxSoftParticles) != 0;

    public static void Request(ESceneDepthReader reader, bool wanted)
    {
        bool wereSoft = SoftParticles;
        Readers = wanted ? Readers | reader : Readers & ~reader;
        if (SoftParticles != wereSoft)
            Push();
    }

    /// <summary>Sets the shader state for soft particles: packages read the number, the game's shaders the keyword.</summary>
    public static void Push()
    {
        ShaderGlobals.Set(SoftParticlesId, SoftParticles ? 1 : 0);
        ShaderGlobals.SetKeyword(SoftParticlesKeyword, SoftParticles);
    }

    public static void Reset()
    {
        Readers = ESceneDepthReader.None;
        Push();
    }

    public static string Describe() => $"readers={Readers} available={Available} softParticles={SoftParticles}";
}
