/*
 * Reports the state of the sea to the log, on request and after activation, and offers this
 * through console commands. LogDiagnostics writes a line on the sea and, if the render feature is
 * found, a second on its last simulation. LogPassTimingsAsync collects pass times over several
 * drawn frames and averages them by pass. The commands look up the current system when they run,
 * and may change tessellation before they report.
 */
namespace Vantrel.Core;

// Console diagnostics of the sea.
public sealed partial class WaterSystem
{
    public void LogDiagnostics(string reason)
    {
        if (!IsActive)
        {
            // Without an entity there is no wave state to read, so the line gives the stored level
            // that the next sea will start from.
            GameLog.Info(LogModule.System, $"[Water] {reason}: inactive (seaLevel={_seaLevel:F2})");
            return;
        }

        // Cannot be null here: BuildEntity sets the components before it activates the entity, and
        // Deactivate clears them together with it.
        WaterStateComponent source = _stateComponent!;
        WaterState state = source.State;
        RenderPipeline pipeline = SceneHost.Current.Service<RenderPipeline>();
        GraphicsDevice device = pipeline.Device;
        // The tess field gives the tier's wish, the device's support and the actual result, so
        // "tier/no-hw/off" means it was asked for on a device without support.
        GameLog.Info(LogModule.System,
            $"[Water] {reason}: seaLevel={state.seaLevel:F2} wind=({state.windDirection.X:F2},{state.windDirection.Y:F2})x{state.windSpeed:F1}m/s " +
            $"Hs={state.significantWaveHeight:F2}m waves={source.Waves.Count}/{source.VisibleWaveCount} " +
            $"crossfade={source.IsCrossfading} windOverride={source.HasWindOverride} " +
            $"foam(th={state.foamThreshold:F2} s={state.foamStrength:F2}) camH={state.cameraWaterHeight:F1} " +
            $"tier(rings={Tier.ringCount}x{Tier.ringCells} r={source.Layout.Radius:F0}m visible={Tier.visibleWaves} detail={Tier.detailLayers} " +
            $"rain={Tier.rainRipple} refraction={Tier.refraction} lite={Tier.lite} depth={Tier.ReadsSceneDepth} far@{Tier.farRingStart}) " +
            $"interaction={Tier.interaction} {Tier.interactionResolution}px/{Tier.interactionSize:F0}m spheres={Interaction!.Spheres.Count} stamps={Interaction.Stamps.Count} " +
            $"tess={(Tier.tessellation ? "tier" : "off")}/{(WaterSurfaceComponent.TessellationSupported ? "hw" : "no-hw")}/{(TessellationActive ? "on" : "off")} " +
            $"lod={_surface!.ShaderMaximumLod} gfx={device.Api} ({device.Limits.Version}) de={GameDataManager.IsDEGraphic} " +
            $"chop={Catalog!.chopFlipbook?.Info.Format.ToString() ?? "none"}");
        if (pipeline.Find<OrvelWaterRenderFeature>() is not { LastSimulation: var last } feature)
            return;

        GameLog.Info(LogModule.System, $"[Water] feature: near={feature.LastNearActive} wake={feature.LastWakeActive} fx={feature.LastFxOn} substeps={last.Substeps} " +
            $"delta={last.Delta:F4} spheres={last.Spheres} injected={last.Injected} formats({OrvelWaterRenderFeature.FormatReport(device)})");
    }

    /// <summary>Measures the sea's passes over this many frames, and logs and returns the times.</summary>
    public async Task<string> LogPassTimingsAsync(int frames)
    {
        GraphicsDevice device = SceneHost.Current.Service<RenderPipeline>().Device;
        // Kept so that timing which was already on stays on afterwards.
        bool wasTiming = device.TimesPasses;
        var times = new List<PassTime>();
        device.TimesPasses = true;
        try
        {
            for (int frame = 0; frame < frames; frame++)
            {
                await Frame.Drawn();
                times.AddRange(device.PassTimes);
            }
        }
        finally
        {
            // In a finally block, so that the setting is also restored when waiting for a frame
            // throws.
            device.TimesPasses = wasTiming;
        }

        // Evaluated only when the report is joined below. The averages divide by the entries found
        // for a pass, not by the requested frames: 30 entries in 60 frames print as n30. A pass
        // without entries prints "off", as do all of them when frames is 0.
        IEnumerable<string> passes = OrvelWaterRenderFeature.PassSamplerNames.Select(name => $"{name.Replace("Orvel ", "")}=" +
            (times.FindAll(time => time.Name == name) is { Count: > 0 } runs ? $"{runs.Average(static run => run.Card):F2}/{runs.Average(static run => run.Processor):F2} n{runs.Count} " : "off "));
        string report = $"[Water] pass timings ms (gpu/cpu, avg over frames the pass ran): {string.Concat(passes)}" +
            $"| tier={Tier.interaction} {Tier.interactionResolution}px cascades={Interaction?.Cascades ?? 0}";
        GameLog.Info(LogModule.System, report);
        return report;
    }

    private static void AddCommands()
    {
        GameLog.AddCommand(CommandScope.Everywhere, "WaterDiag", "水体诊断 - Water tier / tessellation / interaction", static () => Report(null));
        GameLog.AddCommand(CommandScope.Everywhere, "WaterTess", "水面曲面细分开关 - Force the sea's tessellated SubShader on / off (device must support it)", static (bool enabled) => Report(enabled), "enabled");

        // Null only reports. A value first replaces the tier, so the log already shows the
        // outcome; it lasts until the tier is refreshed, for example by a change of the graphics
        // settings.
        static void Report(bool? tessellation)
        {
            // The commands stay registered independently of the system, so its existence is
            // checked on each call.
            if (!IsValid)
            {
                GameLog.Info(LogModule.System, "[Water] no WaterSystem");
                return;
            }

            if (tessellation is { } enabled)
                Instance.OverrideTessellation(enabled);
            Instance.LogDiagnostics("console");
        }
    }
}
