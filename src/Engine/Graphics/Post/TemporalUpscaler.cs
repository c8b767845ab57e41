namespace Vantrel.Engine;

public enum UpscalerQuality { UltraPerformance, Performance, Balanced, Quality }

/// <summary>
/// Lets the camera on its object draw few pixels, each frame at slightly other places, and gather them into a picture of full size.
/// It takes the <see cref="TemporalUpscalingFeature"/> to do so.
/// </summary>
public sealed class TemporalUpscaler : SceneComponent
{
    private const int JitterPlaces = 16;

    private RenderTexture? _older, _newer;

    public UpscalerQuality Quality { get; set; } = UpscalerQuality.Quality;

    /// <summary>From 0 to 1.</summary>
    public float Sharpness { get; set; } = 0.5f;

    /// <summary>Pixels that are drawn for each pixel of the screen, along one side.</summary>
    public float Scale => 1 / Quality switch
    {
        UpscalerQuality.UltraPerformance => 3,
        UpscalerQuality.Performance => 2,
        UpscalerQuality.Balanced => 1.7f,
        _ => 1.5f
    };

    /// <summary>Halton's sequence, which fills a pixel evenly however few of its points are taken.</summary>
    internal Vector2 JitterAt(int frame)
    {
        return new Vector2(Halton(2), Halton(3)) - new Vector2(0.5f);

        float Halton(int radix)
        {
            float sum = 0, fraction = 1;
            for (int rest = frame % JitterPlaces + 1; rest > 0; rest /= radix)
                sum += rest % radix * (fraction /= radix);
            return sum;
        }
    }

    /// <summary>What has been gathered so far, or null if nothing of this size has, and where the next picture goes.</summary>
    internal (RenderTexture? Before, RenderTexture Now) SwapHistory(Int2 size)
    {
        bool fits = _newer?.Size == size;
        if (!fits)
        {
            Release();
            (_older, _newer) = (Make(), Make());
        }

        (_older, _newer) = (_newer, _older);
        return (fits ? _older : null, _newer!);

        RenderTexture Make() => new(size.X, size.Y, PixelFormat.Rgba16F, depth: null) { Name = "upscaler history" };
    }

    protected override void OnEnabled() => Object.Get<Camera>()?.Upscaler = this;

    protected override void OnDisabled()
    {
        Object.Get<Camera>()?.Upscaler = null;
        Release();
    }

    private void Release()
    {
        _older?.Dispose();
        _newer?.Dispose();
        _older = _newer = null;
    }
}
