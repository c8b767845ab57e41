namespace Vantrel.Engine;

public enum GraphicsApi { None, OpenGL }

/// <summary>What a pixel format may be used for.</summary>
public enum FormatUse { Sample, Filter, Render, Blend }

/// <summary>What the graphics card says of itself.</summary>
public sealed record DeviceLimits(string Renderer, string Version)
{
    public int Anisotropy { get; init; } = 16;
    public int Samples { get; init; } = 4;

    /// <summary>Addresses of storage and uniform data must be multiples of this.</summary>
    public int BufferAlignment { get; init; } = 256;
}
