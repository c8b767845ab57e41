using Avalonia.Controls;
using Vantrel.Core.Agent;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.DebugServer;

/// <summary>Where pictures of the game come from.</summary>
public interface IScreenshotSource
{
    /// <returns>Null where there is no picture.</returns>
    Task<PixelBlock?> Capture();
}

/// <summary>What the window shows, with the interface.</summary>
public sealed class PlayScreenshotSource : IScreenshotSource
{
    public Task<PixelBlock?> Capture() => SceneHost.Current.Service<RenderPipeline>().CaptureAsync();
}

/// <summary>Takes pictures of the game for programs, as small as they like.</summary>
public static class ScreenshotCapture
{
    public const int JpegQuality = 75;
    public const int DefaultWidth = 960, DefaultHeight = 540;

    /// <summary>The longest edge that the screenshot tool asks for.</summary>
    public const int MaxLongEdge = 1280;

    private const int Shortest = 64, Longest = 4096;
    private const string Failure = "Failed to capture screenshot.";

    /// <summary>Who wants the screens hidden, and which of them were shown before.</summary>
    private static readonly List<Control> _hidden = [];
    private static int _hiders;

    /// <summary>Asked first, if there is one.</summary>
    public static IScreenshotSource? EditSource { get; set; }
    public static IScreenshotSource? PlaySource { get; set; } = new PlayScreenshotSource();

    public static async Task<AgentToolResult> CaptureAsync(int width, int height, bool hideUi, CancellationToken cancellation)
    {
        if (EditSource is null && PlaySource is null)
            return AgentToolResult.Fail(Failure);

        var size = new Int2(Math.Clamp(width, Shortest, Longest), Math.Clamp(height, Shortest, Longest));
        if (hideUi)
            HideUi();

        PixelBlock? picture;
        try
        {
            // The screens are gone from the next picture on.
            await Frame.Drawn(cancellation);
            picture = await TryCapture();
            if (picture is null)
            {
                await Frame.Drawn(cancellation);
                picture = await TryCapture();
            }
        }
        finally
        {
            if (hideUi)
                RestoreUi();
        }

        if (picture is null)
            return AgentToolResult.Fail(Failure);

        byte[] jpeg = await Work.Run(() => picture.ToJpeg(JpegQuality, size));
        string distance = WorkshopCamera.TryGet(out FreeCamera? camera, out _) ? $" distance={camera.GetDistance():F2}" : "";
        return AgentToolResult.Image(jpeg, size.X, size.Y, $"ok screenshot {size.X}x{size.Y} jpeg q{JpegQuality}{distance}");
    }

    public static async Task<PixelBlock?> TryCapture()
    {
        PixelBlock? picture = EditSource is null ? null : await EditSource.Capture();
        return picture is null && PlaySource is not null ? await PlaySource.Capture() : picture;
    }

    private static void HideUi()
    {
        if (_hiders++ > 0 || !UDocUIManager.IsValid)
            return;

        foreach (UiCanvas document in UDocUIManager.Instance.LoadedDocuments)
        {
            if (document is not { IsGone: false, Root.IsVisible: true })
                continue;

            document.Root.IsVisible = false;
            _hidden.Add(document.Root);
        }
    }

    /// <summary>The screens come back when nobody wants them hidden any more.</summary>
    private static void RestoreUi()
    {
        if (--_hiders > 0)
            return;

        _hidden.ForEach(static root => root.IsVisible = true);
        _hidden.Clear();
    }
}
