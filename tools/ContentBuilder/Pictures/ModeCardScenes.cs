/*
 * Draws the scenes of those mode cards that do not depend on where things lie on the map.
 * ModeCardJob paints the map, leaves its canvas turned and centred, and calls Draw, which sets up
 * upright card units and picks one scene. The scenes place fixed coordinates and share Disc and
 * Arrow here, and the marks of ModeCardJob. Later shapes cover earlier ones, so the order of calls
 * matters.
 */
using SkiaSharp;
using static Vantrel.ContentBuilder.ModeCardJob;

namespace Vantrel.ContentBuilder;

/// <summary>Cards that show a scene. They are drawn upright, on a card 1,000 wide with 0 in its middle, whatever the size of the map.</summary>
internal static class ModeCardScenes
{
    private const float CardWidth = 1000;

    private static readonly SKColor Amber = new(0xFF, 0xD2, 0x4A), Fog = new(0x0A, 0x0E, 0x12, 0xC8);

    public static void Draw(Marks shows, SKCanvas canvas, MapFile map)
    {
        // Undoes the quarter turn that ModeCardJob made for the map. With the scale below, x runs
        // from -500 to 500 and y, at 800 by 450 pixels, from about -281 at the top to 281.
        canvas.RotateDegrees(-90);
        canvas.Scale(map.Size / CardWidth);
        // Targets has no case of its own but falls to the last one, and so would a new mark that
        // is not listed here.
        Action<SKCanvas> draw = shows switch
        {
            Marks.Front => DrawFront,
            Marks.Contest => DrawContest,
            Marks.Waves => DrawWaves,
            Marks.Orders => DrawOrders,
            Marks.Parts => DrawParts,
            Marks.Items => DrawItems,
            Marks.Lines => DrawLines,
            _ => DrawTargets
        };
        draw(canvas);
    }

    /// <summary>Two ragged lines of units, and arrows that lead to them.</summary>
    private static void DrawFront(SKCanvas canvas)
    {
        foreach (Vector2 at in new Vector2[] { new(-90, -190), new(-150, -60), new(-70, 70), new(-130, 195) })
        {
            // The enemy stands opposite through the middle of the card: a friend at (-90, -190)
            // faces an enemy at (90, 190).
            DrawFriend(canvas, at);
            DrawEnemy(canvas, -at);
        }

        foreach (float y in new[] { -120f, 120f })
        {
            Arrow(canvas, new Vector2(-450, y), new Vector2(-250, y), Friend);
            Arrow(canvas, new Vector2(450, y), new Vector2(250, y), Enemy);
        }
    }

    /// <summary>A zone for each side, and units of both sides on their way to the third zone.</summary>
    private static void DrawContest(SKCanvas canvas)
    {
        Disc(canvas, new Vector2(-310, -70), 70, Friend);
        Disc(canvas, new Vector2(0, 40), 70, SKColors.White);
        Disc(canvas, new Vector2(310, -70), 70, Enemy);
        // Both arrows stop about 25 units short of the middle disc, whose radius is 70, so that
        // the heads stay clear of its edge.
        Arrow(canvas, new Vector2(-225, -40), new Vector2(-90, 8), Friend);
        Arrow(canvas, new Vector2(225, -40), new Vector2(90, 8), Enemy);
        DrawFriend(canvas, new Vector2(-310, -70));
        DrawEnemy(canvas, new Vector2(310, -70));
    }

    /// <summary>A single unit against ranks that grow, and a large enemy behind them.</summary>
    private static void DrawWaves(SKCanvas canvas)
    {
        var player = new Vector2(-370, 0);
        DrawFriend(canvas, player);
        for (int wave = 0; wave < 3; wave++)
        {
            // The ranks are arcs around the player with radii of 250, 420 and 590, holding 3, 4
            // and 5 enemies. Dividing 105 by the radius gives an angle that keeps neighbours 105
            // units apart along any arc; subtracting half of the last index centres the rank. In
            // the first rank the angles are -0.42, 0 and 0.42 radians.
            float reach = 250 + 170 * wave;
            for (int i = 0; i < 3 + wave; i++)
            {
                (float sin, float cos) = SinCos((i - (2 + wave) / 2f) * 105 / reach);
                DrawEnemy(canvas, player + new Vector2(cos, sin) * reach);
            }
        }

        // Moving before scaling keeps 380 in card units. The canvas is not restored, so the large
        // enemy, 57 units from centre to tip, has to be drawn last.
        canvas.Translate(380, 0);
        canvas.Scale(2.2f);
        DrawEnemy(canvas, Vector2.Zero);
    }

    /// <summary>Three units in a box are sent into the fog.</summary>
    private static void DrawOrders(SKCanvas canvas)
    {
        // The fog is clear up to 0.62 of 520, about 322 units from the box, and thickest from 520
        // on. It is painted first, so the units and arrows above it stay bright.
        using var fog = new SKPaint { Shader = SKShader.CreateRadialGradient(new SKPoint(-230, 0), 520, [Fog.WithAlpha(0), Fog], [0.62f, 1], SKShaderTileMode.Clamp) };
        canvas.DrawPaint(fog);
        using var box = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = 5, Color = SKColors.White, PathEffect = SKPathEffect.CreateDash([18, 12], 0) };
        canvas.DrawRect(-410, -165, 210, 330, box);
        foreach (Vector2 at in new Vector2[] { new(-345, -105), new(-265, 0), new(-345, 105) })
        {
            DrawFriend(canvas, at);
            // The arrows draw closer together: heights of -105, 0 and 105 end at -93.5, -20 and
            // 53.5.
            Arrow(canvas, at + new Vector2(45, 0), at * new Vector2(1, 0.7f) + new Vector2(400, -20), Friend);
        }

