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
    public void Letters_come_from_the_preferred_face_and_before_the_systems_fonts()
    {
        UiToolkit.Start(() => new GameTheme());
        string[] families = [.. SKFontManager.Default.FontFamilies.Select(AddSystemFont).OfType<string>().Distinct().Take(2)];
        Assert.SkipWhen(families.Length < 2, "This machine has too few fonts.");

        foreach (string family in families)
        {
            UiFonts.Prefer(family);
            Assert.True(FontManager.Current.TryMatchCharacter('a', FontStyle.Normal, FontWeight.Normal, FontStretch.Normal, null, null, out Typeface face));
            Assert.Equal((family, "fonts:Game"), (face.FontFamily.Name, face.FontFamily.Key?.Source.ToString()));
        }

        Assert.Null(AddFile("none", [1, 2, 3]));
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
