using Avalonia.Controls;
using Avalonia.Controls.Documents;
using Avalonia.Media;
using Avalonia.Media.Immutable;

namespace Vantrel.Engine;

/// <summary>
/// Localization of the screens. In markup a text, caption, tooltip or placeholder that begins with "@" is a key: <c>&lt;Button
/// Content="@Deploy"/&gt;</c>.
/// </summary>
public static class L10n
{
    private const string ColorTag = "<color=";
    private const string ColorEnd = "</color>";

    private static ITextSource? _source;

    /// <summary>Raised when all localized texts must be updated.</summary>
    internal static event Action? Changed;

    public static ITextSource? Source
    {
        get => _source;
        set
        {
            if (_source is not null)
                _source.Loaded -= RaiseChanged;
            _source = value;
            if (_source is not null)
                _source.Loaded += RaiseChanged;
            RaiseChanged();
        }
    }

    /// <summary>The text for a key; the key itself if it has none.</summary>
    public static string Get(string key) => _source?.Get(key) ?? key;

    /// <summary>
    /// Shows a text in which <c>&lt;color=#RRGGBB&gt;…&lt;/color&gt;</c> colours a part. Only for texts of the game itself:
    /// player names and chat must go to <see cref="TextBlock.Text"/>, where a tag is plain text.
    /// </summary>
    public static void SetRich(TextBlock label, string text)
    {
        if (!text.Contains(ColorTag, StringComparison.Ordinal))
        {
            label.Text = text;
            return;
        }

        label.Text = null;
        var runs = new InlineCollection();
        ReadOnlySpan<char> rest = text;
        while (TryReadTag(rest, out int start, out Avalonia.Media.Color color, out int length))
        {
            ReadOnlySpan<char> colored = rest[(start + length)..];
            int end = colored.IndexOf(ColorEnd, StringComparison.Ordinal);
            int after = end < 0 ? colored.Length : end + ColorEnd.Length;
            AddRun(runs, rest[..start], null);
            AddRun(runs, end < 0 ? colored : colored[..end], new ImmutableSolidColorBrush(color));
            rest = colored[after..];
        }

        AddRun(runs, rest, null);
        label.Inlines = runs;
    }

    private static void RaiseChanged() => Changed?.Invoke();

    /// <summary>Finds the first colour tag. An invalid tag stays text, as do all tags after it.</summary>
    private static bool TryReadTag(ReadOnlySpan<char> text, out int start, out Avalonia.Media.Color color, out int length)
    {
        length = 0;
        color = default;
        start = text.IndexOf(ColorTag, StringComparison.Ordinal);
        if (start < 0)
            return false;

        int end = text[start..].IndexOf('>');
        length = end + 1;
        return end > 0 && Avalonia.Media.Color.TryParse(text[(start + ColorTag.Length)..(start + end)], out color);
    }

    private static void AddRun(InlineCollection runs, ReadOnlySpan<char> text, IBrush? color)
    {
        if (text.IsEmpty)
            return;

        var run = new Run(text.ToString());
        if (color is not null)
            run.Foreground = color;
        runs.Add(run);
    }
}
