/*
 * Requests a capture from the render pipeline, steps frames until it is done and writes it as PNG.
 */
using Vantrel.Engine;

namespace Vantrel.Bench;

/// <summary>Saves a frame of the window as a picture.</summary>
internal static class WindowCapture
{
    private const int MaxFrames = 20;

    public static void Save(SceneHost host, string file)
    {
        Task<PixelBlock?> capture = host.Service<RenderPipeline>().CaptureAsync();
        // The limit ends the wait if the capture never completes; that case, failure and null all
        // lead to the message below.
        for (int i = 0; i < MaxFrames && !capture.IsCompleted; i++)
            host.StepFrame(0.02f);

        if (capture is { IsCompletedSuccessfully: true } && capture.GetAwaiter().GetResult() is { } picture)
            File.WriteAllBytes(file, picture.ToPng());
        else
            Console.Error.WriteLine("There was no picture to save.");
    }
}
