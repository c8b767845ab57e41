/*
 * Turns what the game shows into a JPEG reply for a tool. CaptureAsync clamps the requested size,
 * waits for a drawn frame, gets the pixels from TryCapture and encodes them at that size.
 * TryCapture asks EditSource first and falls back to PlaySource; both are static and can be
 * replaced or set to null, so every caller shares them.
 */
using Vantrel.Core.Agent;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.DebugServer;

/// <summary>A source of screenshots.</summary>
public interface IScreenshotSource
{
    /// <returns>Null without a rendered frame.</returns>
    Task<PixelBlock?> Capture(bool hideUi = false);
}

/// <summary>The content of the window.</summary>
public sealed class PlayScreenshotSource : IScreenshotSource
{
    public Task<PixelBlock?> Capture(bool hideUi) => SceneHost.Current.Service<RenderPipeline>().CaptureAsync(withInterface: !hideUi);
}

/// <summary>Takes screenshots for programs, scaled to the requested size.</summary>
public static class ScreenshotCapture
{
    public const int JpegQuality = 75;
    public const int DefaultWidth = 960, DefaultHeight = 540;

    /// <summary>The longest edge that the screenshot tool asks for.</summary>
    public const int MaxLongEdge = 1280;

    private const int MinEdge = 64, MaxEdge = 4096;
    private const string Failure = "Failed to capture screenshot.";

    /// <summary>If set, this source is tried before <see cref="PlaySource"/>.</summary>
    public static IScreenshotSource? EditSource { get; set; }
    public static IScreenshotSource? PlaySource { get; set; } = new PlayScreenshotSource();

    public static async Task<AgentToolResult> CaptureAsync(int width, int height, bool hideUi, CancellationToken cancellation)
    {
        if (EditSource is null && PlaySource is null)
            return AgentToolResult.Fail(Failure);

        // Each edge is clamped on its own, so the proportions can change: 8000x32 becomes 4096x64.
        var size = new Int2(Math.Clamp(width, MinEdge, MaxEdge), Math.Clamp(height, MinEdge, MaxEdge));
        await Frame.Drawn(cancellation);
        PixelBlock? picture = await TryCapture(hideUi);
        if (picture is null)
        {
            // A source returns null without a rendered frame, so one more frame is awaited before
            // giving up.
            await Frame.Drawn(cancellation);
            picture = await TryCapture(hideUi);
        }

        if (picture is null)
            return AgentToolResult.Fail(Failure);

        byte[] jpeg = await Work.Run(() => picture.ToJpeg(JpegQuality, size));
        // The camera distance is appended only while a workshop camera exists, for example "
        // distance=12.50"; otherwise the reply simply ends after the quality.
        string distance = WorkshopCamera.TryGet(out FreeCamera? camera, out _) ? $" distance={camera.GetDistance():F2}" : "";
        return AgentToolResult.Image(jpeg, size.X, size.Y, $"ok screenshot {size.X}x{size.Y} jpeg q{JpegQuality}{distance}");
    }

    public static async Task<PixelBlock?> TryCapture(bool hideUi = false)
    {
        PixelBlock? picture = EditSource is null ? null : await EditSource.Capture(hideUi);
        // The fallback also applies when EditSource is set but returned null.
        return picture is null && PlaySource is not null ? await PlaySource.Capture(hideUi) : picture;
    }
}