        DrawEnemy(canvas, new Vector2(250, -110));
        DrawEnemy(canvas, new Vector2(300, 60));
    }

    /// <summary>A shot at one of three targets.</summary>
    private static void DrawTargets(SKCanvas canvas)
    {
        DrawFriend(canvas, new Vector2(-370, 90));
        Arrow(canvas, new Vector2(-328, 84), new Vector2(205, 2), Amber);
        foreach ((Vector2 at, float radius) in new (Vector2, float)[] { (new(20, -150), 50), (new(300, -12), 80), (new(90, 175), 50) })
        {
            Disc(canvas, at, radius, SKColors.White);
            Disc(canvas, at, radius * 0.45f, Enemy);
        }
    }

    /// <summary>From above: a turret comes down on a hull, and a gun goes into the turret.</summary>
    private static void DrawParts(SKCanvas canvas)
    {
        // The numbers are left, top, right and bottom, not sizes: two tracks, the hull between
        // them, and the gun.
        foreach (SKRect part in new SKRect[] { new(-400, -115, -40, -70), new(-400, 70, -40, 115), new(-385, -70, -55, 70), new(255, -11, 440, 11) })
        {
            using SKPath outline = new();
            outline.AddRect(part);
            Mark(canvas, outline, Friend);
        }

        using var ring = new SKPaint
        {
            IsAntialias = true,
            Style = SKPaintStyle.Stroke,
            StrokeWidth = 5,
            Color = SKColors.White,
            PathEffect = SKPathEffect.CreateDash([14, 10], 0)
        };
        // The ring shows where the turret will sit. It is drawn after the hull, which would
        // otherwise tint it.
        canvas.DrawCircle(-210, 0, 56, ring);
        Disc(canvas, new Vector2(100, 0), 62, Amber);
        Arrow(canvas, new Vector2(25, 0), new Vector2(-140, 0), Amber);
        Arrow(canvas, new Vector2(245, 0), new Vector2(172, 0), Friend);
    }

    /// <summary>A hill, two rows of houses, and a wood to which one more tree comes.</summary>
    private static void DrawItems(SKCanvas canvas)
    {
        using var contour = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = 4, Color = SKColors.White };
        // Each contour is smaller and its centre lies further up and right, so the lines crowd on
        // that side like a steeper slope. The radii allow few more: a sixth oval would have
        // negative ones.
        for (int height = 0; height < 4; height++)
            canvas.DrawOval(-250 + 9 * height, -30 - 8 * height, 190 - 46 * height, 150 - 37 * height, contour);

        foreach ((Vector2 at, float angle) in new (Vector2, float)[] { (new(20, 150), 4), (new(120, 135), 12), (new(215, 105), 22), (new(45, 50), 4), (new(150, 28), 18) })
        {
            using SKPath house = new();
            house.AddRect(new SKRect(-34, -24, 34, 24));
            // The house is outlined around zero, turned there, and only then moved. In the other
            // order it would swing around the middle of the card.
            house.Transform(SKMatrix.CreateRotationDegrees(-angle).PostConcat(SKMatrix.CreateTranslation(at.X, at.Y)));
            Mark(canvas, house, Friend);
        }

        foreach (Vector2 at in new Vector2[] { new(170, -170), new(225, -120), new(240, -195), new(300, -150), new(115, -125) })
            Disc(canvas, at, 26, new SKColor(0x58, 0xC0, 0x48));
        Disc(canvas, new Vector2(430, -60), 26, Amber);
        Arrow(canvas, new Vector2(398, -74), new Vector2(322, -106), Amber);
    }

    /// <summary>Units of both sides, each joined by a dashed line to a disc in the middle.</summary>
    private static void DrawLines(SKCanvas canvas)
    {
        using var line = new SKPaint
        {
            IsAntialias = true,
            Style = SKPaintStyle.Stroke,
            StrokeWidth = 5,
            Color = SKColors.White,
            PathEffect = SKPathEffect.CreateDash([14, 10], 0)
        };
        foreach (Vector2 at in new Vector2[] { new(-380, -40), new(-290, -170), new(-330, 130), new(-150, 185) })
        {
            // The line starts 52 units from the middle, just outside the disc of 48, and ends 33.8
            // units before the unit, whose radius is 26.
            Vector2 from = Vector2.Normalize(at) * 52, to = at - from * 0.65f;
            canvas.DrawLine(from.X, from.Y, to.X, to.Y, line);
            canvas.DrawLine(-from.X, -from.Y, -to.X, -to.Y, line);
            DrawFriend(canvas, at);
            DrawEnemy(canvas, -at);
        }

        Disc(canvas, Vector2.Zero, 48, Amber);
    }

    private static void Disc(SKCanvas canvas, Vector2 at, float radius, SKColor colour)
    {
        using SKPath disc = new();
        disc.AddCircle(at.X, at.Y, radius);
        Mark(canvas, disc, colour);
    }

    private static void Arrow(SKCanvas canvas, Vector2 from, Vector2 to, SKColor colour)
    {
        using var line = new SKPaint { IsAntialias = true, StrokeWidth = 7, StrokeCap = SKStrokeCap.Round, Color = colour };
        // A vector of 24 units from the tip back towards the start; the barbs go back by it and
        // sideways by 0.7 of it. The two points must differ, as a zero vector has no direction.
        Vector2 back = Vector2.Normalize(from - to) * 24;
        foreach (Vector2 end in new[] { from, to + back + Compass.Right(back) * 0.7f, to + back - Compass.Right(back) * 0.7f })
            canvas.DrawLine(end.X, end.Y, to.X, to.Y, line);
    }
}
