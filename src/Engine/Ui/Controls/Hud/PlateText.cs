using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Avalonia.Media.Immutable;

namespace Vantrel.Engine;

/// <summary>
/// A label of one line on an opaque dark plate, for colours that an outline does not make readable. The plate fits the text and takes no
/// space in the layout. It is not drawn without a text.
/// </summary>
public sealed class PlateText : TextBlock
{
    private const double Rim = 6, Corner = 3;
    private static readonly IBrush Plate = new ImmutableSolidColorBrush(0xFF05080B);

    static PlateText() => ClipToBoundsProperty.OverrideDefaultValue<PlateText>(false);

    protected override Type StyleKeyOverride => typeof(TextBlock);

    protected override void RenderTextLayout(DrawingContext context, Point origin)
    {
        if (TextLayout.TextLines is [{ Width: > 0 } line, ..])
            context.DrawRectangle(Plate, null, new Rect(origin.X + line.Start - Rim, origin.Y, line.Width + 2 * Rim, line.Height), Corner, Corner);
        base.RenderTextLayout(context, origin);
    }
}
