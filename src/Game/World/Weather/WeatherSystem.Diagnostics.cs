/*
 * Writes the state of the sky to the log in two forms: a single line with weather, light, fog and
 * quality tier, and a table of average render pass times. The single line is logged when the
 * weather is built and when a player's choice is applied, while the timings take a number of drawn
 * frames to collect. Both format numbers with the invariant culture, so logs from devices in
 * different languages compare directly.
 */
using System.Globalization;
using System.Text;

namespace Vantrel.Core;

// Console diagnostics, which help to explain a faulty sky from the log alone.
public sealed partial class WeatherSystem
{
    public void LogDiagnostics(string reason)
    {
        // Also guards the null-forgiving reads below, as the entity and its state component are
        // set and cleared together.
        if (!IsActive)
        {
            GameLog.Info(LogModule.System, $"[Weather] {reason}: inactive");
            return;
        }

        // Copies the struct, so the whole line describes one moment.
        WeatherState state = _stateComponent!.State;
        // Without a rig or light, its fields in the line are left blank.
        Light? light = _rig?.celestialLight;
        Atmosphere air = _entity!.Get<SkyLightingComponent>()!.Air;
        RenderPipeline pipeline = SceneHost.Current.Service<RenderPipeline>();
        GameLog.Info(LogModule.System, string.Create(CultureInfo.InvariantCulture,
            $"[Weather] {reason}: weather={CurrentWeather} time={CurrentDateTime:yyyy-MM-dd HH:mm} " +
            $"mode={_stateComponent.Clock.ProgressMode} sunElev={state.solarElevation:F1} sunDir={state.sunDirection:F2} " +
            $"light(on={light?.Enabled} i={light?.Intensity:F2} c={light?.Color}) ambient={(air.Ambient is null ? "Sky" : "Custom")} " +
            $"fog(on={air.HasFog} mode={air.FogMode} d={air.FogDensity:F5} c={air.FogColor:F3}) " +
            $"skybox={air.Sky?.Name ?? "null"}/{air.Sky?.Shader.Name ?? "null"} altKm={state.cameraAltitudeKm:F3} gfx={pipeline.Device.Api} " +
            $"tier(cloud={Tier.cloudRenderer} pano={Tier.panoramaWidth}/{Tier.panoramaCycleFrames}f " +
            $"steps={Tier.cloudSteps}/{Tier.cloudLightSteps} lut={Tier.skyViewWidth}x{Tier.skyViewHeight} " +
            $"atmo={Tier.atmospherePass} vol={Tier.volumetrics}) realtimeProbes={pipeline.Quality.EnableReflectionProbes}"));
    }

    /// <summary>Measures the render passes of the sky over this number of frames.</summary>
    /// <returns>The text that was logged.</returns>
    public async Task<string> LogPassTimingsAsync(int frames)
    {
        GraphicsDevice device = SceneHost.Current.Service<RenderPipeline>().Device;
        var times = new List<PassTime>();
        // Remembered so that timing which was already on stays on afterwards; the finally block
        // restores it even if waiting for a frame throws.
        bool wasTiming = device.TimesPasses;
        device.TimesPasses = true;
        try
        {
            for (int i = 0; i < frames; i++)
            {
                await Frame.Drawn(Object.Token);
                // Read only after the frame is drawn, and gathered in one list for all frames.
                times.AddRange(device.PassTimes);
            }
        }
        finally
        {
            device.TimesPasses = wasTiming;
        }

        var text = new StringBuilder("[Weather] pass timings ms (gpu/cpu, avg over frames the pass ran; n=frames): ");
        foreach (string name in SkyPassNames.Timed)
        {
            // Averages cover recorded runs, not frames asked for: a pass that ran twice in 8
            // frames, at 1 and 3 ms, shows 2.00 and n2.
            List<PassTime> runs = times.FindAll(time => time.Name == name);
            text.Append(name.Replace("Orvel ", "")).Append('=');
            // Average throws on an empty list, so a pass without runs is shown as off; with 0
            // frames, that is every pass.
            if (runs.Count == 0)
                text.Append("off ");
            else
                text.Append(CultureInfo.InvariantCulture, $"{runs.Average(static run => run.Card):F2}/{runs.Average(static run => run.Processor):F2} n{runs.Count} ");
        }

        GameLog.Info(LogModule.System, text.ToString());
        return text.ToString();
    }
}
