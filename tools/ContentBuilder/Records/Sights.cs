using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>The sight that every gun has unless its player chooses another.</summary>
public static class Sights
{
    public static UserSightData Standard() => new()
    {
        Name = "Standard",
        guid = "sight-standard",
        centralLineVertThickness = 1.5f,
        centralLineHorzThickness = 1.5f,
        ballistics =
        [
            new UserSightData.Ballistic
            {
                // A notch every 200 metres, with a number in hundreds at every other one; to the sides, how far to aim ahead.
                crosshairDistances = [.. Enumerable.Range(1, 8).Select(i => Mark(i * 200, i % 2 == 0 ? i * 2 : 0, i % 2 == 0 ? 0.012f : 0.004f))],
                textHorzOffSet = 0.035f,
                crosshairHorRanges = [.. new[] { -16, -12, -8, -4, 4, 8, 12, 16 }.Select(mils => Mark(mils, Math.Abs(mils) % 8 == 0 ? Math.Abs(mils) : 0, mils % 8 == 0 ? 0.016f : 0.008f))],
                textHorRangeVertOffSet = 0.03f,
                drawCircle = false
            }
        ]
    };

    private static UserSightData.Ballistic.CrosshairDistance Mark(int range, float number, float size) =>
        new() { range = range, number = number, notchSize = size };
}
