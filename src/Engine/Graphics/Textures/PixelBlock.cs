namespace Vantrel.Engine;

/// <summary>Pixels that came back from the graphics card, the bottom row first.</summary>
public sealed record PixelBlock(Int2 Size, PixelFormat Format, byte[] Pixels);
