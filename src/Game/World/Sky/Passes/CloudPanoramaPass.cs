/*
 * Works with two panoramas, _front on show and _back in progress. Render draws one strip of _back
 * per frame; when it is complete, _blendFrame counts the fade, and then the two change places and
 * the next cycle begins. If the situation changes, both are given up and _front is drawn whole in
 * a single frame. _scratch serves both the blur and the accumulation, and Bind hands both
 * panoramas to the shaders at the end of each run.
 */
using static Vantrel.Core.CloudRenderSettings;
using Ids = Vantrel.Core.WeatherShaderIds;

namespace Vantrel.Core;

/// <summary>
/// Panorama of the clouds around the camera, by azimuth and elevation, with the finest rows at the horizon. While one is shown,
/// the next is rendered in strips over many frames, and then fades in. A small square patch replaces one distorted pole.
/// </summary>
internal sealed class CloudPanoramaPass : OrvelSkyPass
{
    private const int PassLayered = 0, PassVolumetric = 1, PassBlur = 2, PassAccumulate = 3;
    /// <summary>
    /// Must be -1: Bind adds 1 to the blend frame, so the weight of the back panorama is then
    /// exactly 0.
    /// </summary>
    private const int NotFading = -1;

    private readonly Material _patchMaterial;
    private Panorama _front = new(), _back = new();
    private readonly Panorama _scratch = new();
    /// <summary>
    /// What both panoramas were drawn for; any difference makes them useless.
    /// </summary>
    private (EWeatherCloudRenderer Renderer, int CameraEpoch, bool IsAbove) _builtFor;
    private Vector3 _lastPosition;
    /// <summary>
    /// _strip is the next strip to draw and _cycleFrames the number of strips in the panorama,
    /// which must not change before it is complete. _cycleIndex grows with each panorama begun and
    /// goes to the shader.
    /// </summary>
    private int _strip, _cycleFrames, _cycleIndex, _blendFrame = NotFading;

    public CloudPanoramaPass(Material material) : base(material, SkyPassNames.Panorama, PassOrder.BeforeScene)
    {
        _patchMaterial = new Material(material);
        _patchMaterial.SetKeyword(Ids.KeywordPanoramaPatch, true);
    }

    public EWeatherCloudRenderer Renderer { get; set; }

    /// <summary>Multiplies the frames that the tier allows for a panorama.</summary>
    public int CycleMul { get; set; } = 1;

    private int GenerationPass => Renderer == EWeatherCloudRenderer.Layered ? PassLayered : PassVolumetric;

    protected override void Render(CommandList commands, CameraContext camera, bool ranLastFrame)
    {
        Vector3 position = camera.View.Position;
        // The distance is measured since the pass last ran. A tiny frame time counts as standing
        // still, to avoid a division by nearly zero.
        float moved = Vector3.Distance(position, _lastPosition), speed = GameTime.RealDelta > 0.0001f ? moved / GameTime.RealDelta : 0;
        (EWeatherCloudRenderer, int, bool) situation = (Renderer, State.cameraEpoch, State.cameraAboveCloudLayer);
        // The single | makes sure that all three slots have their textures before any is used.
        // They also share one size, which Accumulate needs when it swaps them.
        bool isInvalid = EnsureTextures(commands, _front) | EnsureTextures(commands, _back) | EnsureTextures(commands, _scratch) || _builtFor != situation || moved > PanoramaTeleportDistance;
        (_builtFor, _lastPosition) = (situation, position);
        // The layout differs above and below the clouds. This is why the side belongs to the
        // situation: a panorama drawn with the other layout would be read wrongly.
        commands.SetGlobal(Ids.CloudPanoramaLayout, State.cameraAboveCloudLayer ? new Vector4(PanoramaSplitAbove, -1, 1, 0) : new Vector4(PanoramaSplitBelow, 1, 0, 0));

        if (isInvalid)
        {
            (_strip, _cycleFrames, _blendFrame) = (0, 1, NotFading);
            // With a cycle of one strip, this call draws and blurs the entire panorama. It leaves
            // _strip at 1, so it is reset for the back panorama to start from its first strip.
            BuildStrip(commands, _front, position);
            _strip = 0;
        }
        else if (_blendFrame == NotFading)
            BuildNext(commands, position, speed);
        else if (++_blendFrame == PanoramaBlendFrames)
            (_front, _back, _blendFrame, _strip) = (_back, _front, NotFading, 0);

        Bind(commands);
    }

