/*
 * Marches the shafts into a small texture, then blends that with the last frame's result into
 * another and hands this to the shaders as a global. The two accumulated textures swap roles in
 * each frame, so what was resolved last time is read as history.
 */
using Ids = Vantrel.Core.WeatherShaderIds;

namespace Vantrel.Core;

/// <summary>
/// Shafts of light in the haze, between the shadows of trees and clouds: ray marching at low
/// resolution with temporal accumulation.
/// </summary>
internal sealed class VolumetricsPass(Material material) : OrvelSkyPass(material, SkyPassNames.Volumetrics, PassOrder.AfterSky)
{
    private const int PassMarch = 0, PassResolve = 1;
    private const int MaxWidth = 960;

    private RenderTexture _low = null!, _history = null!, _resolved = null!;
    private int _frame;

    public override PassInputs Inputs => PassInputs.SceneDepth;

    protected override void Render(CommandList commands, CameraContext camera, bool ranLastFrame)
    {
        // The width limit can override the tier's scale: at 3840 pixels and a scale of 0.5, 960 /
        // 3840 = 0.25 wins.
        Int2 size = Scaled(camera, MathF.Min(Math.Clamp(Tier.volumetricsScale, 0.125f, 1), (float)MaxWidth / camera.View.Size.X), minSize: 8);
        // The operator | does not short-circuit, so all three textures are ensured even if the
        // first is new.
        bool isNew = EnsureTexture(commands, ref _low, Describe(size), "_OrvelVolumetricsLow")
            | EnsureTexture(commands, ref _history, Describe(size), "_OrvelVolumetricsHistoryA") | EnsureTexture(commands, ref _resolved, Describe(size), "_OrvelVolumetricsHistoryB");
        bool hasHistory = ranLastFrame && !isNew && camera.HasHistory;
        (_history, _resolved) = (_resolved, _history);

        commands.SetGlobal(Ids.VolumetricsSize, new Vector4(size.X, size.Y, 1f / size.X, 1f / size.Y));
        // Without usable history the blend is 0, so stale or empty pixels have no weight.
        commands.SetGlobal(Ids.VolumetricsTemporal, new Vector4(_frame++, hasHistory ? CloudRenderSettings.VolumetricsHistoryBlend : 0, 0, 0));
        commands.SetGlobal(Ids.VolumetricsPrevViewProj, (hasHistory ? camera.PreviousView : camera.View).MatrixFrom(camera.View.Position));
        Draw(commands, _low, PassMarch);
        commands.SetTexture(Ids.VolumetricsLow, _low);
        commands.SetTexture(Ids.VolumetricsHistory, _history);
        Draw(commands, _resolved, PassResolve);
        commands.SetTexture(Ids.Volumetrics, _resolved);
    }
}
