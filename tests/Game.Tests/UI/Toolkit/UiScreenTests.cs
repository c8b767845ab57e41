/*
 * Checks how screens are built from markup, bound to fields, translated, stacked and released. The
 * binding cases build the shared sample markup, bind one of the nested resource classes to it and
 * compare the elements it finds. The rig supplies the interface, its frames and its list of
 * errors. L10n.Source is static state that some cases set before they build, and Dispose clears
 * it.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.UI.Toolkit;

public sealed class UiScreenTests : IDisposable
{
    private readonly UiRig _ui = new();
    private readonly UiMarkup _sample = new("avares://Game.Tests/UiSample.axaml");

    public void Dispose()
    {
        // The source is static and would otherwise still answer in the next test.
        L10n.Source = null;
        _ui.Dispose();
    }

    /// <summary>
    /// Binding looks for gen_ plus the field's name. A field stays null if its element is missing
    /// or of another type: gen_Status is a TextBlock, but the field asks for a Button.
    /// </summary>
    [Fact]
    public void Fields_find_their_elements_by_name_and_kind()
    {
        Control root = _sample.Build();
        var view = new Sample_ViewBinding();
        view.BindView(root);

        Assert.Same(root, view.root);
        Assert.Same(root.FindControl<Button>("gen_DeployButton"), view.DeployButton);
        Assert.Null(view.Status);
        Assert.Null(view.Missing);
    }

    /// <summary>
    /// The path to label goes on into the prototype behind #obj_Row. A path that skips Menu finds
    /// nothing, leaves its field null and reports one error that quotes it.
    /// </summary>
    [Fact]
    public void Paths_lead_through_named_elements_and_into_prototypes()
    {
        var view = new Sample_UIViewResource();
        view.BindView(_sample.Build());

        Assert.Equal("#txt_Deep", view.deep?.Name);
        Assert.Equal("#txt_Label", view.label?.Name);
        Assert.Null(view.tooShort);
        Assert.Contains("'#txt_Deep'", Assert.Single(_ui.Errors));
    }

    [Fact]
    public void Texts_follow_the_language_unless_code_has_written_them()
    {
        var texts = new Texts("en");
        L10n.Source = texts;
        Control root = _ui.Show(_sample.Build());
        var view = new Sample_ViewBinding();
        view.BindView(root);
        TextBlock status = root.FindControl<TextBlock>("gen_Status")!;
        var slot = (TemplateSlot)UIViewResource.Find(root, "Menu/#obj_Row")!;
        var row = (TextBlock)((Border)slot.CloneInto((Panel)root)).Child!;
        Assert.Equal(("en Deploy", "en Status", "en ChatHint", "en Row"), (view.DeployButton!.Content, status.Text, view.Chat!.PlaceholderText, row.Text));

        // A text that code has written no longer follows the language, so it survives the switch
        // to fr.
        status.Text = "Ready";
        texts.Load("fr");
        Assert.Equal(("fr Deploy", "Ready", "fr Row"), (view.DeployButton.Content, status.Text, row.Text));
    }

    /// <summary>
    /// A run with a colour of its own is listed as colour and text, so #FF8000 appears with its
    /// alpha as #ffff8000. A tag without an end colours the rest, and an unknown colour leaves the
    /// tags in the text.
    /// </summary>
    [Theory]
    [InlineData("plain <b>", new[] { "plain <b>" })]
    [InlineData("Press <color=#FF8000>W</color> now", new[] { "Press ", "#ffff8000 W", " now" })]
    [InlineData("<color=green>on", new[] { "Green on" })]
    [InlineData("a <color=nonsense>b</color>", new[] { "a <color=nonsense>b</color>" })]
    public void Colour_tags_colour_a_part_of_the_text(string text, string[] parts)
    {
        var label = new TextBlock();
        L10n.SetRich(label, text);

        string[] shown = label.Inlines is { Count: > 0 } runs
            ? [.. runs.Cast<Avalonia.Controls.Documents.Run>().Select(r => r.IsSet(Avalonia.Controls.Documents.TextElement.ForegroundProperty) ? $"{r.Foreground} {r.Text}" : r.Text!)]
            : [label.Text!];
        Assert.Equal(parts, shown);
    }

    [Fact]
    public void Higher_bands_and_orders_lie_on_top_and_of_equals_the_newest()
    {
        Button hud = new(), dialog = new(), first = new(), second = new();
        _ui.Ui.Open(dialog, UiBand.Top, 1);
        _ui.Ui.Open(first, UiBand.Screens, 5);
        _ui.Ui.Open(second, UiBand.Screens, 5);
        _ui.Ui.Open(hud, UiBand.Vehicle, 999);
        // From top to bottom, closing each screen to uncover the next. The band outranks the
        // order, so hud comes last in spite of its 999, and second lies above first because it was
        // opened later.
        foreach (Button screen in new[] { dialog, second, first, hud })
        {
            _ui.Frame();
            Assert.True(_ui.IsOnTop(screen));
            _ui.Ui.Close(screen);
        }
    }

    [Fact]
    public void A_prepared_screen_is_handed_over_once_and_not_to_another_interface()
    {
        _sample.Prepare(_ui.Ui);
        _ui.Frame();
        Control spare = Assert.Single(_ui.Ui.Documents.Children);
        Assert.False(spare.IsVisible);

        Control opened = _sample.Build();
        Assert.Same(spare, opened);
        _ui.Ui.Open(opened, UiBand.Screens, 0);
        Assert.True(opened.IsVisible);
        Assert.NotSame(opened, _sample.Build());

        _sample.Prepare(_ui.Ui);
        Control old = _ui.Ui.Documents.Children[^1];
        _ui.Ui.Dispose();
        // A control that belonged to a disposed interface must not be handed out again.
        Assert.NotSame(old, _sample.Build());
    }

    [Fact]
    public void A_closed_screen_leaves_no_trace()
    {
        L10n.Source = new Texts("en");
        WeakReference screen = OpenAndClose();
        _ui.Frame(3);
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect();
        Assert.False(screen.IsAlive);
    }

    /// <summary>
    /// Inlined, the local root could stay alive in the caller's frame and the collection would
    /// prove nothing.
    /// </summary>
    [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
    private WeakReference OpenAndClose()
    {
        Control root = _sample.Build();
        // The repeated action captures root, so a timer that outlived the closing would keep the
        // screen in memory.
        root.Every(100, () => root.Opacity = 0.5);
        _ui.Ui.Open(root, UiBand.Screens, 0);
        _ui.Frame(3);
        root.SetVisible(false);
        _ui.Ui.Close(root);
        return new WeakReference(root);
    }

    public sealed class Sample_ViewBinding : UdocUIViewResource
    {
        public Button? DeployButton;
        public Button? Status;
        public TextBox? Chat;
        public Control? Missing;
    }

    public sealed class Sample_UIViewResource : UIViewResource
    {
        [At("Menu/#obj_Box/#txt_Deep")] public TextBlock? deep;
        [At("Menu/#obj_Row/#txt_Label")] public TextBlock? label;
        [At("#txt_Deep")] public TextBlock? tooShort;
    }

    private sealed class Texts(string language) : ITextSource
    {
        private string _language = language;

        public event Action? Loaded;
        public string Get(string key) => $"{_language} {key}";

        public void Load(string language)
        {
            // The language has to change before the event, because listeners fetch their texts
            // anew when it is raised.
            _language = language;
            Loaded?.Invoke();
        }
    }
}
