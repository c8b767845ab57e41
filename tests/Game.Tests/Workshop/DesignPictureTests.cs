/*
 * Renders a two-part design to a JPEG through the game loop, decodes it and measures where the
 * bright pixels lie.
 */
using SkiaSharp;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Xunit;

namespace Vantrel.Tests.Workshop;

public sealed class DesignPictureTests
{
    [Fact]
    public void A_design_fills_its_picture()
    {
        using var field = new DrawnField();
        byte[] jpeg = field.Game.ResultOf(DesignThumbnail.AsyncRender(DesignBuilder.Tank("t34_85", "panther_g").Design))!;
        // Setting this variable to a folder keeps the picture for viewing; without it nothing is
        // written.
        if (Environment.GetEnvironmentVariable("TARNHOLD_PICTURES") is { } folder)
            File.WriteAllBytes(Path.Combine(folder, "design.jpg"), jpeg);

        using SKBitmap picture = SKBitmap.Decode(jpeg);
        (int X, int Y)[] tank = [.. Enumerable.Range(0, picture.Width * picture.Height).Select(i => (X: i % picture.Width, Y: i / picture.Width)).Where(at => picture.GetPixel(at.X, at.Y).Green > 70)];
        Assert.Equal((640, 360), (picture.Width, picture.Height));
        // Pixels with green above 70 count as tank, which must cover about 17 to 52 percent of the
        // 230,400 pixels.
        Assert.InRange(tank.Length, 40_000, 120_000);
        // Staying off columns 0 and 639 shows that the tank is not cut off at the sides.
        Assert.True(tank.Min(static at => at.X) is > 0 and < 60 && tank.Max(static at => at.X) is > 580 and < 639, "It does not fill the picture from side to side.");
    }
}
