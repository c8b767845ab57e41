/*
 * Translates each pixel format into the OpenGL values for storing it, for moving its bytes and for
 * attaching it to a framebuffer. The device uses Of for its format queries and for reading
 * textures back, and GlMsaaBuffer uses both Of and AttachmentOf, so a new format needs a case in
 * Of, and one in AttachmentOf if it holds depth.
 */
using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>Maps our pixel formats to OpenGL's: the storage on the GPU, and the layout of uploaded bytes.</summary>
internal static class GlFormats
{
    // The binding lacks these two formats of an extension that every desktop driver has.
    private const GLEnum SrgbAlphaDxt1 = (GLEnum)0x8C4D;
    private const GLEnum SrgbAlphaDxt5 = (GLEnum)0x8C4F;

    /// <summary>
    /// Storage is the format on the GPU; Layout and Type describe the bytes in memory. Rgba8 and
    /// Rgba8Srgb differ only in storage: their bytes are the same, but the GPU converts the second
    /// to linear values when it samples. Rg11B10F packs three channels into one 32-bit value, hence
    /// its single packed type. An unknown format throws, so a missing case shows at its first use.
    /// </summary>
    public static (SizedInternalFormat Storage, GLEnum Layout, GLEnum Type) Of(PixelFormat format) => format switch
    {
        PixelFormat.R8 => (SizedInternalFormat.R8, GLEnum.Red, GLEnum.UnsignedByte),
        PixelFormat.Rg8 => (SizedInternalFormat.RG8, GLEnum.RG, GLEnum.UnsignedByte),
        PixelFormat.Rgba8 => (SizedInternalFormat.Rgba8, GLEnum.Rgba, GLEnum.UnsignedByte),
        PixelFormat.Rgba8Srgb => (SizedInternalFormat.Srgb8Alpha8, GLEnum.Rgba, GLEnum.UnsignedByte),
        PixelFormat.R16F => (SizedInternalFormat.R16f, GLEnum.Red, GLEnum.HalfFloat),
        PixelFormat.Rg16F => (SizedInternalFormat.RG16f, GLEnum.RG, GLEnum.HalfFloat),
        PixelFormat.Rg32F => (SizedInternalFormat.RG32f, GLEnum.RG, GLEnum.Float),
        PixelFormat.Rgba16F => (SizedInternalFormat.Rgba16f, GLEnum.Rgba, GLEnum.HalfFloat),
        PixelFormat.R32F => (SizedInternalFormat.R32f, GLEnum.Red, GLEnum.Float),
        PixelFormat.Rgba32F => (SizedInternalFormat.Rgba32f, GLEnum.Rgba, GLEnum.Float),
        PixelFormat.Rg11B10F => (SizedInternalFormat.R11fG11fB10f, GLEnum.Rgb, GLEnum.UnsignedInt10f11f11fRev),
        PixelFormat.Bc1Srgb => Compressed(SrgbAlphaDxt1),
        PixelFormat.Bc3Srgb => Compressed(SrgbAlphaDxt5),
        PixelFormat.Bc4 => Compressed(GLEnum.CompressedRedRgtc1),
        PixelFormat.Bc5 => Compressed(GLEnum.CompressedRGRgtc2),
        PixelFormat.Bc6H => Compressed(GLEnum.CompressedRgbBptcUnsignedFloat),
        PixelFormat.Bc7 => Compressed(GLEnum.CompressedRgbaBptcUnorm),
        PixelFormat.Bc7Srgb => Compressed(GLEnum.CompressedSrgbAlphaBptcUnorm),
        PixelFormat.Depth24Stencil8 => (SizedInternalFormat.Depth24Stencil8, GLEnum.DepthStencil, GLEnum.UnsignedInt248),
        PixelFormat.Depth32F => (SizedInternalFormat.DepthComponent32f, GLEnum.DepthComponent, GLEnum.Float),
        _ => throw new ArgumentOutOfRangeException(nameof(format), format, "No such pixel format.")
    };

    /// <summary>
    /// Compressed data comes in blocks, not in separate channels, so there is no component type and
    /// Type is 0. Layout repeats the storage format, because OpenGL's calls for compressed data
    /// expect that format where others expect a channel layout.
    /// </summary>
    private static (SizedInternalFormat, GLEnum, GLEnum) Compressed(GLEnum format) => ((SizedInternalFormat)format, format, 0);

    /// <summary>The framebuffer attachment for a texture of this format.</summary>
    public static FramebufferAttachment AttachmentOf(PixelFormat format) => format switch
    {
        PixelFormat.Depth24Stencil8 => FramebufferAttachment.DepthStencilAttachment,
        PixelFormat.Depth32F => FramebufferAttachment.DepthAttachment,
        _ => FramebufferAttachment.ColorAttachment0
    };
}
