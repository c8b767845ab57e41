using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Screens;

/// <summary>The gallery of the theme, to look at and to click through after each change of it.</summary>
public sealed class GalleryScene : BenchScene
{
    public override string Name => "gallery";
    public override string Summary => "everything that the theme of the screens has";

    public override void Build() => SceneHost.Current.Service<UiService>().Ui.Open(UiGallery.Build(), UiBand.Screens, 0);
}
