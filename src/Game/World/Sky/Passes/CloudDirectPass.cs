/*
 * Draws clouds in four steps per frame: the light cache around the viewer, a march into small
 * colour and depth targets, a resolve that combines them with the history, and a composite onto
 * the camera's colour. Each step publishes its textures as shader inputs for the next, so the
 * order matters. _history and _resolved swap roles every frame, which makes the last resolved
 * image the new history.
 */
using static Vantrel.Core.CloudRenderSettings;
using Ids = Vantrel.Core.WeatherShaderIds;

namespace Vantrel.Core;

/// <summary>Ray marching of clouds for every frame, at half resolution or less, with temporal accumulation.</summary>
/// <param name="fieldMaterial">Renders the light cache.</param>
internal sealed class CloudDirectPass(Material material, Material fieldMaterial) : OrvelSkyPass(material, SkyPassNames.Direct, PassOrder.AfterSky + 1)
{
    private const int PassMarch = 0, PassResolve = 1, PassComposite = 2;
    private const int MaxWidth = 1280;

    private RenderTexture _low = null!, _lowDepth = null!, _history = null!, _resolved = null!, _lightCache = null!;
    private int _frame;

    public override PassInputs Inputs => PassInputs.SceneDepth;

    protected override void Render(CommandList commands, CameraContext camera, bool ranLastFrame)
    {
        // A width of 1920 gives 0.67, capped to 0.5; 3840 gives 0.33. The cap on width takes over
        // above 2560.
        Int2 size = Scaled(camera, MathF.Min((float)MaxWidth / camera.View.Size.X, 0.5f), minSize: 16);
        // The operator is | and not ||, because all four calls must run even when the first
        // reports a new texture.
        bool isNew = EnsureTexture(commands, ref _low, Describe(size), "_OrvelCloudsLow") | EnsureTexture(commands, ref _lowDepth, Describe(size, PixelFormat.R16F), "_OrvelCloudsDepth")
            | EnsureTexture(commands, ref _history, Describe(size), "_OrvelCloudsHistoryA") | EnsureTexture(commands, ref _resolved, Describe(size), "_OrvelCloudsHistoryB");
        bool hasHistory = ranLastFrame && !isNew && camera.HasHistory;
        (_history, _resolved) = (_resolved, _history);
        RenderLightCache(commands, camera.View.Position);

        commands.SetGlobal(Ids.CloudsDirectParams, new Vector4(_frame++, hasHistory ? DirectHistoryBlend : 0, size.X, size.Y));
        // Without history the current view stands in for the previous one, and the blend weight
        // above is 0.
        commands.SetGlobal(Ids.CloudsPrevViewProj, (hasHistory ? camera.PreviousView : camera.View).MatrixFrom(camera.View.Position));
        commands.SetTargets(_low, _lowDepth);
        commands.DrawFullscreen(Material, PassMarch);

        commands.SetTexture(Ids.CloudsLow, _low);
        commands.SetTexture(Ids.CloudsDepth, _lowDepth);
        // Holds the previous result after the swap; the resolve writes to the other texture, so it
        // never reads its own target.
        commands.SetTexture(Ids.CloudsHistory, _history);
        Draw(commands, _resolved, PassResolve);
        commands.SetTexture(Ids.CloudsDirect, _resolved);
        Draw(commands, camera.Color, PassComposite);
    }

    /// <summary>Renders the light cache around the viewer. It moves by whole cells, so that its content does not flicker.</summary>
    private void RenderLightCache(CommandList commands, Vector3 viewer)
    {
        const float CellKm = LightCacheSizeKm / LightCacheSize;
        EnsureTexture(commands, ref _lightCache, Describe(new Int2(LightCacheSize * LightCacheSlices, LightCacheSize), PixelFormat.R16F), "_OrvelCloudLightCache");
        // Metres become kilometres, then whole cells of 6 / 32 = 0.1875 km: X = 1000 m is 5.33
        // cells, rounded to 5, so the centre is 0.9375 km.
        Vector2 centre = Vector2.Round(new Vector2(viewer.X, viewer.Z) * 0.001f / CellKm) * CellKm;
        commands.SetGlobal(Ids.CloudLightCacheGrid, new Vector4(LightCacheSlices, LightCacheSize, 1f / LightCacheSlices, 1f / LightCacheSize));
        commands.SetGlobal(Ids.CloudLightCacheGen, new Vector4(centre, LightCacheSizeKm, 0));
        commands.SetTarget(_lightCache);
        commands.DrawFullscreen(fieldMaterial, CloudFieldPass.PassLightCache);
        commands.SetTexture(Ids.CloudLightCache, _lightCache);
        commands.SetGlobal(Ids.CloudLightCacheParams, new Vector4(1, centre.X, centre.Y, 1 / LightCacheSizeKm));
    }
}
