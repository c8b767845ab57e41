using System.Reflection;
using SkiaSharp;

namespace Vantrel.ContentBuilder;

/// <summary>Draws icons from outlines. They are white: the game tints them.</summary>
public static class Icons
{
    private const int Grid = 24, Pixels = 96;
    private const string Suffix = "Icon";

    /// <summary>Draws an icon for each texture field of a record.</summary>
    /// <param name="file">Outlines by the names of the fields without the suffix "Icon".</param>
    public static T Draw<T>(string file, T record) where T : class
    {
        var outlines = SourceFile.Read<Dictionary<string, string>>(file);
        foreach (FieldInfo field in typeof(T).GetFields().Where(field => field.FieldType == typeof(Texture)))
        {
            string name = field.Name.EndsWith(Suffix) ? field.Name[..^Suffix.Length] : field.Name;
            if (!outlines.Remove(name, out string? outline))
                throw new ContentException($"The game needs a picture '{name}'.", file);
            field.SetValue(record, Draw(field.Name, outline));
        }

        return outlines.Count == 0 ? record : throw new ContentException($"The game has no use for the picture '{outlines.Keys.First()}'.", file);
    }

    /// <summary>Draws a white icon from an outline on a grid of 24.</summary>
    public static PngTexture Draw(string name, string outline) => PngTexture.Make(name, new Vector2(Grid), Pixels, canvas =>
    {
        using SKPath path = PngTexture.Outline(outline);
        PngTexture.Fill(canvas, path, SKColors.White);
    });
}
