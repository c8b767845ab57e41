using System.Globalization;
using SkiaSharp;

namespace Vantrel.ContentBuilder;

/// <summary>
/// Pictures described as shapes, one on top of the other. Each is a colour and "disc x y radius", "ring x y radius width", "star x y radius",
/// "band x y x y width", "cross x y width", "line width" with the path of a round brush, or an outline.
/// </summary>
public static class VectorShapes
{
    public static void Draw(SKCanvas canvas, IEnumerable<string> shapes, Vector2 field)
    {
        foreach (string shape in shapes)
        {
            string[] words = shape.Split(' ', 2);
            using SKPath path = Read(words[1], field);
            PngTexture.Fill(canvas, path, SKColor.Parse(words[0]));
        }
    }

    private static SKPath Read(string text, Vector2 field)
    {
        string[] words = text.Split(' ');
        if (!char.IsLower(words[0][0]))
            return PngTexture.Outline(text);

        if (words[0] == "line")
        {
            using var brush = new SKPaint
            {
                IsStroke = true,
                StrokeWidth = float.Parse(words[1], CultureInfo.InvariantCulture),
                StrokeCap = SKStrokeCap.Round,
                StrokeJoin = SKStrokeJoin.Round
            };
            using SKPath way = PngTexture.Outline(string.Join(' ', words[2..]));
            return brush.GetFillPath(way, resScale: 8);
        }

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
                // The band is a little longer than given, so that it reaches into the corners.
                path.AddPoly([.. new[] { from - along + side, to + along + side, to + along - side, from - along - side }.Select(point => new SKPoint(point.X, point.Y))]);
                break;
            case "cross":
                path.FillType = SKPathFillType.Winding;
                path.AddRect(SKRect.Create(n[0] - n[2] / 2, 0, n[2], field.Y));
                path.AddRect(SKRect.Create(0, n[1] - n[2] / 2, field.X, n[2]));
                break;
            default:
                throw new ContentException($"A picture cannot have a '{words[0]}'.");
        }

        return path;
    }
}
