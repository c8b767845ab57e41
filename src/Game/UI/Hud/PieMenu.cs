using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Shapes;
using Avalonia.Media;
using Path = Avalonia.Controls.Shapes.Path;

namespace Vantrel.Core;

/// <summary>An entry of a <see cref="PieMenu"/>.</summary>
public class PieMenuItem
{
    public virtual string Text { get; set; } = "";
}

/// <summary>Item whose text is updated whenever the menu opens.</summary>
public sealed class DynamicPieMenuItem(Func<string> getText) : PieMenuItem
{
    public override string Text { get => getText(); set { } }
}

/// <summary>Pie menu: a ring of items. The first one is at the top, the others follow anticlockwise.</summary>
public sealed class PieMenu : Canvas
{
    /// <summary>Class of layers that are hidden while a menu is open, as they lie above it.</summary>
    public const string HiddenByPieMenuClass = "g-under-pie";

    private const string PickingClass = "g-picking";
    private const float RingWidth = 184, MinInnerRadius = 96;
    private const float LabelSize = 144, Gap = 4;

    /// <summary>As a fraction of the maximum deflection.</summary>
    private const float DeadZone = 0.5f;

    /// <summary>Number of items up to which the ring grows, so that it fits on the screen.</summary>
    private const int MaxFittingItems = 18;

    private readonly List<(PieMenuItem Item, Shape Wedge, TextBlock Label)> _pieItems = [];
    private int _count;

    /// <summary>Raised when the menu opens. The owner can update the items here.</summary>
    public event Action? MenuBeginPickEvent;
    public event Action<int>? MenuPickEvent;

    /// <summary>Grows with the number of items, up to a limit, so that the labels fit side by side.</summary>
    private float InnerRadius => MathF.Max(MinInnerRadius, MathF.Min(_count, MaxFittingItems) * LabelSize / MathF.Tau - RingWidth / 2);
    private float OuterRadius => InnerRadius + RingWidth;
    private float LabelRadius => InnerRadius + RingWidth / 2;

    public void RefreshMenu(IReadOnlyList<PieMenuItem> items, int fontSize)
    {
        Children.Clear();
        _pieItems.Clear();
        _count = items.Count;
        for (int i = 0; i < items.Count; i++)
        {
            var wedge = new Path { Name = "Img", Data = Wedge(AngleOf(i, items.Count), 360f / items.Count) };
            var label = new TextBlock { Name = "Text", Text = items[i].Text, FontSize = fontSize };
            var labelHost = new Panel { Width = LabelSize, Height = LabelSize, Children = { label } };
            HudObstacle.SetIsOn(labelHost, true);
            Point middle = At(AngleOf(i, items.Count), LabelRadius);
            SetLeft(labelHost, middle.X - LabelSize / 2);
            SetTop(labelHost, middle.Y - LabelSize / 2);
            Children.AddRange([wedge, labelHost]);
            _pieItems.Add((items[i], wedge, label));
        }
    }

    public void BeginSelectItem()
    {
        MenuBeginPickEvent?.Invoke();
        foreach ((PieMenuItem item, _, TextBlock label) in _pieItems)
            label.Text = item.Text;
    }

    /// <summary>Index of the item in a direction, with right and up positive; -1 for none.</summary>
    public int ConvertInputToIndex(float x, float y)
    {
        if (_pieItems.Count == 0 || new Vector2(x, y).Length() < DeadZone)
            return -1;

        float angle = MathF.Atan2(y, x) * Turn.ToDegrees;
        return Enumerable.Range(0, _pieItems.Count).MinBy(i => MathF.Abs(Turn.Delta(angle, AngleOf(i, _pieItems.Count))));
    }

    /// <summary>Highlights an item; -1 for none.</summary>
    public void SelectItem(int selectedIndex)
    {
        for (int i = 0; i < _pieItems.Count; i++)
            _pieItems[i].Wedge.Classes.Set("g-selected", i == selectedIndex);
    }

    public void PickItem(int selectedIndex)
    {
        MenuPickEvent?.Invoke(selectedIndex);
        SelectItem(-1);
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        if (change.Property == IsVisibleProperty)
            UiHost.Of(this)?.Documents.Classes.Set(PickingClass, IsVisible);
    }

    /// <summary>In degrees, anticlockwise from the right.</summary>
    private static float AngleOf(int index, int count) => 90 + 360f * index / count;

    private static Point At(float degrees, float radius) => new(radius * MathF.Cos(degrees * Turn.ToRadians), -radius * MathF.Sin(degrees * Turn.ToRadians));

    /// <summary>Shape of an item, with gaps of equal width at the inner and outer edge.</summary>
    private StreamGeometry Wedge(float middle, float width)
    {
        float outer = (width - Gap / OuterRadius * Turn.ToDegrees) / 2, inner = (width - Gap / InnerRadius * Turn.ToDegrees) / 2;
        var wedge = new StreamGeometry();
        using StreamGeometryContext path = wedge.Open();
        path.BeginFigure(At(middle - outer, OuterRadius), isFilled: true);
        path.ArcTo(At(middle + outer, OuterRadius), new Size(OuterRadius, OuterRadius), 0, outer > 90, SweepDirection.CounterClockwise);
        path.LineTo(At(middle + inner, InnerRadius));
        path.ArcTo(At(middle - inner, InnerRadius), new Size(InnerRadius, InnerRadius), 0, inner > 90, SweepDirection.Clockwise);
        path.EndFigure(isClosed: true);
        return wedge;
    }
}
