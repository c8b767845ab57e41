namespace Vantrel.Engine;

public enum UpscalerQuality { UltraPerformance, Performance, Balanced, Quality }

/// <summary>
/// Temporal upscaling (TAAU) for the camera on its object: the camera draws few pixels, jittered each frame, and these are accumulated into
/// an image of full size. Needs the <see cref="TemporalUpscalingFeature"/>.
/// </summary>
public sealed class TemporalUpscaler : SceneComponent
{
    private const int JitterPlaces = 16;

    private RenderTexture? _older, _newer;

    public UpscalerQuality Quality { get; set; } = UpscalerQuality.Quality;

    /// <summary>From 0 to 1.</summary>
    public float Sharpness { get; set; } = 0.5f;

    /// <summary>Pixels drawn for each pixel of the screen, along one side.</summary>
    public float Scale => 1 / Quality switch
    {
        UpscalerQuality.UltraPerformance => 3,
        UpscalerQuality.Performance => 2,
        UpscalerQuality.Balanced => 1.7f,
        _ => 1.5f
    };

    /// <summary>Subpixel jitter by the Halton sequence, which covers a pixel evenly.</summary>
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

    /// <summary>
    /// Swaps the history buffers. Returns the accumulated image, or null if there is none of this size, and the target of the next one.
    /// </summary>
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
