using System.Text;
using Avalonia.Platform;
using SkiaSharp;

namespace Vantrel.ContentBuilder;

/// <summary>The characters that the game can show without any font of the system.</summary>
public sealed class FontCoverage : IDisposable
{
    private const string MainFace = "avares://Avalonia.Fonts.Inter/Assets/Inter-Regular.ttf";

    private readonly SKTypeface[] _faces;

    /// <param name="asianFaces">The files of the fetched faces. Without them, Asian characters are not checked.</param>
    public FontCoverage(IEnumerable<string> asianFaces) =>
        _faces = [SKTypeface.FromStream(new StandardAssetLoader().Open(new Uri(MainFace))), .. asianFaces.Select(file => SKTypeface.FromFile(file))];

    /// <summary>The first character that a text must not contain, since the game's fonts lack it.</summary>
    public Rune? FirstMissing(string text)
    {
        foreach (Rune letter in text.EnumerateRunes())
        {
            if (!IsOfSystem(letter) && !(_faces.Length == 1 && IsAsian(letter)) && !_faces.Any(face => face.ContainsGlyph(letter.Value)))
                return letter;
        }

        return null;
    }

    public void Dispose()
    {
        foreach (SKTypeface face in _faces)
            face.Dispose();
    }

    /// <summary>
    /// Whether a character is left to the fonts of the system: scripts from Armenian to Ethiopic, Thai and Hindi among them; Khmer; joiners and
    /// marks of direction.
    /// </summary>
    private static bool IsOfSystem(Rune letter) => letter.Value is (>= 0x0530 and <= 0x139F) or (>= 0x1780 and <= 0x17FF) or (>= 0x200C and <= 0x200F);

    /// <summary>Whether a character belongs to an Asian face: punctuation, kana and ideographs; Hangul; forms of full width.</summary>
    private static bool IsAsian(Rune letter) => letter.Value is (>= 0x3000 and <= 0x9FFF) or (>= 0xAC00 and <= 0xD7AF) or (>= 0xFF00 and <= 0xFFEF);
}
