/*
 * Goes through the text labels of the open documents from the lowest screen to the highest and
 * yields a line for each fault: raw keys, missing glyphs, words broken across lines, shortened,
 * cut or overlapping texts. The public FaultsOf chooses the labels that can be seen, and the
 * private one examines each. Positions are turned into the root's coordinates before they are
 * compared, with InkOf for the letters and Visible for what the parents leave of them. The list of
 * seen labels grows during the walk, so a label is compared with those that came before it. Both
 * methods are iterators and do their work while the result is enumerated.
 */
using System.Text.RegularExpressions;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Presenters;
using Avalonia.Media;
using Avalonia.Media.TextFormatting;
using Avalonia.VisualTree;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Tests.UI.Framework;

/// <summary>Reads all visible texts, and reports their faults.</summary>
internal static partial class ScreenReader
{
    /// <summary>Fraction of a letter's height that may be cut off: the space above capitals and below the baseline.</summary>
    private const double SpareHeight = 0.3;

    /// <summary>
    /// Width that may be missing before a text counts as cut, in the root's units, so that rounding
    /// is not reported.
    /// </summary>
    private const double Tolerance = 1.5;
    /// <summary>
    /// Letters below this character belong to scripts that must not be broken within a word.
    /// Chinese, Japanese and Korean letters lie above it.
    /// </summary>
    private const char LastAlphabet = '\u2000';

    public static IEnumerable<string> FaultsOf(UiHost ui)
    {
        // The finished texts of the current language. One of them is no raw key even if it looks
        // like one, and it should fit without being shortened.
        var texts = new HashSet<string>(LocalizationManager.LanguageKey.Values);
        var seen = new List<(TextBlock Label, Rect Ink)>();
        // OrderBy is stable, so screens with the same ZIndex keep their order as children, and a
        // label beneath is met before the one above it.
        foreach (TextBlock label in ui.Documents.Children.OrderBy(static screen => screen.ZIndex).SelectMany(static screen => screen.GetSelfAndVisualDescendants()).OfType<TextBlock>())
        {
            // Labels without lines must be left out here, because InkOf takes the minimum and
            // maximum over the lines, which throws on an empty sequence.
            if (!IsSeen(label) || label.TextLayout.TextLines.Count == 0 || TextOf(label) is not { Length: > 0 } text)
                continue;

            foreach (string fault in FaultsOf(label, text, texts, ui.Root, seen))
                yield return $"{fault}: {Shorten(text)} [{PlaceOf(label)}]";
        }
    }

    private static IEnumerable<string> FaultsOf(TextBlock label, string text, HashSet<string> texts, Visual root, List<(TextBlock Label, Rect Ink)> seen)
    {
        // The exceptions for known texts and bot names belong to the key pattern alone, since &&
        // binds more tightly than ||. An unfilled "{0" or a "<color" tag is reported in any text.
        if (LooksLikeKey().IsMatch(text) && !texts.Contains(text) && !BotNames.All.Contains(text) || text.Contains("{0", StringComparison.Ordinal) || text.Contains("<color", StringComparison.Ordinal))
            yield return "raw";
        // Index 0 is the glyph that a font draws for a character it does not have.
        if (label.TextLayout.TextLines.SelectMany(static line => line.TextRuns).OfType<ShapedTextRun>().Any(static run => run.GlyphRun.GlyphInfos.Any(static glyph => glyph.GlyphIndex == 0)))
            yield return "no glyph";
        // The first line begins with the text itself, so breaks can only be found from the second
        // line on.
        if (label.TextLayout.TextLines.Skip(1).Any(line => IsWithinWord(text, line.FirstTextSourceIndex)))
            yield return "broken within a word";
        if (label.TextLayout.TextLines.Any(static line => line.HasCollapsed))
        {
            // A name or another text from outside the language table may end in an ellipsis.
            // Either way the checks of place and size are skipped.
            if (texts.Contains(text))
                yield return "shortened";
            yield break;
        }

        // Labels that move over the scene or a map may overlap, and may leave at the edge.
        if (label.GetVisualAncestors().Any(static above => above is Canvas or FractionPanel))
            yield break;

        Rect ink = InkOf(label);
        Rect whole = OnScreen(label, ink, root);
        if (Visible(label, whole, root) is not { } rest)
            yield break;

        // The spare height is given in the label's units, the areas in the root's. With font size
        // 20 and a scale of 0.5, 20 * 0.3 * 0.5 = 3 units may be missing.
        double scale = whole.Height / ink.Height;
        // The line's width includes the spacing after the last letter, which may be cut off
        // without harm. A text cut on both axes is reported once, for its side.
        if (rest.Width < whole.Width - Tolerance - label.LetterSpacing)
            yield return $"cut by {whole.Width - rest.Width:0} at the side";
        else if (rest.Height < whole.Height - label.FontSize * SpareHeight * scale)
            yield return $"cut by {whole.Height - rest.Height:0} below";

        foreach ((TextBlock other, Rect place) in seen)
        {
            Rect common = place.Intersect(rest);
            // Small overlaps are let through, as letters rarely fill their whole area, and so is a
            // label whose own background hides the one beneath.
            if (common.Width > 3 && common.Height > label.FontSize * SpareHeight && !Covers(label, other))
                yield return $"over \"{Shorten(TextOf(other)!)}\"";
        }

        // Added after the loop, so that a label is not compared with itself. Labels that left the
        // method earlier are not in the list, and later ones may overlap them.
        seen.Add((label, rest));
    }

