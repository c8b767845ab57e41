using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Legend for the coloured lines of a shot through a vehicle.</summary>
internal static class ShotLegend
{
    public static void Paint(TextBlock explosion, TextBlock fragments, TextBlock jet, TextBlock overpressure)
    {
        PaintSwatch(explosion, EShellPointType.Explosive);
        PaintSwatch(fragments, EShellPointType.Kinetic);
        PaintSwatch(jet, EShellPointType.Heat);
        PaintSwatch(overpressure, EShellPointType.OverPressure);
    }

    /// <summary>Colours the left edge of the label's border, which serves as the swatch.</summary>
    private static void PaintSwatch(TextBlock label, EShellPointType harm) => ((Border)label.Parent!).BorderBrush = HudColors.Brush(ShotTrace.ColorOf(harm));
}
