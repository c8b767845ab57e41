/*
 * Sets up a headless game with a few managers and small screens, so that opening, closing and
 * loading can be tested without the real panels. Start empties the shared event list, creates the
 * managers, maps the borrowed enum keys to the sample types and then points the resource manager
 * at packages written to disk. One document screen finds its markup among the preloaded assets,
 * while another and the canvas screens load theirs from bundles. Part writes its life cycle into
 * Events, which tests compare as an ordered list. Since that list is static, two games must not
 * use it at the same time.
 */
using System.Text;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.Assets;

namespace Vantrel.Tests.UI.Framework;

/// <summary>Small screens for tests, and a game with only the managers that they need.</summary>
internal static class SampleScreens
{
    /// <summary>Keys of a preloaded screen, of one that is loaded from a bundle and kept when it is closed, and of one without markup.</summary>
    public const UDocUIEnum Preloaded = UDocUIEnum.GARAGE_PANEL, Loaded = UDocUIEnum.SIGHT_OVERLAY, Broken = UDocUIEnum.MOD_HUB;

    private const string Markup = "avares://Game.Tests/UiSample.axaml";

    /// <summary>The events of the screens' parts, in order.</summary>
    public static List<string> Events { get; } = [];

    public static HeadlessGame Start()
    {
        // The list outlives a game, so events of an earlier test would otherwise show up in the
        // next one's comparison.
        Events.Clear();
        HeadlessGame game = HeadlessGame.Start(1, () =>
        {
            SceneObject root = Scene.Create("Managers");
            root.Add<GameWorldRunner>();
            root.Add<InputActionManager>();
            root.Add<CommonDataManager>();
            root.Add<UIManager>();
            root.Add<UDocUIManager>();
            ScreenTables.RegisterPreloadedUdocs();
            root.Add<MouseLockManager>();
        });

        UDocUIManager.Instance.TypeMapping.Add(Preloaded, typeof(PreloadedScreen));
        UDocUIManager.Instance.TypeMapping.Add(Loaded, typeof(LoadedScreen));
        // The path of this screen is neither preloaded nor in the package below, so opening it
        // finds a type and then fails at the markup. A key without a type fails one step earlier.
        UDocUIManager.Instance.TypeMapping.Add(Broken, typeof(BrokenScreen));
        UDocUIManager.Instance.PreloadedAssets.Add("preloaded.udoc", new UiMarkup(Markup));
        // This replaces the whole mapping. Keys left out, such as MOD_HUB_UI, have no controller
        // type, and a test counts on that error.
        UIManager.Instance.TypeMapping = new() { [UIEnum.TANK_UI] = typeof(CanvasScreen), [UIEnum.GAME_MAIN_UI] = typeof(LastingScreen) };
        SimpleResourceManager.Instance = new SimpleResourceManager(new BundleLoadScheduler(Packages()));
        GameLog.Enabled = true;
        game.Run(0.1f);
        return game;
    }

    private static PackageRegistry Packages()
    {
        // With two dollar signs, single braces stay JSON and {{Markup}} is filled in.
        const string markup = $$"""{ "$type": "UiMarkup", "address": "{{Markup}}" }""";
        // The reference "#markup.json" names an entry of the same bundle, so Write has to put both
        // entries into each bundle.
        const string canvas = """{ "name": "Canvas", "components": [ { "$type": "UiCanvas", "Markup": { "$ref": "#markup.json" } } ] }""";
        var files = new TestPackages();
        DirectoryInfo folder = files.Root.CreateSubdirectory("screens");
        Write("loaded.udoc", "markup.json");
        Write("canvas.ui", "canvas.node.json");
        // The names in the manifest must match the files written above and the load paths of the
        // screens.
        RawPackage package = files.Add("screens", new ModPackageInfo
        {
            guid = "screens",
            modVersion = 1,
            fileManifests = [new ModFileManifest { n = "loaded.udoc" }, new ModFileManifest { n = "canvas.ui" }]
        });
        var registry = new PackageRegistry();
        registry.Apply(PackageResolver.Resolve([package]), []);
        return registry;

        // Both bundles have the same entries and differ in the main one: the markup itself for the
        // document, the node with the canvas for the canvas screens.
        void Write(string name, string main)
        {
            var bundle = new BundleWriter(main);
            bundle.Add("markup.json", Encoding.UTF8.GetBytes(markup));
            bundle.Add("canvas.node.json", Encoding.UTF8.GetBytes(canvas));
            File.WriteAllBytes(Path.Combine(folder.FullName, name), bundle.ToBytes());
        }
    }

    public sealed class View : UdocUIViewResource
    {
        public Button DeployButton = null!;
        public TextBox Chat = null!;
    }

    public sealed class CanvasView : UIViewResource
    {
        /// <summary>
        /// The field's name differs from the element's, so the path says where it is found.
        /// </summary>
        [At("Menu/gen_DeployButton")] public Button deploy = null!;
    }

    public abstract class DocumentScreen : UIGameComponent
    {
        public override int GetUIOrder() => 0;
        public override Type GetViewType() => typeof(View);
        public override void OnActivate() => AddChild<Part>();
    }

    public sealed class PreloadedScreen : DocumentScreen
    {
        public override string GetLoadPath() => "preloaded.udoc";
    }

    public sealed class LoadedScreen : DocumentScreen
    {
        public override string GetLoadPath() => "loaded.udoc";
        /// <summary>
        /// Closing hides this screen instead of ending it: Part then reports "hidden", and "shown"
        /// without a new "begin" when it is opened again.
        /// </summary>
        public override bool IsRecycle() => true;
    }

    public sealed class BrokenScreen : DocumentScreen
    {
        public override string GetLoadPath() => "nowhere.udoc";
    }

    /// <summary>A component with a component of its own.</summary>
    public sealed class Part : UIChildComponent
    {
        public override void OnActivate()
        {
            Events.Add("begin");
            // A second level below the screen lets tests check that the root, the lifetime token
            // and the end of life reach nested parts too.
            AddChild<DeepPart>();
        }

        public override void BindL10n() => Events.Add("texts");
        public override void OnShown() => Events.Add("shown");
        public override void OnHidden() => Events.Add("hidden");

        public override void OnDeactivate()
        {
            Events.Add("end");
            base.OnDeactivate();
        }
    }

    public sealed class DeepPart : UIChildComponent;

    public class CanvasScreen : CanvasGameComponent
    {
        public override string GetLoadPath() => "canvas.ui";
        public override int GetUIOrder() => 2;
        public override Type GetViewType() => typeof(CanvasView);
    }

    public sealed class LastingScreen : CanvasScreen
    {
        /// <summary>
        /// The load path is inherited, so both canvas screens come from the same bundle, and they
        /// differ in whether they outlast the removal of non-persistent ones.
        /// </summary>
        public override bool IsPersistent() => true;
    }
}
