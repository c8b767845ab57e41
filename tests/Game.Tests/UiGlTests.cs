/*
 * Lets the UI toolkit paint a translucent border into a texture for three frames without a visible
 * window, then reads the texture through the display's own GL functions. Each frame updates the
 * interface before the painter begins and finishes.
 */
using Avalonia.Controls;
using Avalonia.Media;
using SDL;
using Silk.NET.OpenGL;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Engine.Gl;
using Xunit;

namespace Vantrel.Tests;

public sealed class UiGlTests
{
    private const int Width = 320, Height = 180;

    [Fact]
    public void The_game_can_read_what_the_painter_painted_on_its_own_thread()
    {
        UiToolkit.Start(() => new GameTheme());
        SDL3.SDL_SetHint(SDL3.SDL_HINT_VIDEO_DRIVER, "offscreen");
        using SdlDisplay display = SdlDisplay.Open(new DisplayOptions("Test") { Size = new Int2(Width, Height) });
        var context = new UiGlContext(display.Gl);
        using var surface = new TextureSurface(display.Gl, context);
        using var ui = new UiHost(display, surface, context);
        using var painter = new UiPainter(ui);
        // The colour has alpha 128 and full red. Aligned to the top, the border leaves the lower
        // part of the picture empty.
        ui.Documents.Children.Add(new Border { Background = new SolidColorBrush(0x80FF0000), Height = 540, VerticalAlignment = Avalonia.Layout.VerticalAlignment.Top });

        for (int frame = 0; frame < 3; frame++)
        {
            ui.Update();
            painter.Begin();
            painter.Finish();
        }

        GL gl = GL.GetApi(display.Gl.FindFunction);
        byte[] pixels = new byte[Width * Height * 4];
        gl.GetTextureImage(surface.Texture, 0, Silk.NET.OpenGL.PixelFormat.Rgba, PixelType.UnsignedByte, (uint)pixels.Length, pixels.AsSpan());
        // OpenGL returns the bottom row first, so the first pixel is empty and the last one lies
        // in the border.
        Assert.Equal([0, 0, 0, 0], pixels[..4]);
        // Red is stored multiplied by alpha: 255 * 128 / 255 = 128.
        Assert.Equal([128, 0, 0, 128], pixels[^4..]);
    }
}
