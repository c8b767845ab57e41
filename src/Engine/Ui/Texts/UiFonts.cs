using System.Runtime.CompilerServices;
using Avalonia.Media;
using Avalonia.Media.Fonts;
using SkiaSharp;

namespace Vantrel.Engine;

/// <summary>
/// Fallback fonts for scripts that Inter does not have. A character is looked for in Inter, then in the font that the language
/// prefers, then in the other fonts that were added, and last in those of the system.
/// </summary>
public static class UiFonts
{
    private static Faces? _faces;

    /// <summary>
    /// Tabular figures. Styles refer to this property, because parsing font features from text takes the toolkit a tenth of a
    /// second the first time.
    /// </summary>
    public static FontFeatureCollection EvenFigures { get; } = [new FontFeature { Tag = "tnum" }];

    /// <summary>The toolkit reads this list each time it lacks a character.</summary>
    internal static List<FontFallback> Fallbacks { get; } = [];

    /// <summary>
    /// Adds a TrueType or OpenType file and returns its family name. Null if it is no font, or was added before. Only those parts
    /// of the file are read that a text needs.
    /// </summary>
    public static string? Add(string path)
    {
        if (_faces is null)
        {
            _faces = new Faces();
            FontManager.Current.AddFontCollection(_faces);
        }

        if (SKTypeface.FromFile(path) is not { } typeface)
            return null;

        var face = new GlyphTypeface((IPlatformTypeface)ForToolkit(typeface, FontSimulations.None), FontSimulations.None);
        if (!_faces.TryAddGlyphTypeface(face))
            return null;

        if (!Fallbacks.Exists(f => f.FontFamily.Name == face.FamilyName))
            Fallbacks.Add(new FontFallback { FontFamily = new FontFamily($"{Faces.Address}#{face.FamilyName}") });
        return face.FamilyName;
    }

    /// <summary>
    /// Puts the font of a language first, because Chinese and Japanese write many of the same characters differently. Must be
    /// called before the texts of the language are set.
    /// </summary>
    /// <returns>False if the font was never added.</returns>
    public static bool Prefer(string family)
    {
        if (Fallbacks.Find(f => f.FontFamily.Name == family) is not { } preferred)
            return false;

        Fallbacks.Remove(preferred);
        Fallbacks.Insert(0, preferred);
        return true;
    }

    /// <summary>Puts a font of the system first. Has no effect if the system has none of this name.</summary>
    public static void PreferOfSystem(string family)
    {
        if (!Prefer(family))
            Fallbacks.Insert(0, new FontFallback { FontFamily = new FontFamily(family) });
    }

    /// <summary>The toolkit's public way to load a font goes through a stream, of which it keeps a copy: 59 MB for the game's fonts.</summary>
    [UnsafeAccessor(UnsafeAccessorKind.Constructor)]
    [return: UnsafeAccessorType("Avalonia.Skia.SkiaTypeface, Avalonia.Skia")]
    private static extern object ForToolkit(SKTypeface typeface, FontSimulations simulations);

    private sealed class Faces : FontCollectionBase
    {
        public const string Address = "fonts:Game";

        public override Uri Key { get; } = new(Address);
    }
}
