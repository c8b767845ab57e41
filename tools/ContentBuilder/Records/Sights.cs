using Vantrel.Core;
using Mark = Vantrel.Core.UserSightData.Ballistic.CrosshairDistance;

namespace Vantrel.ContentBuilder;

/// <summary>The sights that come with the game.</summary>
public static class Sights
{
    private const float Fine = 1.3f, Heavy = 6;

    // From the middle, in units of a screen that is 1080 high.
    private const float Gap = 5, PostsBegin = 280, PostsEnd = 4000;

    /// <summary>Of what is lit from within.</summary>
    private static readonly Color Amber = new(1, 0.62f, 0.15f);

    /// <summary>What every gun has unless its player chooses another: a telescope with a fine cross between heavy posts.</summary>
    public static UserSightData Standard() => new()
    {
        Name = "Standard",
        guid = "sight-standard",
        drawCentralLineHorz = false,
        drawCentralLineVert = false,
        lines =
        [
            // The middle stays open, so that no line hides a far target.
            .. new[] { -Vector2.UnitX, Vector2.UnitX, -Vector2.UnitY, Vector2.UnitY }.Select(static way => Ray(way, Gap, PostsBegin, Fine)),
            .. new[] { -Vector2.UnitX, Vector2.UnitX }.Select(static way => Ray(way, PostsBegin, PostsEnd, Heavy))
        ],
        ballistics =
        [
            // A notch every 200 metres and a number, in hundreds, at every other one. The numbers take turns on the two sides:
            // with a fast shell they would run into each other.
            new UserSightData.Ballistic
            {
                crosshairDistances = [.. Enumerable.Range(1, 5).Select(static i => Plain(i * 400 - 200)), Numbered(800, 0.01f), Numbered(1600, 0.01f)],
                textHorzOffSet = 0.031f,
                crosshairHorRanges = [.. new[] { -32, -24, -16, -8, 8, 16, 24, 32 }.Select(Lead)],
                textHorRangeVertOffSet = -0.035f,
                drawCircle = false
            },
            new UserSightData.Ballistic
            {
                crosshairDistances = [Numbered(400, -0.01f), Numbered(1200, -0.01f), Numbered(2000, -0.01f)],
                textHorzOffSet = -0.0135f,
                drawCircle = false
            }
        ],
        overrideFireCrossEffectData = Rim("Telescope")
    };

    /// <summary>The older kind: a row of triangles, and ranges on a dial that turns past a pointer at the top.</summary>
    public static UserSightData Dial() => new()
    {
        Name = "Dial",
        guid = "sight-dial",
        drawCentralLineHorz = false,
        drawCentralLineVert = false,
        circleMode = true,
        circleEdge = 0.6f,
        radialAngle = 300,
        circleTextOffSet = 0.06f,
        lines = [.. Enumerable.Range(-3, 7).Select(static i => Chevron(i * 36, i == 0 ? 16 : 9))],
        ballistics =
        [
            new UserSightData.Ballistic
            {
                crosshairDistances = [.. Enumerable.Range(0, 21).Select(static i => i % 2 == 0 && i > 0 ? Numbered(i * 100, -0.04f) : Plain(i * 100) with { notchSize = -0.02f })],
                drawCircle = false
            }
        ],
        uiImages = [new UserSightData.UIImage { img = Icons.Draw("pointer", "M4,0H20L12,24Z"), color = Amber, pos = new Vector2(0.5f, 0.8f), size = new Vector2(28) }],
        uiTexts = [new UserSightData.UIText { text = "× 100 m", color = Amber, pos = new Vector2(0.5f, 0.71f), size = new Vector2(120, 20), textAlignment = ETextAnchor.MiddleCenter }],
        overrideFireCrossEffectData = Rim("Dial rim")
    };

    /// <summary>Not black: the rim goes with the gun, and covers the whole picture while a slow turret catches up.</summary>
    private static VehicleFireCrossEffectData Rim(string name) => new() { Name = name, minIntensity = 0.92f, maxIntensity = 0.92f, isSmoothness = 0.22f };

    /// <summary>Its tip lies on the middle line.</summary>
    private static UserSightData.Line Chevron(float x, float size) =>
        new() { points = [new(x - size * 0.7f, -size), new(x, 0), new(x + size * 0.7f, -size)], thickness = 2 };

    private static UserSightData.Line Ray(Vector2 way, float from, float to, float thickness) => new() { points = [way * from, way * to], thickness = thickness };

    private static Mark Plain(int range) => new() { range = range };
    private static Mark Numbered(int range, float notch) => new() { range = range, number = range / 100, notchSize = notch };

    /// <summary>How far to aim ahead.</summary>
    private static Mark Lead(int mils) => mils % 16 == 0
        ? new Mark { range = mils, number = Math.Abs(mils), notchSize = 0.01f }
        : new Mark { range = mils, notchSize = 0.005f };
}
