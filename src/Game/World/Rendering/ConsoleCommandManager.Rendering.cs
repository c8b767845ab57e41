/*
 * Registers console commands that forward to the render pipeline, the reader registries and the
 * weather system. Handlers look up their target when they run, so registering them touches none of
 * these services.
 */
namespace Vantrel.Core;

// Commands for the renderer and the weather.
public sealed partial class ConsoleCommandManager
{
    private const int TimedFrames = 120;

    private static void AddPictureCommands()
    {
        GameLog.AddCommand("RenderView", "Shows None, Depth, Normals, Overdraw or Cascades in place of the picture",
            static (DebugView view) => SceneHost.Current.Service<RenderPipeline>().DebugView = view);
        // Reads the registries without changing them. The probe part ends with the pipeline's own
        // flag, which prints as blank while no pipeline is set.
        GameLog.AddCommand(CommandScope.Everywhere, "RenderReaders", "Who needs the depth of the scene, and who reflection probes",
            static () => GameLog.Info(LogModule.System, $"depth: {SceneDepth.Describe()}; probes: {RealtimeReflection.Describe()}"));
        GameLog.AddCommand("Weather", "Blends the running weather into another kind", static (WeatherAPI weather) => WeatherSystem.Instance.SetWeather(weather));
        GameLog.AddCommand("WeatherTime", "Sets the hour and minute of the running weather", static (int hour, int minute) => WeatherSystem.Instance.SetTimeOfDay(hour, minute));
        GameLog.AddCommand(CommandScope.Everywhere, "WeatherDiag", "Light, fog and tier of the weather", static () => WeatherSystem.Instance.LogDiagnostics("console"));
        // The command returns without awaiting the timing task, so a result can arrive after it.
        GameLog.AddCommand(CommandScope.Everywhere, "WeatherPasses", "What each pass of the sky takes", static () => WeatherSystem.Instance.LogPassTimingsAsync(TimedFrames).Forget("Timing the sky"));
    }
}