    /// <summary>Whether a position lies within a word. Chinese, Japanese and Korean text may be broken anywhere.</summary>
    private static bool IsWithinWord(string text, int place) =>
        place > 0 && place < text.Length && char.IsLetter(text[place - 1]) && char.IsLetter(text[place]) && text[place - 1] < LastAlphabet && text[place] < LastAlphabet;

    /// <summary>
    /// Each ancestor's opacity is tested by itself, not their product. An M11 of 0 is a transform
    /// that squeezes the element to no width.
    /// </summary>
    private static bool IsSeen(Control label) =>
        label.IsEffectivelyVisible && label.GetSelfAndVisualAncestors().All(static above => above.Opacity > 0.05 && above.RenderTransform?.Value is not { M11: 0 });

    private static string? TextOf(TextBlock label) =>
        string.IsNullOrWhiteSpace(label.Text) ? label.Inlines is { Count: > 0 } runs ? runs.Text : null : label.Text;

    /// <summary>The area that the letters cover, in the label's own units.</summary>
    private static Rect InkOf(TextBlock label)
    {
        TextLayout layout = label.TextLayout;
        // Aligned lines start at different places, so the area reaches from the leftmost start to
        // the furthest end.
        double left = layout.TextLines.Min(static line => line.Start), right = layout.TextLines.Max(static line => line.Start + line.Width);
        double room = label.Bounds.Height - label.Padding.Top - label.Padding.Bottom;
        // Text that is higher than its room sticks out according to the alignment. With a room of
        // 20 and a layout of 30, the top moves by -5 if centred, by -10 at the bottom and not at
        // all otherwise. If the text fits, the minimum is 0.
        double top = label.Padding.Top + Math.Min(0, room - layout.Height) * label.VerticalAlignment switch
        {
            Avalonia.Layout.VerticalAlignment.Center => 0.5,
            Avalonia.Layout.VerticalAlignment.Bottom => 1,
            _ => 0
        };
        return new Rect(label.Padding.Left + left, top, right - left, layout.Height);
    }

    /// <summary>The visible area of a label's letters, clipped by all parents. Null if it has been scrolled away, even partly.</summary>
    private static Rect? Visible(TextBlock label, Rect whole, Visual root)
    {
        Rect rest = whole;
        foreach (Visual frame in label.GetSelfAndVisualAncestors().Where(static frame => frame.ClipToBounds || frame is TopLevel))
        {
            // The rectangle starts at 0, 0 because OnScreen expects the frame's own coordinates,
            // whereas Bounds is relative to its parent.
            Rect window = OnScreen(frame, new Rect(frame.Bounds.Size), root);
            if (frame is not ScrollContentPresenter scroll)
            {
                rest = rest.Intersect(window);
                continue;
            }

            // A label that is cut off at the edge of a list can be scrolled back.
            if (!window.Intersects(rest))
                return null;
            // Only content that exceeds its viewport by more than a unit can be scrolled. Then a
            // partly hidden label is not judged, while in a list that cannot move it is clipped as
            // by any other parent.
            if (scroll.Extent.Width > scroll.Viewport.Width + 1 || scroll.Extent.Height > scroll.Viewport.Height + 1)
            {
                if (!window.Contains(rest))
                    return null;
            }
            else
            {
                rest = rest.Intersect(window);
            }
        }

        return rest;
    }

    /// <summary>
    /// Without a transform between the two, as for an element outside the root's tree, the result
    /// is an empty rectangle.
    /// </summary>
    private static Rect OnScreen(Visual element, Rect place, Visual root) =>
        element.TransformToVisual(root) is { } way ? place.TransformToAABB(way) : default;

    /// <summary>Whether an element with a visible background lies between a label and one beneath it.</summary>
    private static bool Covers(Visual label, Visual beneath) =>
        label.GetSelfAndVisualAncestors().TakeWhile(above => !above.IsVisualAncestorOf(beneath)).Any(static above => (above switch
        {
            Border border => border.Background,
            Panel panel => panel.Background,
            Avalonia.Controls.Primitives.TemplatedControl control => control.Background,
            _ => null
        }) is { Opacity: > 0.3 } brush && brush is not ISolidColorBrush { Color.A: < 80 });

    private static string Shorten(string text) => text.Length > 60 ? text[..60] + "…" : text.ReplaceLineEndings("⏎");

    /// <summary>
    /// Gives up to three names from the inside out, as in "Title &lt; Card &lt; Grid". Names that
    /// begin with PART_ come from control templates and would not help to find the place.
    /// </summary>
    private static string PlaceOf(Control label) =>
        string.Join(" < ", label.GetSelfAndVisualAncestors().OfType<Control>().Select(static above => above.Name).Where(static name => name is { Length: > 0 } && !name.StartsWith("PART_", StringComparison.Ordinal)).Take(3));

    /// <summary>"NavMesh" is a technical term in every language, not a missing text.</summary>
    [GeneratedRegex(@"^@|^(?!NavMesh$)[A-Z][a-z]+([A-Z][a-z]+)+$|^[A-Za-z]+_[A-Za-z_]+$")]
    private static partial Regex LooksLikeKey();
}
