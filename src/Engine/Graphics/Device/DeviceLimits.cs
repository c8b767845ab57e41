namespace Vantrel.Engine;

public enum GraphicsApi { None, OpenGL }

/// <summary>What a pixel format may be used for.</summary>
public enum FormatUse { Sample, Filter, Render, Blend }

/// <summary>Name of the GPU, and the limits that the game keeps to. Lower than the driver's for software renderers, to save time.</summary>
public sealed record DeviceLimits(string Renderer, string Version)
{
    public int Anisotropy { get; init; } = 16;
    public int Samples { get; init; } = 4;

    /// <summary>Offsets of storage and uniform buffers must be multiples of this number of bytes.</summary>
    public int BufferAlignment { get; init; } = 256;
}
