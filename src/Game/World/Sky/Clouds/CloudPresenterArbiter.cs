namespace Vantrel.Core;

/// <summary>Chooses for each frame between the cloud panorama and direct ray marching, and fades between the two.</summary>
public sealed class CloudPresenterArbiter
{
    private int? _lastFrame;

    /// <summary>The renderer of the panorama.</summary>
    public EWeatherCloudRenderer Cached { get; private set; }

    /// <summary>Weight of the directly marched clouds.</summary>
    public float DirectBlend { get; private set; }
    public bool Direct => Cached != EWeatherCloudRenderer.None && DirectBlend > 0;

    /// <summary>For shaders. X: 0 for no clouds, 1 for the panorama, 2 with direct clouds; Z: their weight.</summary>
    public Vector4 Mode => new(Cached == EWeatherCloudRenderer.None ? 0 : Direct ? 2 : 1, 0, DirectBlend, 0);

    /// <param name="overrideRenderer">Index of a renderer that replaces the tier's; out of range for none.</param>
    public void Resolve(in WeatherQualityTier tier, int overrideRenderer, bool cachesAvailable, bool directAvailable, in WeatherState state, int frame)
    {
        EWeatherCloudRenderer renderer = !cachesAvailable ? EWeatherCloudRenderer.None
            : overrideRenderer is >= 0 and <= 3 ? (EWeatherCloudRenderer)overrideRenderer
            : tier.cloudRenderer;

        // A panorama is correct from one position only, and close to the clouds the error shows.
        bool direct = directAvailable && (renderer == EWeatherCloudRenderer.VolumetricDirect
            || renderer == EWeatherCloudRenderer.VolumetricPanorama && !GameDataManager.isMobile && state.cameraInCloudLayer);
        Cached = renderer == EWeatherCloudRenderer.VolumetricDirect ? EWeatherCloudRenderer.VolumetricPanorama : renderer;

        const float Step = 1f / CloudRenderSettings.DirectBlendFrames;
        float target = direct ? 1 : 0;
        if (renderer == EWeatherCloudRenderer.None)
            DirectBlend = 0;
        else if (_lastFrame != frame)
            DirectBlend = _lastFrame != frame - 1 || MathF.Abs(target - DirectBlend) <= Step * 1.001f ? target : DirectBlend + MathF.CopySign(Step, target - DirectBlend);
        _lastFrame = frame;
    }

    public void Reset() => (Cached, DirectBlend, _lastFrame) = (EWeatherCloudRenderer.None, 0, null);
}
