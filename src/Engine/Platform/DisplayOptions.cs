namespace Vantrel.Engine;

/// <summary>How the window opens.</summary>
public sealed record DisplayOptions(string Title)
{
    public Int2 Size { get; init; } = new(1280, 720);
    public WindowMode Mode { get; init; }
    public FramePacing Pacing { get; init; } = new(VSync: true);

    /// <summary>Makes OpenGL explain its errors, for development; it costs speed.</summary>
    public bool DebugGraphics { get; init; }
}
