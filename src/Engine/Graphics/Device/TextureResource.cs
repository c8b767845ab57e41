namespace Vantrel.Engine;

/// <summary>A texture as the graphics card has it.</summary>
internal abstract class TextureResource(GraphicsDevice device, string? owner) : DeviceResource(device, owner)
{
    /// <summary>False until its smallest level has arrived. Until then something plain is drawn in its place.</summary>
    public bool IsReady { get; protected set; }

    public abstract void Write(RectInt area, ReadOnlySpan<byte> pixels, int level, int layer);

    /// <summary>From now on shaders see this level and all smaller ones.</summary>
    public abstract void SetBaseMip(int level);
}
