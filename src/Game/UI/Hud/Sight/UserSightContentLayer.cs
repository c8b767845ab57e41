using Avalonia;
using Avalonia.Media;
using Avalonia.Media.TextFormatting;

namespace Vantrel.Core;

/// <summary>Draws the images of a sight, and its texts above them.</summary>
public sealed class UserSightContentLayer : PaintedElement
{
    private const double FontSize = 12;

    private static readonly Typeface TextTypeface = new("fonts:Inter#Inter", weight: FontWeight.SemiBold);

    private UserSightData? _data;

    public void Setup(UserSightData data)
    {
        _data = data;
        InvalidateVisual();
    }

    protected override void Paint(DrawingContext context)
    {
        if (_data is null)
            return;

        foreach (UserSightData.UIImage image in _data.uiImages)
            UiSprite.Of(image.img)?.Draw(context, BoxOf(image.pos, image.size), ((ISolidColorBrush)HudColors.Brush(image.color)).Color);

        foreach (UserSightData.UIText label in _data.uiTexts)
        {
            // A box without width or height takes that of the text, which then starts at the given position.
            using var text = new TextLayout(label.text, TextTypeface, FontSize, HudColors.Brush(label.color));
            Rect box = BoxOf(label.pos, label.size);
            (int row, int column) = Math.DivRem((int)label.textAlignment, 3);
            double spareX = box.Width > 0 ? box.Width - text.Width : 0, spareY = box.Height > 0 ? box.Height - text.Height : 0;
            text.Draw(context, box.Position + new Point(spareX * column / 2, spareY * row / 2));
        }
    }

    /// <param name="middle">As a fraction of the screen, from its lower left.</param>
    private Rect BoxOf(Vector2 middle, Vector2 size) =>
        new(Bounds.Width * middle.X - size.X / 2, Bounds.Height * (1 - middle.Y) - size.Y / 2, size.X, size.Y);
}
