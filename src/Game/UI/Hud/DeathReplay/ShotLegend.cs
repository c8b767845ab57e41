using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Says what the colours of a shot's ways through a vehicle mean.</summary>
internal static class ShotLegend
{
    public static void Paint(TextBlock explosion, TextBlock fragments, TextBlock jet, TextBlock overpressure)
    {
        PaintSwatch(explosion, EShellPointType.Explosive);
        PaintSwatch(fragments, EShellPointType.Kinetic);
        PaintSwatch(jet, EShellPointType.Heat);
        PaintSwatch(overpressure, EShellPointType.OverPressure);
    }

    /// <summary>The swatch is the left edge of the label's frame.</summary>
    private static void PaintSwatch(TextBlock label, EShellPointType harm) => ((Border)label.Parent!).BorderBrush = HudColors.Brush(ShotTrace.ColorOf(harm));
}