    private bool EnsureTextures(CommandList commands, Panorama slot)
    {
        // A tier width of 2048 gives a picture of 2048 x 1024 and a patch of 256 x 256; the
        // smallest are 256 x 128 and 32 x 32.
        int width = Math.Max(Tier.panoramaWidth, 256), patch = Math.Max(width / 8, 32);
        return EnsureTexture(commands, ref slot.Main, Describe(new Int2(width, width / 2)), "_OrvelCloudPanorama")
            | EnsureTexture(commands, ref slot.Patch, Describe(new Int2(patch, patch)), "_OrvelCloudPanoramaPatch");
    }

    private void BuildNext(CommandList commands, Vector3 position, float speed)
    {
        // The length is chosen only at the first strip, since the strips' edges follow from it and
        // a change halfway would leave gaps or overlaps.
        if (_strip == 0)
        {
            int frames = Math.Max(Tier.panoramaCycleFrames * Math.Max(CycleMul, 1), 1);
            _cycleFrames = speed > PanoramaFastCameraSpeed ? Math.Max(frames / 2, PanoramaMinCycleFrames) : frames;
        }

        BuildStrip(commands, _back, position);
        if (_strip < _cycleFrames)
            return;

        // Runs after the last blur and before the fade shows the back panorama for the first time.
        if (Renderer == EWeatherCloudRenderer.VolumetricPanorama)
            Accumulate(commands, _back);
        // During the fade no strip is drawn, because _back is already on show.
        _blendFrame = 0;
    }

    /// <summary>Renders the next strip. The blur lags behind, since it needs the neighbours of each pixel.</summary>
    private void BuildStrip(CommandList commands, Panorama slot, Vector3 position)
    {
        // Position, cloud drift and horizon are fixed here for all strips, so that they form one
        // picture though the camera moves on.
        if (_strip == 0)
        {
            (slot.Origin, slot.HorizonMu) = (new Vector4(position, State.cloudWindOffsetKm), Source.Planet.HorizonMu(position.Y));
            _cycleIndex++;
            SetGenGlobals(commands, slot, isPatch: true);
            commands.SetTarget(slot.Patch);
            commands.DrawFullscreen(_patchMaterial, GenerationPass);
        }

        // Set again for each strip, as the patch has switched the flag in these globals.
        SetGenGlobals(commands, slot, isPatch: false);
        commands.SetTarget(slot.Main);
        commands.SetScissor(GetTileRect(slot.Main, _strip, _cycleFrames));
        commands.DrawFullscreen(Material, GenerationPass);
        // Blurring across reads the unblurred strips on either side, so it waits for the next
        // strip. Blurring upwards writes back into slot.Main, so it must wait until the next strip
        // has been blurred across. With 4 strips, the third frame draws strip 2, blurs strip 1
        // across and then strip 0 upwards; this order matters.
        BlurAcross(commands, slot, _strip - 1);
        BlurUpwards(commands, slot, _strip - 2);
        // The patch is blurred with the second strip, or with the first if there is no other.
        if (_strip == Math.Min(1, _cycleFrames - 1))
        {
            Blur(commands, _patchMaterial, slot.Patch, _scratch.Patch, Vector2.UnitX, GetTileRect(slot.Patch, 0, 1));
            Blur(commands, _patchMaterial, _scratch.Patch, slot.Patch, Vector2.UnitY, GetTileRect(slot.Patch, 0, 1));
        }

        if (++_strip < _cycleFrames)
            return;

        // No strip follows the last one, so the two lagging blurs catch up here. With 4 strips,
        // strip 3 is blurred across, then 2 and 3 upwards; with one strip, the negative index is
        // skipped.
        BlurAcross(commands, slot, _strip - 1);
        BlurUpwards(commands, slot, _strip - 2);
        BlurUpwards(commands, slot, _strip - 1);
    }

