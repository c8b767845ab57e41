namespace Vantrel.Engine;

/// <summary>Options for opening a window.</summary>
public sealed record DisplayOptions(string Title)
{
    /// <summary>Size of the window; null for most of the player's screen.</summary>
    public Int2? Size { get; init; } = new(1280, 720);

    /// <summary>Window icon as an image file, for systems that ignore the one in the executable.</summary>
    public byte[]? Icon { get; init; }
    public WindowMode Mode { get; init; }
    public FramePacing Pacing { get; init; } = new(VSync: true);

    /// <summary>Whether OpenGL reports its errors, for development. Costs speed.</summary>
    public bool DebugGraphics { get; init; }
}
