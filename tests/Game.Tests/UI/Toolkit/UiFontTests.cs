using Avalonia.Media;
using SkiaSharp;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.UI.Toolkit;

public sealed class UiFontTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tarnhold-fonts").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Letters_come_from_the_preferred_face_and_only_then_from_whatever_the_system_likes()
    {
        UiToolkit.Start(() => new GameTheme());
        string[] families = [.. SKFontManager.Default.FontFamilies.Select(AddSystemFont).OfType<string>().Distinct().Take(2)];
        string? ofSystem = SKFontManager.Default.FontFamilies.LastOrDefault(family => !families.Contains(family) && Writes(family));
        Assert.SkipWhen(families.Length < 2 || ofSystem is null, "This machine has too few fonts.");

        foreach (string family in families)
        {
            Assert.True(UiFonts.Prefer(family));
            Assert.Equal((family, "fonts:Game"), Match());
        }

        UiFonts.PreferOfSystem(ofSystem);
        Assert.Equal((ofSystem, null), Match());

        Assert.Null(AddFile("none", [1, 2, 3]));
    }

    private static (string Family, string? From) Match()
    {
        Assert.True(FontManager.Current.TryMatchCharacter('a', FontStyle.Normal, FontWeight.Normal, FontStretch.Normal, null, null, out Typeface face));
        return (face.FontFamily.Name, face.FontFamily.Key?.Source.ToString());
    }

    private static bool Writes(string family)
    {
        using SKTypeface typeface = SKTypeface.FromFamilyName(family);
        return typeface.ContainsGlyph('a');
    }

    private string? AddSystemFont(string family)
    {
        using SKTypeface typeface = SKTypeface.FromFamilyName(family);
        using SKStreamAsset file = typeface.OpenStream();
        var bytes = new byte[file.Length];
        file.Read(bytes, bytes.Length);
        return typeface.ContainsGlyph('a') ? AddFile(family, bytes) : null;
    }

    private string? AddFile(string name, byte[] bytes)
    {
        string path = Path.Combine(_folder, name);
        File.WriteAllBytes(path, bytes);
        return UiFonts.Add(path);
    }
}