    private void BlurAcross(CommandList commands, Panorama slot, int strip)
    {
        if (strip >= 0)
            Blur(commands, Material, slot.Main, _scratch.Main, Vector2.UnitX, GetTileRect(slot.Main, strip, _cycleFrames));
    }

    private void BlurUpwards(CommandList commands, Panorama slot, int strip)
    {
        if (strip >= 0)
            Blur(commands, Material, _scratch.Main, slot.Main, Vector2.UnitY, GetTileRect(slot.Main, strip, _cycleFrames));
    }

    private static void Blur(CommandList commands, Material material, RenderTexture from, RenderTexture to, Vector2 axis, RectInt columns)
    {
        commands.SetTexture(Ids.PanoramaBlurSrc, from);
        // The step of one texel along the axis: (1 / 1024, 0) for a blur across a texture 1024
        // wide.
        commands.SetGlobal(Ids.PanoramaBlurParams, new Vector4(axis / from.Size, 0, 0));
        commands.SetTarget(to);
        commands.SetScissor(columns);
        commands.DrawFullscreen(material, PassBlur);
    }

    /// <summary>Temporal accumulation: blends the new panorama with the present one. Their ray steps differ, so together they are smooth.</summary>
    private void Accumulate(CommandList commands, Panorama slot)
    {
        commands.SetGlobal(Ids.PanoramaAccum, new Vector4(PanoramaHistoryWeight, slot.HorizonMu, slot.Origin.W, 0));
        Mix(Material, ref slot.Main, ref _scratch.Main);
        Mix(_patchMaterial, ref slot.Patch, ref _scratch.Patch);

        void Mix(Material material, ref RenderTexture picture, ref RenderTexture scratch)
        {
            // A picture cannot be read and drawn to at once, so the result goes to the scratch
            // texture. Swapping the references then gives it to the slot without a copy.
            commands.SetTexture(Ids.PanoramaBlurSrc, picture);
            commands.SetTarget(scratch);
            commands.DrawFullscreen(material, PassAccumulate);
            (picture, scratch) = (scratch, picture);
        }
    }

    private void SetGenGlobals(CommandList commands, Panorama slot, bool isPatch)
    {
        commands.SetGlobal(Ids.CloudPanoramaGenOrigin, slot.Origin);
        commands.SetGlobal(Ids.CloudPanoramaGen, new Vector4(isPatch ? 1 : 0, _cycleIndex, slot.HorizonMu, 0));
    }

    private void Bind(CommandList commands)
    {
        commands.SetTexture(Ids.CloudPanoramaA, _front.Main);
        commands.SetTexture(Ids.CloudPanoramaPatchA, _front.Patch);
        commands.SetGlobal(Ids.CloudPanoramaOriginA, _front.Origin);
        commands.SetTexture(Ids.CloudPanoramaB, _back.Main);
        commands.SetTexture(Ids.CloudPanoramaPatchB, _back.Patch);
        commands.SetGlobal(Ids.CloudPanoramaOriginB, _back.Origin);
        // The weight of the back panorama. With 9 blend frames it runs from 0.1 to 0.9; the swap
        // then puts the new panorama in front at weight 0 for the back, which completes the last
        // step.
        commands.SetGlobal(Ids.CloudPanoramaParams,
            new Vector4((_blendFrame + 1f) / (PanoramaBlendFrames + 1), _front.HorizonMu, PanoramaPatchThreshold, Tier.panoramaFastReproject ? 2 : 1));
    }

    /// <summary>The textures of one panorama.</summary>
    private sealed class Panorama
    {
        public RenderTexture Main = null!, Patch = null!;

        /// <summary>The camera's position when the panorama was begun; W: the drift of the clouds at that time, in kilometres.</summary>
        public Vector4 Origin;
        /// <summary>
        /// Taken from the camera's height when the panorama was begun, and kept here so that it
        /// changes places with the textures.
        /// </summary>
        public float HorizonMu;
    }
}
