/*
 * Holds the brushes of the schematics, which are plain defaults until Resolve looks them up for a
 * control and then stay as found until it is called again, for instance after a change of theme.
 */
using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Colours of the schematics, from the theme.</summary>
public sealed class SchematicPalette
{
    public IBrush Primary { get; private set; } = Brushes.White;
    public IBrush Secondary { get; private set; } = Brushes.Silver;

    /// <summary>Guides: axes, dials, the ground.</summary>
    public IBrush Tertiary { get; private set; } = Brushes.Gray;

    /// <summary>For the hovered or selected element.</summary>
    public IBrush Gold { get; private set; } = Brushes.Gold;
    public IBrush Red { get; private set; } = Brushes.Red;

    public void Resolve(Control root)
    {
        Primary = Find("Text", Primary);
        Secondary = Find("TextSoft", Secondary);
        Tertiary = Find("TextFaint", Tertiary);
        Gold = Find("Accent", Gold);
        Red = Find("Bad", Red);

        // A missing key, or a resource that is no brush, leaves the earlier brush in place.
        IBrush Find(string key, IBrush fallback) => root.TryFindResource(key, root.ActualThemeVariant, out object? found) && found is IBrush brush ? brush : fallback;
    }
}
