using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.UI.Toolkit;

public sealed class UiGalleryTests
{
    [Fact]
    public void The_theme_can_be_shown_as_a_whole()
    {
        using var ui = new UiRig(paints: true);
        Control gallery = ui.Show(UiGallery.Build());
        var view = new Gallery_ViewBinding();
        view.BindView(gallery);
        ui.Save(Path.Combine(TestHome.Folder, "gallery.png"));

        Assert.True(view.Glyphs!.Children.Count > 20, "the glyphs are missing");
        Assert.True(view.Colors!.Children.Count > 20, "the colours are missing");
        Assert.Empty(ui.Errors);
    }
}
