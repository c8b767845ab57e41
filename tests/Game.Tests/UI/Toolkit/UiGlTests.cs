using Avalonia.Controls;
using Avalonia.Layout;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Engine.Gl;
using Xunit;
using Color = Vantrel.Engine.Color;

namespace Vantrel.Tests.UI.Toolkit;

public sealed class UiGlTests
{
    private const int Width = 320, Height = 180;

    /// <summary>Tests both ways to render the interface: by the GPU on a thread of its own, and in memory.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task The_window_shows_scene_interface_and_live_textures(bool inMemory)
    {
        UiToolkit.Start(() => new GameTheme());
        using SdlDisplay display = OffscreenDisplay.Open(new Int2(Width, Height));
        using var device = new GlDevice(display.Gl.FindFunction);
        using var host = new SceneHost(new StepClock());
        host.AddService(new DisplayService(display));
        UiService ui = host.AddService(new UiService { PaintsInMemory = inMemory });
        RenderPipeline pipeline = host.AddService(new RenderPipeline(device, ui));

        // The left half is a texture that another camera fills, the upper right a translucent panel over the scene.
        Camera preview = Scene.Create("Preview").Add<Camera>(c => (c.Clear, c.Background, c.Target) = (ClearMode.Color, Color.Red, new RenderTexture(64, 64)));
        var live = new RenderTextureView { Source = preview.Target, Width = 960, HorizontalAlignment = HorizontalAlignment.Left };
        var panel = new Border { Background = new Avalonia.Media.SolidColorBrush(0x80FFFFFF), Width = 960, Height = 540 };
        (panel.HorizontalAlignment, panel.VerticalAlignment) = (HorizontalAlignment.Right, VerticalAlignment.Top);
        ui.Ui.Documents.Children.AddRange([live, panel]);
        for (int frame = 0; frame < 4; frame++)
        {
            live.Refresh();
            host.StepFrame(0.02f);
        }

        Task<PixelBlock?> capture = pipeline.CaptureAsync();
        while (!capture.IsCompleted)
            host.StepFrame(0.02f);
        PixelBlock picture = (await capture)!;
        Assert.True(At(0.25f, 0.5f) is { R: > 200, G: < 60, B: < 60 }, $"live texture: {At(0.25f, 0.5f)}");
        Assert.True(At(0.75f, 0.75f) is { R: > 120 and < 136, G: > 120 and < 136 }, $"panel over black: {At(0.75f, 0.75f)}");
        Assert.Equal((0, 0, 0), At(0.75f, 0.25f));

        (byte R, byte G, byte B) At(float x, float y)
        {
            int at = ((int)(y * Height) * Width + (int)(x * Width)) * 4;
            return (picture.Pixels[at], picture.Pixels[at + 1], picture.Pixels[at + 2]);
        }
    }
}
