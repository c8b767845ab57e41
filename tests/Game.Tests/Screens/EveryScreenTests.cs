/*
 * Builds every screen registered with the two UI managers, opens it and binds its view class, so
 * that a mismatch between markup and code shows up without playing through the game. Findings are
 * gathered in _problems and asserted at the end, so that one run reports them together.
 * StrictTexts takes the place of the text source and notes the keys without a text. A second test
 * searches the source files of the game for keys that are written out in code.
 */
using System.Reflection;
using System.Text.RegularExpressions;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.UI.Framework;

/// <summary>Checks that apply to every screen of the game.</summary>
public sealed partial class EveryScreenTests : IDisposable
{
    private readonly HeadlessGame _game = HeadlessGame.Start(1);
    private readonly List<string> _problems = [];

    public void Dispose() => _game.Dispose();

    [Fact]
    public async Task Markup_and_controller_agree_and_all_texts_are_there()
    {
        var texts = new StrictTexts();
        // This has to happen before the first screen is shown, because texts are asked for at that
        // moment.
        L10n.Source = texts;
        foreach ((UDocUIEnum key, Type type) in UDocUIManager.Instance.TypeMapping)
        {
            var screen = (UIGameComponent)Activator.CreateInstance(type)!;
            var view = (UdocUIViewResource)Activator.CreateInstance(screen.GetViewType())!;
            // Markup that was loaded in advance is taken from the manager; the rest is loaded by
            // its path.
            if (!UDocUIManager.Instance.PreloadedAssets.TryGetValue(screen.GetLoadPath(), out UiMarkup? markup))
                markup = await Load<UiMarkup>(screen.GetLoadPath());
            if (markup is null)
            {
                _problems.Add($"{key} has no markup.");
                continue;
            }

            view.BindView(Show(markup.Build()));
            // BindView fills the public fields from elements named after them: CloseButton comes
            // from gen_CloseButton. A field that is still null afterwards has no such element.
            foreach (FieldInfo field in view.GetType().GetFields().Where(field => field.GetValue(view) is null))
                _problems.Add($"{key}: no {field.FieldType.Name} is called gen_{field.Name}.");

            // The banner lies beside the screens, so the back key need not close it.
            if (key != UDocUIEnum.ORVEL_AD_BANNER && view.GetType().GetField("CloseButton")?.GetValue(view) is Button close && !close.Classes.Contains(BackKey.AnswerClass))
                _problems.Add($"{key}: the back key does not close it. Its close button needs the class {BackKey.AnswerClass}.");
        }

        foreach ((UIEnum key, Type type) in UIManager.Instance.TypeMapping)
        {
            var screen = (CanvasGameComponent)Activator.CreateInstance(type)!;
            if (await Load<SceneObject>(screen.GetLoadPath()) is not { } template)
            {
                _problems.Add($"{key} has no template.");
                continue;
            }

            // A binding to a missing element is logged.
            var view = (UIViewResource)Activator.CreateInstance(screen.GetViewType())!;
            // The view is bound to a copy, and the template itself stays as it was loaded.
            SceneObject canvas = Scene.Instantiate(template);
            view.BindView(Show(canvas.Get<UiCanvas>()!.Root));
        }

        // Lets the opened screens ask for their texts and log their errors before both are read.
        _game.Run(0.1f);
        _problems.AddRange(texts.Missing.Select(key => $"The text '{key}' is missing."));
        Assert.Empty(_problems.Concat(_game.Errors));
    }

    [Fact]
    public void Texts_that_code_asks_for_are_there()
    {
        // Finds each literal key in the sources and lists those without an entry, with the file's
        // name, such as "Some_Key (Some.cs)".
        string[] missing = [.. GameSources()
            .SelectMany(file => TextKey().Matches(File.ReadAllText(file)), (file, match) => (Key: match.Groups[1].Value, File: Path.GetFileName(file)))
            .Where(use => !LocalizationManager.LanguageKey.ContainsKey(use.Key))
            .Select(use => $"{use.Key} ({use.File})")];
        Assert.Empty(missing);
    }

    /// <summary>Opens a screen. Texts are set only when an element is shown, so the templates of rows and cards are opened as well.</summary>
    private Control Show(Control root)
    {
        _game.Ui().Open(root, UiBand.Top, 0);
        // ToArray finishes the search of the tree before the first clone is opened.
        foreach (TemplateSlot template in root.GetLogicalDescendants().OfType<TemplateSlot>().ToArray())
            _game.Ui().Open(template.Clone(), UiBand.Top, 0);
        return root;
    }

    /// <summary>
    /// The game's frames run only when a test runs them, so the load is given up to five seconds of
    /// them before its result is awaited.
    /// </summary>
    private async Task<T?> Load<T>(string path) where T : EngineObject
    {
        Task<T?> load = SimpleResourceManager.Instance.LoadAssetAsync<T>(path);
        _game.RunUntil(() => load.IsCompleted, atMostSeconds: 5);
        return await load;
    }

    /// <summary>
    /// The sources are found relative to the game data, two folders up and then in src. The search
    /// is lazy, so a missing folder throws only when the result is enumerated.
    /// </summary>
    internal static IEnumerable<string> GameSources() => new[] { "Game", "Online" }
        .SelectMany(static part => Directory.EnumerateFiles(Path.GetFullPath(Path.Combine(GamePaths.GameData, "..", "..", "src", part)), "*.cs", SearchOption.AllDirectories));

    /// <summary>
    /// Matches a key only as a plain literal of letters, digits and underscores. A key from a
    /// variable or an interpolated string is not checked.
    /// </summary>
    [GeneratedRegex("""LocalizationManager\.Get\("(\w+)"\)""")]
    private static partial Regex TextKey();

    /// <summary>Records the keys that have no text.</summary>
    private sealed class StrictTexts : ITextSource
    {
        /// <summary>
        /// The interface asks for this event, but it is not raised here, so subscribers are not
        /// kept.
        /// </summary>
        public event Action? Loaded { add { } remove { } }

        public HashSet<string> Missing { get; } = [];

        /// <summary>
        /// Returns the key as the text, so that a missing entry is noted and the screen still
        /// opens.
        /// </summary>
        public string Get(string key)
        {
            if (!LocalizationManager.LanguageKey.ContainsKey(key))
                Missing.Add(key);
            return key;
        }
    }
}
