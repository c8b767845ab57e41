namespace Vantrel.Engine;

/// <summary>How the window opens.</summary>
public sealed record DisplayOptions(string Title)
{
    /// <summary>Null for most of the player's screen.</summary>
    public Int2? Size { get; init; } = new(1280, 720);

    /// <summary>A picture file, for systems that do not take it out of the program.</summary>
    public byte[]? Icon { get; init; }
    public WindowMode Mode { get; init; }
    public FramePacing Pacing { get; init; } = new(VSync: true);

    /// <summary>Makes OpenGL explain its errors, for development; it costs speed.</summary>
    public bool DebugGraphics { get; init; }
}
