using SkiaSharp;
using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Draws the flags of nations from <c>tables/flags.json</c>.</summary>
public static class Flags
{
    private const int Width = 30, Height = 20, Pixels = 120;

    /// <param name="Across">Stripes from top to bottom.</param>
    /// <param name="Along">Stripes from left to right.</param>
    /// <param name="Before">The flag in other years.</param>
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

    private static Texture Draw(string name, FlagFile flag) => PngTexture.Make(name, new Vector2(Width, Height), Pixels, canvas =>
    {
        string[] across = flag.Across ?? [], along = flag.Along ?? [];
        for (int i = 0; i < across.Length; i++)
            Fill(canvas, SKRect.Create(0, Height * i / (float)across.Length, Width, Height / (float)across.Length), across[i]);
        for (int i = 0; i < along.Length; i++)
            Fill(canvas, SKRect.Create(Width * i / (float)along.Length, 0, Width / (float)along.Length, Height), along[i]);

        VectorShapes.Draw(canvas, flag.Shapes ?? [], new Vector2(Width, Height));
    });

    private static void Fill(SKCanvas canvas, SKRect area, string color)
    {
        // No antialiasing, or the seams between the stripes would show what is behind them.
        using var paint = new SKPaint { Color = SKColor.Parse(color), IsAntialias = false };
        canvas.DrawRect(area, paint);
    }
}
