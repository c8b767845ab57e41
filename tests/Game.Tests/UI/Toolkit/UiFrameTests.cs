using Avalonia.Controls;
using Avalonia.Media;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.UI.Toolkit;

public sealed class UiFrameTests
{
    [Fact]
    public void A_click_changes_the_picture_of_the_same_frame_and_a_quiet_frame_costs_nothing()
    {
        using var ui = new UiRig(paints: true, 640, 360);
        var light = new Border { Background = Brushes.Red, Width = 400, Height = 400 };
        var button = new Button { Content = light };
        button.Click += (_, _) => light.Background = Brushes.Lime;
        ui.Show(button);
        Assert.Equal(Colors.Red, ui.ColorAt(ui.MiddleOf(button)));

        ui.Click(button);
        Assert.Equal(Colors.Lime, ui.ColorAt(ui.MiddleOf(button)));

        ui.Frame(200);
        int pictures = ui.Pictures;
        long before = GC.GetAllocatedBytesForCurrentThread();
        ui.Frame(100);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
        Assert.Equal(pictures, ui.Pictures);
    }

    [Fact]
    public void An_element_that_fails_to_paint_leaves_the_others_alone()
    {
        using var ui = new UiRig(paints: true, 640, 360);
        ui.Show(new Broken());
        Border border = ui.Show(new Border { Background = Brushes.Red });
        Assert.Equal(Colors.Red, ui.ColorAt(ui.MiddleOf(border)));
        Assert.Contains("Broken", Assert.Single(ui.Errors));
    }

    [Theory]
    [InlineData(1920, 1080, 1, 1)]
    [InlineData(2560, 1440, 1, 4 / 3f)]
    [InlineData(3440, 1440, 1, 4 / 3f)]
    [InlineData(1366, 768, 1, 768 * 1.1f / 1080)]
    [InlineData(1280, 1024, 1, 2.2f / 3)]
    [InlineData(1760, 990, 1, 0.925f)]
    [InlineData(1920, 1080, 1.25f, 1.25f)]
    public void The_interface_grows_with_the_window(int width, int height, float playerScale, float scale)
    {
        using var ui = new UiRig();
        ui.Ui.PlayerScale = playerScale;
        ui.Display.SetSize(new Int2(width, height));
        ui.Frame();

        Assert.Equal(scale, ui.Ui.Scale, 0.001f);
        Assert.Equal(width / scale, ui.Ui.Documents.Bounds.Width, 0.5);
        Assert.Equal(height / scale, ui.Ui.Documents.Bounds.Height, 0.5);
    }

    private sealed class Broken : PaintedElement
    {
        protected override void Paint(DrawingContext context) => throw new InvalidOperationException("No data.");
    }
}
