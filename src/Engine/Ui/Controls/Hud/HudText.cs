using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Avalonia.Media.Immutable;
using Avalonia.Media.TextFormatting;
using Way = Avalonia.Vector;

namespace Vantrel.Engine;

/// <summary>A label with a dark outline, readable over sky and snow.</summary>
public class HudText : TextBlock
{
    private const double LargeFrom = 18;

    private static readonly IBrush Edge = new ImmutableSolidColorBrush(0xE00E141A);
    private static readonly Way[] SmallEdge = [new(0.9, 0.9), new(-0.9, 0.9), new(0.9, -0.9), new(-0.9, -0.9)];
    private static readonly Way[] LargeEdge =
        [new(1, 0), new(-1, 0), new(0, 1), new(0, -1), new(0.8, 0.8), new(-0.8, 0.8), new(0.8, -0.8), new(-0.8, -0.8)];

    protected override Type StyleKeyOverride => typeof(TextBlock);

    // The text is shaped once. Its cached glyphs are drawn a few more times beneath it, for a tenth of the cost of a shadow
    // effect.
    protected override void RenderTextLayout(DrawingContext context, Point origin)
    {
        double reach = Math.Clamp(FontSize / 16, 0.75, 1.5);
        foreach (Way way in FontSize < LargeFrom ? SmallEdge : LargeEdge)
            DrawGlyphs(context, origin + way * reach);
        base.RenderTextLayout(context, origin);
    }

    private void DrawGlyphs(DrawingContext context, Point at)
    {
        foreach (TextLine line in TextLayout.TextLines)
        {
            double x = at.X + line.Start;
            foreach (TextRun run in line.TextRuns)
            {
                if (run is ShapedTextRun shaped)
                {
                    using (context.PushTransform(Matrix.CreateTranslation(x, at.Y + line.Baseline - shaped.Baseline)))
                        context.DrawGlyphRun(Edge, shaped.GlyphRun);
                }

                x += (run as DrawableTextRun)?.Size.Width ?? 0;
            }

            at += new Way(0, line.Height);
        }
    }
}
