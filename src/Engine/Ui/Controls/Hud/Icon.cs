/*
 * Paints either a sprite or a vector shape, fitted to the element's current size. A sprite takes
 * precedence, and Data is used only without one. Sprites are stretched, or enlarged evenly and
 * cropped if Cover is set; shapes keep their proportions and are centred. Tint colours both kinds,
 * while Edge affects shapes only.
 */
using Avalonia;
using Avalonia.Media;
using Avalonia.Media.Immutable;

namespace Vantrel.Engine;

/// <summary>A vector icon on a grid of 24, or a sprite. The tint can change at any time.</summary>
public sealed class Icon : PaintedElement
{
    private const double Grid = 24;

    public static readonly StyledProperty<Geometry?> DataProperty = AvaloniaProperty.Register<Icon, Geometry?>(nameof(Data));
    public static readonly StyledProperty<UiSprite?> SpriteProperty = AvaloniaProperty.Register<Icon, UiSprite?>(nameof(Sprite));
    public static readonly StyledProperty<IBrush> TintProperty = AvaloniaProperty.Register<Icon, IBrush>(nameof(Tint), Brushes.White);
    public static readonly StyledProperty<bool> EdgeProperty = AvaloniaProperty.Register<Icon, bool>(nameof(Edge));
    public static readonly StyledProperty<bool> CoverProperty = AvaloniaProperty.Register<Icon, bool>(nameof(Cover));

    /// <summary>
    /// The width is in grid units and grows with the icon. The fill hides the inner half of the
    /// line, so at 48 pixels, twice the grid, about 3 of its 6 pixels show outside the shape.
    /// </summary>
    private static readonly ImmutablePen DarkEdge = new(new ImmutableSolidColorBrush(0xD00E141A), 3, lineJoin: PenLineJoin.Round);

    static Icon() => AffectsRender<Icon>(DataProperty, SpriteProperty, TintProperty, EdgeProperty, CoverProperty);

    public Geometry? Data
    {
        get => GetValue(DataProperty);
        set => SetValue(DataProperty, value);
    }

    public UiSprite? Sprite
    {
        get => GetValue(SpriteProperty);
        set => SetValue(SpriteProperty, value);
    }

    public IBrush Tint
    {
        get => GetValue(TintProperty);
        set => SetValue(TintProperty, value);
    }

    /// <summary>Whether a vector icon has a dark outline.</summary>
    public bool Edge
    {
        get => GetValue(EdgeProperty);
        set => SetValue(EdgeProperty, value);
    }

    /// <summary>Whether a sprite of another shape than the element is cropped instead of stretched.</summary>
    public bool Cover
    {
        get => GetValue(CoverProperty);
        set => SetValue(CoverProperty, value);
    }

    protected override void Paint(DrawingContext context)
    {
        if (Sprite is { } sprite)
        {
            // A sprite takes a single colour, so a brush that isn't solid, such as a gradient,
            // counts as white.
            Avalonia.Media.Color tint = (Tint as ISolidColorBrush)?.Color ?? Colors.White;
            var whole = new Rect(Bounds.Size);
            if (!Cover)
            {
                sprite.Draw(context, whole, tint);
                return;
            }

            // The larger factor covers both directions. For a sprite of 50 by 50 in an element of
            // 200 by 100, the factors are 4 and 2; at 4 it becomes 200 by 200, and the clip
            // removes 50 at the top and at the bottom.
            double fill = Math.Max(whole.Width / sprite.Width, whole.Height / sprite.Height);
            using (context.PushClip(whole))
                sprite.Draw(context, whole.CenterRect(new Rect(0, 0, sprite.Width * fill, sprite.Height * fill)), tint);
            return;
        }

        if (Data is null)
            return;

        // The smaller side sets the scale, so the whole grid fits. An element of 48 by 24 gives a
        // scale of 1 and a shift of 12 to the right.
        double scale = Math.Min(Bounds.Width, Bounds.Height) / Grid;
        var move = new Point((Bounds.Width - Grid * scale) / 2, (Bounds.Height - Grid * scale) / 2);
        // Scaling comes first in this product, so the shift is in the element's units and isn't
        // scaled itself.
        using (context.PushTransform(Matrix.CreateScale(scale, scale) * Matrix.CreateTranslation(move.X, move.Y)))
        {
            // The outline must be drawn before the fill, or it would cover the shape's border.
            if (Edge)
                context.DrawGeometry(null, DarkEdge, Data);
            context.DrawGeometry(Tint, null, Data);
        }
    }
}
