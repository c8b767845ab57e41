using System.Reflection;
using SkiaSharp;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Draws the icons of modules, crew and skills from <c>tables/icons.json</c>. They are white: the game tints them.</summary>
public static class Icons
{
    private const int Grid = 24, Pixels = 96;

    public static BuiltInIconConfig Table(string file)
    {
        var outlines = SourceFile.Read<Dictionary<string, string>>(file);
        var table = new BuiltInIconConfig();
        foreach (FieldInfo icon in typeof(BuiltInIconConfig).GetFields())
        {
            string name = icon.Name[..^"Icon".Length];
            if (!outlines.Remove(name, out string? outline))
                throw new ContentProblem($"The game needs an icon '{name}'.", file);
            icon.SetValue(table, Draw(icon.Name, outline));
        }

        return outlines.Count == 0 ? table : throw new ContentProblem($"The game has no use for the icon '{outlines.Keys.First()}'.", file);
    }

    private static Texture Draw(string name, string outline) => DrawnPicture.Make(name, new Vector2(Grid), Pixels, canvas =>
    {
        using SKPath path = DrawnPicture.Outline(outline);
        DrawnPicture.Fill(canvas, path, SKColors.White);
    });
}
