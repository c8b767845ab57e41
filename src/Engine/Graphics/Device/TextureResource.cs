namespace Vantrel.Engine;

/// <summary>A texture on the GPU.</summary>
internal abstract class TextureResource(GraphicsDevice device, string? owner) : DeviceResource(device, owner)
{
    /// <summary>False while the texture's smallest mip level still has to be uploaded. Until then a plain texture is drawn in its place.</summary>
    public bool IsReady { get; protected set; }

    public abstract void Write(RectInt area, ReadOnlySpan<byte> pixels, int level, int layer);

    /// <summary>Limits shaders to this mip level and all smaller ones.</summary>
    public abstract void SetBaseMip(int level);
}
