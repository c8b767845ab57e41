/*
 * Checks a blob's header and then cuts the bytes behind it into the mip levels of a texture.
 * LoadTextureAsync passes other MIME types to the fallback; for blobs it tests the header, the
 * pixel format and the sizes, in that order. Unpack slices without checks of its own, so it must
 * run only after Fits. A failed check logs an error and returns a small grey texture instead of
 * throwing.
 */
namespace Vantrel.Core;

/// <summary>
/// Reads the textures of avatar files: the game's own blobs, and other formats as usual. A damaged blob loses
/// only its texture, not the avatar.
/// </summary>
public sealed class OrvelVrmTextureDeserializer : IVrmTextureDeserializer
{
    /// <summary>
    /// From 8 pixels a side, the next mip level is still at least 4 x 4, the size of one block in
    /// the BC formats.
    /// </summary>
    private const int MaxTextureSize = 16384, MinSizeToDropMip = 8;

    private readonly PlainTextureDeserializer _fallback = new();

    /// <summary>Whether memory is short. The largest mip level can then be left out, which saves three quarters of a texture.</summary>
    public static bool ShouldDropTopMip() => MemoryPressureManager.IsValid && MemoryPressureManager.Instance.Level >= MemoryPressureLevel.High;

    public async Task<Texture> LoadTextureAsync(VrmTextureInfo info)
    {
        if (info.DataMimeType != OrvelVrmTexture.MimeType)
            return await _fallback.LoadTextureAsync(info);

        const string Malformed = "Malformed VRM texture blob";
        if (!OrvelVrmTexture.TryReadHeader(info.ImageData.Span, out OrvelVrmTexture.Header header))
            return Placeholder(Malformed, info);

        GraphicsDevice device = SceneHost.Current.Service<RenderPipeline>().Device;
        if (FormatOf(header.format, info.IsLinear) is not { } format || !device.Supports(format, FormatUse.Sample))
            return Placeholder($"VRM texture format {header.format} is not supported on this device", info);

        var stored = new TextureInfo(header.width, header.height, format) { MipCount = header.mipCount, Wrap = info.Wrap, Filter = info.Filter };
        if (!Fits(stored, info.ImageData.Length - OrvelVrmTexture.HeaderSize))
            return Placeholder(Malformed, info);

        int dropped = ShouldDropTopMip() && header is { width: >= MinSizeToDropMip, height: >= MinSizeToDropMip, mipCount: > 1 } ? 1 : 0;
        // The span is taken inside the lambda because a lambda cannot capture one.
        Texture texture = await Work.Run(() => Unpack(info.ImageData.Span[OrvelVrmTexture.HeaderSize..], stored, dropped, header.format == BlobTextureFormat.ARGB32));
        device.Uploads.Add(texture);
        return texture;
    }

    /// <summary>
    /// ARGB32 shares the RGBA formats because Unpack reorders its bytes. Null, as for an unknown
    /// number, leads to the placeholder.
    /// </summary>
    private static PixelFormat? FormatOf(BlobTextureFormat format, bool isLinear) => (format, isLinear) switch
    {
        (BlobTextureFormat.RGBA32 or BlobTextureFormat.ARGB32, _) => isLinear ? PixelFormat.Rgba8 : PixelFormat.Rgba8Srgb,
        (BlobTextureFormat.BC7, _) => isLinear ? PixelFormat.Bc7 : PixelFormat.Bc7Srgb,
        (BlobTextureFormat.DXT1, false) => PixelFormat.Bc1Srgb,
        (BlobTextureFormat.DXT5, false) => PixelFormat.Bc3Srgb,
        _ => null
    };

    /// <summary>
    /// The side is tested first, so BytesOf runs only on bounded sizes. A 1024 x 512 texture may
    /// have up to 1 + 10 = 11 levels. Spare bytes at the end are accepted.
    /// </summary>
    private static bool Fits(TextureInfo info, int bytes) =>
        Math.Max(info.Width, info.Height) is var side and <= MaxTextureSize && info.MipCount <= 1 + int.Log2(side) &&
        Enumerable.Range(0, info.MipCount).Sum(level => (long)info.BytesOf(level)) <= bytes;

    private static Texture Unpack(ReadOnlySpan<byte> data, TextureInfo stored, int dropped, bool isAlphaFirst)
    {
        byte[][] levels = new byte[stored.MipCount - dropped][];
        int at = dropped * stored.BytesOf(0);
        for (int i = 0; i < levels.Length; i++)
        {
            byte[] level = levels[i] = data.Slice(at, stored.BytesOf(i + dropped)).ToArray();
            at += level.Length;
            // Moves alpha from first to last: 255, 10, 20, 30 becomes 10, 20, 30, 255. The tuple
            // reads all four bytes before it writes any.
            for (int p = 0; isAlphaFirst && p < level.Length; p += 4)
                (level[p], level[p + 1], level[p + 2], level[p + 3]) = (level[p + 1], level[p + 2], level[p + 3], level[p]);
        }

        Int2 size = stored.SizeOf(dropped);
        // Counts the levels that are left: a two-level texture that lost its top one keeps plain
        // linear filtering.
        TextureFilter filter = stored.Filter == TextureFilter.Linear && levels.Length > 1 ? TextureFilter.Mipmaps : stored.Filter;
        return new Texture(stored with { Width = size.X, Height = size.Y, MipCount = levels.Length, Filter = filter }, levels) { FromBundle = true };
    }

    private static Texture Placeholder(string reason, VrmTextureInfo info)
    {
        GameLog.Error(LogModule.Resource, reason);
        byte[] grey = new byte[2 * 2 * 4];
        Array.Fill(grey, (byte)205);
        return new Texture(new TextureInfo(2, 2, info.IsLinear ? PixelFormat.Rgba8 : PixelFormat.Rgba8Srgb), [grey]) { FromBundle = true };
    }
}
