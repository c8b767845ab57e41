using Vantrel.Core;
using Mark = Vantrel.Core.UserSightData.Ballistic.CrosshairDistance;

namespace Vantrel.ContentBuilder;

/// <summary>The sights that come with the game.</summary>
public static class Sights
{
    private const float Fine = 1.3f, Heavy = 6;

    // Distances from the middle, in units of the interface.
    private const float Gap = 5, PostsBegin = 280, PostsEnd = 4000;

    /// <summary>Colours of lit marks.</summary>
    private static readonly Color Amber = new(1, 0.62f, 0.15f), Red = new(1, 0.16f, 0.1f), Green = new(0.35f, 1, 0.4f);

    /// <summary>The default sight: a telescope with a fine cross between heavy posts.</summary>
    public static UserSightData Standard() => new()
    {
        Name = "Standard",
        guid = "sight-standard",
        DisplayName = Called("Standard"),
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

    /// <summary>The older kind of sight: a row of chevrons, and ranges on a dial that turns past a pointer at the top.</summary>
    public static UserSightData Dial() => new()
    {
        Name = "Dial",
        guid = "sight-dial",
        DisplayName = Called("Dial"),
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
        uiTexts = [new UserSightData.UIText
        {
            text = "× 100 m",
            color = Amber,
            pos = new Vector2(0.5f, 0.71f),
            size = new Vector2(120, 20),
            textAlignment = ETextAnchor.MiddleCenter
        }],
        overrideFireCrossEffectData = Rim("Dial rim")
    };

    /// <summary>A sight of later tanks, which measure the range by themselves: a lit box with dashes for aiming ahead, and a short ladder.</summary>
    public static UserSightData Stadia() => new()
    {
        Name = "Stadia",
        guid = "sight-stadia",
        DisplayName = Called("Stadia"),
        thousandth = UserSightData.Thousandth.NATO,
        drawCentralLineHorz = false,
        drawCentralLineVert = false,
        lines =
        [
            Lit(Red, new(-11, -11), new(11, -11), new(11, 11), new(-11, 11), new(-11, -11)),
            Lit(Red, new(0, 30), new(0, 150)),
            .. Enumerable.Range(0, 4).SelectMany(static i => new[] { -1, 1 }.Select(side => Lit(Red, new(side * (30 + i * 70), 0), new(side * (72 + i * 70), 0)))),
            .. Enumerable.Range(0, 4).Select(static i => new Vector2(i % 2 * 2 - 1, i / 2 * 2 - 1))
                .Select(static corner => Lit(Red, corner * new Vector2(360, 170), corner * new Vector2(360, 230), corner * new Vector2(300, 230)))
        ],
        circles = [Ring(0.0008f, Red, isFilled: true)],
        ballistics =
        [
            new UserSightData.Ballistic
            {
                crosshairDistances = [Plain(1500), Numbered(2000, 0.012f), Plain(2500), Numbered(3000, 0.012f), Plain(3500), Numbered(4000, 0.012f)],
                textHorzOffSet = 0.034f,
                crosshairHorRanges = [Lead(-32), Lead(-16), Lead(16), Lead(32)],
                textHorRangeVertOffSet = -0.035f,
                drawCircle = false
            }
        ],
        overrideFireCrossEffectData = Rim("Stadia rim")
    };

    /// <summary>A sight against fast targets: rings and spokes to aim ahead by, whichever way the target goes.</summary>
    public static UserSightData Rings() => new()
    {
        Name = "Rings",
        guid = "sight-rings",
        DisplayName = Called("Rings"),
        thousandth = UserSightData.Thousandth.REAL,
        drawCentralLineHorz = false,
        drawCentralLineVert = false,
        lines = [.. Enumerable.Range(0, 8).Select(static i => new Vector2(Cos(i * PI / 4), Sin(i * PI / 4))).Select(static way => Lit(Green, way * 115, way * 345))],
        circles = [Ring(0.001f, Green, isFilled: true), Ring(0.06f, Green), Ring(0.12f, Green), Ring(0.18f, Green)],
        ballistics =
        [
            new UserSightData.Ballistic
            {
                crosshairDistances = [Plain(500), Numbered(1000, 0.008f), Plain(1500), Numbered(2000, 0.008f)],
                textHorzOffSet = 0.028f,
                crosshairHorRanges = [Lead(-48), Lead(-32), Lead(32), Lead(48)],
                textHorRangeVertOffSet = -0.035f,
                drawCircle = false
            }
        ],
        overrideFireCrossEffectData = Rim("Rings rim")
    };

    /// <summary>A sight that belongs to a gun, and is in no list.</summary>
    public static UserSightData OfGun(string name) => name == "chevron" ? GunChevron() : throw new ContentException($"There is no sight '{name}' for a gun, only 'chevron'.");

    /// <summary>
    /// A lit chevron between rows of small ones. Below it, a curve tells the range: a tank just fits between the curve and its base line there.
    /// </summary>
    private static UserSightData GunChevron() => new()
    {
        Name = "Chevron",
        guid = "sight-chevron",
        DisplayName = Called("Chevron"),
        drawCentralLineHorz = false,
        drawCentralLineVert = false,
        lines =
        [
            Lit(Amber, new(-16, -24), new(0, 0), new(16, -24)),
            .. Enumerable.Range(1, 4).SelectMany(static i => new[] { Chevron(-i * 60, 11), Chevron(i * 60, 11) }),
            new UserSightData.Line { points = [new(140, -240), new(380, -240)] },
            new UserSightData.Line { points = [.. Enumerable.Range(0, 13).Select(static i => new Vector2(140 + i * 20, -240 + 300f / (3 + i)))] }
        ],
        ballistics =
        [
            new UserSightData.Ballistic
            {
                crosshairDistances = [Numbered(2000, 0.01f), Plain(2500), Numbered(3000, 0.01f), Plain(3500), Numbered(4000, 0.01f)],
                textHorzOffSet = 0.031f,
                drawCircle = false
            }
        ],
        overrideFireCrossEffectData = Rim("Chevron rim")
    };

    private static LocalizedName Called(string name) => TextKey.Of($"Sight_{name}");

    private static UserSightData.Line Lit(Color color, params Vector2[] points) => new() { points = points, thickness = 2.5f, isOverrideColor = true, color = color };

    /// <param name="radius">Radius as a share of the screen's width.</param>
    private static UserSightData.Circle Ring(float radius, Color color, bool isFilled = false) =>
        new() { pos = new Vector2(0.5f), radius = radius, thickness = 2.5f, isOverrideColor = true, color = color, isFill = isFilled };

    /// <summary>A sight's dark rim. Never fully black: in the directional view it covers the whole picture while a slow turret catches up.</summary>
    private static VehicleFireCrossEffectData Rim(string name) => new() { Name = name, minIntensity = 0.92f, maxIntensity = 0.92f, isSmoothness = 0.22f };

    /// <summary>The tip of the chevron lies on the middle line.</summary>
    private static UserSightData.Line Chevron(float x, float size) =>
        new() { points = [new(x - size * 0.7f, -size), new(x, 0), new(x + size * 0.7f, -size)], thickness = 2 };

    private static UserSightData.Line Ray(Vector2 way, float from, float to, float thickness) => new() { points = [way * from, way * to], thickness = thickness };

    private static Mark Plain(int range) => new() { range = range };
    private static Mark Numbered(int range, float notch) => new() { range = range, number = range / 100, notchSize = notch };

    /// <summary>A mark for the lead angle.</summary>
    private static Mark Lead(int mils) => mils % 16 == 0
        ? new Mark { range = mils, number = Math.Abs(mils), notchSize = 0.01f }
        : new Mark { range = mils, notchSize = 0.005f };
}
