using Avalonia.Controls;
using Avalonia.Layout;
using Avalonia.Media;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Stress;

/// <summary>The label over a tank: its name, health and distance.</summary>
internal sealed class Nameplate(string name, IBrush side) : WorldUIItem
{
    private readonly Bar _health = new() { Width = 72, Height = 5, Fill = side, Track = Brushes.Black };
    private readonly HudText _distance = new() { FontSize = 13, Foreground = Brushes.White, HorizontalAlignment = HorizontalAlignment.Center };
    private int _metres = -1;

    public void Write(float health, float distance)
    {
        _health.Value = health;

        // Set the text only when it has changed: each time, its glyphs are laid out again.
        int metres = (int)distance;
        if (metres == _metres)
            return;

        _metres = metres;
        _distance.Text = $"{metres} m";
    }

    protected override void BuildContent(Panel holder, TemplateSlot template) => holder.Children.Add(new StackPanel
    {
        Children =
        {
            new HudText { Text = name, FontSize = 15, Foreground = side, HorizontalAlignment = HorizontalAlignment.Center },
            _health,
            _distance
        }
    });
}
