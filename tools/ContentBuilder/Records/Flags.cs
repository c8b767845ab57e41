using System.Globalization;
using SkiaSharp;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Draws the flags of nations from <c>tables/flags.json</c>.</summary>
public static class Flags
{
    private const int Width = 30, Height = 20, Pixels = 120;

    /// <param name="Across">Stripes from top to bottom.</param>
    /// <param name="Along">Stripes from left to right.</param>
    /// <param name="Before">What it looked like in other years.</param>
    private sealed record FlagFile(string Code = "", string[]? Across = null, string[]? Along = null, string[]? Shapes = null, FlagFile[]? Before = null, int From = 0, int To = 0);

    public static Flag[] Table(string file) => [.. SourceFile.Read<FlagFile[]>(file).Select(flag => new Flag
    {
        guid = $"flag-{flag.Code}",
        flagName = flag.Code,
        icon = Draw($"flag-{flag.Code}", flag),
        historicalFlags = [.. (flag.Before ?? []).Select(old => new HistoricalFlag
        {
            yearDuration = new Vector2(old.From, old.To),
            icon = Draw($"flag-{flag.Code}-{old.From}", old)
        })]
    })];

    private static Texture Draw(string name, FlagFile flag) => DrawnPicture.Make(name, new Vector2(Width, Height), Pixels, canvas =>
    {
        string[] across = flag.Across ?? [], along = flag.Along ?? [];
        for (int i = 0; i < across.Length; i++)
            Fill(canvas, SKRect.Create(0, Height * i / (float)across.Length, Width, Height / (float)across.Length), across[i]);
        for (int i = 0; i < along.Length; i++)
            Fill(canvas, SKRect.Create(Width * i / (float)along.Length, 0, Width / (float)along.Length, Height), along[i]);

        foreach (string shape in flag.Shapes ?? [])
        {
            string[] words = shape.Split(' ', 2);
            using SKPath path = Shape(words[1]);
            DrawnPicture.Fill(canvas, path, SKColor.Parse(words[0]));
        }
    });

    private static void Fill(SKCanvas canvas, SKRect area, string color)
    {
        // Sharp, or the seams between the stripes show what is behind them.
        using var paint = new SKPaint { Color = SKColor.Parse(color), IsAntialias = false };
        canvas.DrawRect(area, paint);
    }

    private static SKPath Shape(string text)
    {
        string[] words = text.Split(' ');
        if (!char.IsLower(words[0][0]))
            return DrawnPicture.Outline(text);

        float[] n = [.. words.Skip(1).Select(word => float.Parse(word, CultureInfo.InvariantCulture))];
        var path = new SKPath { FillType = SKPathFillType.EvenOdd };
        switch (words[0])
        {
            case "disc":
                path.AddCircle(n[0], n[1], n[2]);
                break;
            case "ring":
                path.AddCircle(n[0], n[1], n[2]);
                path.AddCircle(n[0], n[1], n[2] - n[3]);
                break;
            case "star":
                path.AddPoly([.. Enumerable.Range(0, 10).Select(i =>
                {
                    (float across, float up) = SinCos(i * PI / 5);
                    float radius = i % 2 == 0 ? n[2] : n[2] * 0.382f;
                    return new SKPoint(n[0] + across * radius, n[1] - up * radius);
                })]);
                break;
            case "band":
                Vector2 from = new(n[0], n[1]), to = new(n[2], n[3]), along = Vector2.Normalize(to - from) * n[4] / 2, side = new(-along.Y, along.X);
                // A little longer than wanted, so that it reaches into the corners.
                path.AddPoly([.. new[] { from - along + side, to + along + side, to + along - side, from - along - side }.Select(point => new SKPoint(point.X, point.Y))]);
                break;
            case "cross":
                path.FillType = SKPathFillType.Winding;
                path.AddRect(SKRect.Create(n[0] - n[2] / 2, 0, n[2], Height));
                path.AddRect(SKRect.Create(0, n[1] - n[2] / 2, Width, n[2]));
                break;
            default:
                throw new ContentProblem($"A flag cannot have a '{words[0]}'.");
        }

        return path;
    }
}
