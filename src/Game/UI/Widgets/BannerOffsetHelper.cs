using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Moves elements at the top of a screen down while an advertising banner covers their place.</summary>
public static class BannerOffsetHelper
{
    public const double BannerHeight = 120;
    private const float PollIntervalMs = 200;

    private static readonly List<Entry> Entries = [];

    public static void Register(Control element)
    {
        var entry = new Entry(element);
        entry.Check();
        Entries.Add(entry);
    }

    public static void Unregister(Control element)
    {
        int at = Entries.FindLastIndex(entry => entry.Element == element);
        if (at < 0)
            return;

        Entries[at].End();
        Entries.RemoveAt(at);
    }

    private sealed class Entry
    {
        private readonly UiTimer _scheduler;

        /// <summary>Top margin from the markup, without the banner.</summary>
        private readonly double _ownTop;

        public Entry(Control element)
        {
            Element = element;
            _ownTop = Entries.Find(other => other.Element == element)?._ownTop ?? element.Margin.Top;
            _scheduler = element.Every(PollIntervalMs, Check);
        }

        public Control Element { get; }

        public void Check() => Apply(AdManager.IsBannerShown);

        public void End()
        {
            _scheduler.Pause();
            Apply(isShown: false);
        }

        private void Apply(bool isShown)
        {
            Thickness margin = Element.Margin;
            Element.Margin = new Thickness(margin.Left, _ownTop + (isShown ? BannerHeight : 0), margin.Right, margin.Bottom);
        }
    }
}
