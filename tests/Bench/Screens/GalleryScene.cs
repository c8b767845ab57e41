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

/// <summary>The gallery's page for editors.</summary>
public sealed class EditorGalleryScene : BenchScene
{
    public override string Name => "gallery-editors";
    public override string Summary => "tree, form, menu and tool bars that the editors share";

    public override void Build() => SceneHost.Current.Service<UiService>().Ui.Open(new EditorGallery().Root, UiBand.Screens, 0);
}
