/*
 * Keeps two full-sky cloud textures and a shadow map that is drawn from the clouds around the
 * viewer. Render redraws the textures only when they are stale or the weather has drifted far
 * enough, binds them, and then calls RenderShadow if WantShadow is set; the caller must set that
 * before the pass runs. The shadow map has two buffers: _shadow is complete and bound, while
 * _nextShadow fills strip by strip and takes its place after the last strip.
 */
using static Vantrel.Core.CloudRenderSettings;
using Ids = Vantrel.Core.WeatherShaderIds;

namespace Vantrel.Core;

/// <summary>Renders the cloud field when the weather has changed, and the cloud shadow map, usually one strip per frame.</summary>
internal sealed class CloudFieldPass(Material material) : OrvelSkyPass(material, SkyPassNames.Field, PassOrder.BeforeScene)
{
    public const int PassLightCache = 2;

    private const int PassField = 0, PassShadow = 1;

    /// <summary>Sine of the light's elevation below which the shadow map stays around the viewer.</summary>
    private const float MinLightElevation = 0.03f;

    private static readonly Vector3 Luma = new(0.299f, 0.587f, 0.114f);

    private RenderTexture _field = null!, _aux = null!, _shadow = null!, _nextShadow = null!;
    private (int State, int Variant) _versions = (-1, -1);
    private (float Coverage, float Type, float Precipitation) _drawn;
    private int _framesSinceDrawn, _shadowStrip;
    private bool _shadowValid;
    private Vector2 _shadowCentre, _shadowCentreNext;

    public bool WantShadow { get; set; }

    /// <summary>The fraction of the light on level ground that comes directly from sun or moon, and can be shadowed.</summary>
    public static float DirectLightShare(in WeatherState state)
    {
        // The light's height Y scales its strength on level ground, and a light below the horizon
        // counts as 0. For Y 0.5, white light of intensity 2 and ambient luma 0.25, direct is 1
        // and the share 1 / 1.25 = 0.8.
        float direct = MathF.Max(SkyLightModel.LightDirection(state).Y, 0) * Vector3.Dot(state.gradient.lightColor, Luma) * MathF.Max(state.gradient.lightIntensity, 0);
        // The floor of 0.0001 keeps a totally dark state from dividing 0 by 0; the share is then
        // 0.
        return direct / MathF.Max(direct + MathF.Max(Vector3.Dot(state.ambientSky, Luma), 0), 0.0001f);
    }

    /// <summary>The centre of the shadow map, snapped to texels so that shadows do not crawl.</summary>
    public static Vector2 ShadowCentre(Vector3 viewer, in WeatherState state, in PlanetFrame planet)
    {
        const float Texel = ShadowMapSizeM / ShadowMapSize;
        Vector3 light = SkyLightModel.LightDirection(state);
        // Follows the light from the viewer up to the cloud base, where the clouds that shade the
        // viewer are. With the base 1500 m higher and a light of (0.8, 0.6, 0), the centre moves
        // 0.8 * 1500 / 0.6 = 2000 m along X. A viewer above the base gets no shift. For a low
        // light the division would throw the centre far away, hence the limit.
        if (light.Y > MinLightElevation)
            viewer += light * (MathF.Max(planet.SeaLevelY + state.CloudBaseKm * 1000 - viewer.Y, 0) / light.Y);
        return Vector2.Round(new Vector2(viewer.X, viewer.Z) / Texel) * Texel;
    }

