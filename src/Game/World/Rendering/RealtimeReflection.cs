/*
 * Keeps a set of flags for the systems that want live reflection probes and copies whether it is
 * non-empty into the pipeline's quality.
 */
namespace Vantrel.Core;

[Flags]
public enum ERealtimeReflectionReader { None = 0, WeatherSky = 1 }

/// <summary>The systems that need reflection probes to be rendered at run time.</summary>
public static class RealtimeReflection
{
    public static ERealtimeReflectionReader Readers { get; private set; }
    public static bool Available => Readers != ERealtimeReflectionReader.None;

    public static void Request(ERealtimeReflectionReader reader, bool wanted)
    {
        ERealtimeReflectionReader before = Readers;
        // Flags are not counted: two requests by WeatherSky still give 1, and a single release
        // returns to 0.
        Readers = wanted ? Readers | reader : Readers & ~reader;
        if (Readers != before)
            Push();
    }

    public static void Push()
    {
        if (RpnPipelineUtils.Current is { } pipeline)
            pipeline.Quality = pipeline.Quality with { EnableReflectionProbes = Available };
    }

    /// <summary>
    /// Pushes even if nothing changed, so the pipeline's flag is cleared too.
    /// </summary>
    public static void Reset()
    {
        Readers = ERealtimeReflectionReader.None;
        Push();
    }

    public static string Describe() => $"readers={Readers} available={Available} flag={RpnPipelineUtils.Current?.Quality.EnableReflectionProbes}";
}
