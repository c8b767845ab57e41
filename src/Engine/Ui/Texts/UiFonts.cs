using System.Runtime.CompilerServices;
using Avalonia.Media;
using Avalonia.Media.Fonts;
using SkiaSharp;

namespace Vantrel.Engine;

/// <summary>
/// Faces for scripts that Inter does not have. A letter is looked for in Inter, in the face that the language prefers, in the
/// other faces in the order in which they came, and at last in the fonts of the system.
/// </summary>
public static class UiFonts
{
    private static Faces? _faces;

    /// <summary>Figures of equal width. Styles refer to this: the toolkit takes a tenth of a second to begin to read such things from text.</summary>
    public static FontFeatureCollection EvenFigures { get; } = [new FontFeature { Tag = "tnum" }];

    /// <summary>The toolkit reads this list each time it misses a letter.</summary>
    internal static List<FontFallback> Fallbacks { get; } = [];

    /// <summary>
    /// Adds a TrueType or OpenType file and answers the name of its family. Null if it is no font, or one that is there already.
    /// Only those parts of the file are read that a text needs.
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
    /// Puts the face of a language before the others: Chinese and Japanese write many of the same letters differently.
    /// Call it before the texts of the language are written.
    /// </summary>
    /// <returns>False if it was never added.</returns>
    public static bool Prefer(string family)
    {
        if (Fallbacks.Find(f => f.FontFamily.Name == family) is not { } preferred)
            return false;

        Fallbacks.Remove(preferred);
        Fallbacks.Insert(0, preferred);
        return true;
    }

    /// <summary>Does the same with a face of the system. If that has none of this name, nothing changes.</summary>
    public static void PreferOfSystem(string family)
    {
        if (!Prefer(family))
            Fallbacks.Insert(0, new FontFallback { FontFamily = new FontFamily(family) });
    }

    /// <summary>The toolkit's own way to a face goes through a stream, of which it keeps a copy: 29 MB for those of the game.</summary>
    [UnsafeAccessor(UnsafeAccessorKind.Constructor)]
    [return: UnsafeAccessorType("Avalonia.Skia.SkiaTypeface, Avalonia.Skia")]
    private static extern object ForToolkit(SKTypeface typeface, FontSimulations simulations);

    private sealed class Faces : FontCollectionBase
    {
        public const string Address = "fonts:Game";

        public override Uri Key { get; } = new(Address);
    }
}