    protected override void Render(CommandList commands, CameraContext camera, bool ranLastFrame)
    {
        ref readonly WeatherState state = ref State;
        var info = new TextureInfo(FieldSize, FieldSize, PixelFormat.Rgba8);
        (int, int) versions = (Source.StateVersion, SkyGpuBridgeComponent.ActiveCloudVariantVersion);
        // The single | makes both calls run; with || a new _field would leave _aux uncreated.
        bool isStale = EnsureTexture(commands, ref _field, info, "_OrvelCloudField") | EnsureTexture(commands, ref _aux, info, "_OrvelCloudFieldAux") || _versions != versions;
        // Compared with the values last drawn, not with the last frame's, so that slow changes add
        // up until they pass the threshold.
        bool hasDrifted = MathF.Abs(state.cloudCoverage - _drawn.Coverage) > 0.002f || MathF.Abs(state.cloudType - _drawn.Type) > 0.002f
            || MathF.Abs(state.Precipitation - _drawn.Precipitation) > 0.01f;
        // Drift waits until enough frames have passed since the last drawing, but a stale field is
        // redrawn at once. The counter stands first so that it advances in each frame, whatever
        // the other tests give.
        if (_framesSinceDrawn++ >= FieldDriftRefreshFrames && hasDrifted || isStale)
        {
            (_versions, _drawn, _framesSinceDrawn) = (versions, (state.cloudCoverage, state.cloudType, state.Precipitation), 0);
            commands.SetGlobal(Ids.CloudFieldGen, new Vector4(state.cloudCoverage, state.cloudType, Lighting.weatherMapVariation, FieldSeed));
            commands.SetGlobal(Ids.CloudFieldGen2, new Vector4(state.Precipitation, 0, 0, 0));
            commands.SetTargets(_field, _aux);
            commands.DrawFullscreen(Material, PassField);
        }

        commands.SetTexture(Ids.CloudField, _field);
        commands.SetTexture(Ids.CloudFieldAux, _aux);
        // A stale field, or a frame without shadows, makes the next shadow map start afresh. A
        // redraw for mere drift does not: the strips pick up the new field as they go.
        _shadowValid &= WantShadow && !isStale;
        if (WantShadow)
            RenderShadow(commands, ShadowCentre(camera.View.Position, state, Source.Planet));
    }

    private void RenderShadow(CommandList commands, Vector2 centre)
    {
        TextureInfo info = Describe(new Int2(ShadowMapSize, ShadowMapSize), PixelFormat.R8);
        // Without a usable map the whole of _shadow is drawn in one strip, and any half-filled
        // _nextShadow is started over.
        if (EnsureTexture(commands, ref _shadow, info, "_OrvelCloudShadow") | EnsureTexture(commands, ref _nextShadow, info, "_OrvelCloudShadow") || !_shadowValid)
        {
            (_shadowCentre, _shadowValid, _shadowStrip) = (centre, true, 0);
            DrawShadow(commands, _shadow, centre, GetTileRect(_shadow, 0, 1));
        }
        else
        {
            // The centre is held for all strips of a map; if it followed the viewer, the strips
            // would not fit together.
            if (_shadowStrip == 0)
                _shadowCentreNext = centre;
            DrawShadow(commands, _nextShadow, _shadowCentreNext, GetTileRect(_nextShadow, _shadowStrip, ShadowRefreshFrames));
            // With 4 refresh frames, strips 0 to 3 are drawn and the fourth frame swaps the
            // buffers. The centre changes together with the map it belongs to.
            if (++_shadowStrip == ShadowRefreshFrames)
                (_shadow, _nextShadow, _shadowCentre, _shadowStrip) = (_nextShadow, _shadow, _shadowCentreNext, 0);
        }

        commands.SetTexture(Ids.CloudShadow, _shadow);
        // OrvelSkyRenderFeature zeroes these parameters whenever it queues the clouds, so they
        // must be set again each time, with the centre of the map on show and not of the one in
        // progress.
        commands.SetGlobal(Ids.CloudShadowParams, new Vector4(_shadowCentre, 1 / ShadowMapSizeM, Lighting.cloudShadowStrength));
        commands.SetGlobal(Ids.CloudShadowApply, new Vector4(DirectLightShare(State), 0, 0, 0));
    }

    private void DrawShadow(CommandList commands, RenderTexture map, Vector2 centre, RectInt columns)
    {
        commands.SetGlobal(Ids.CloudShadowGen, new Vector4(centre, ShadowMapSizeM, ShadowSteps));
        commands.SetTarget(map);
        commands.SetScissor(columns);
        commands.DrawFullscreen(Material, PassShadow);
    }
}
