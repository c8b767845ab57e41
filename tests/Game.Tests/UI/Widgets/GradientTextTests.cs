/*
 * Measures how a text fades by drawing it twice, once opaque and once with a changed right alpha,
 * and comparing the opacity that is left. Draw renders the control into a bitmap without a window,
 * and Cover sums the alpha of one quarter of its width.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;
using Avalonia.Media.Imaging;
using SkiaSharp;
using Vantrel.Core;
using Vantrel.RPNCore;
using Xunit;

namespace Vantrel.Tests.UI.Framework;

public sealed class GradientTextTests
{
    /// <summary>
    /// The expected values are the fractions of the opacity that remain in the left and right half of the first letter, and in the left half of the
    /// second.
    /// </summary>
    [Theory]
    [InlineData(false, 0, 0.87, 0.63, 0.37)]
    [InlineData(true, 0, 0.74, 0.26, 0.74)]
    [InlineData(false, -1, 1, 1, 1)]
    public void A_text_fades_as_a_whole_or_letter_by_letter(bool splits, double offset, double first, double second, double third)
    {
        using HeadlessGame game = HeadlessGame.Start(1, static () => { });
        var text = new GradientText { Text = "HH", FontSize = 100, Foreground = Brushes.White, splitTextGradient = splits, gradientOffsetHorizontal = offset };
        using SKBitmap whole = Draw(text);
        text.alphaRight = -3;
        using SKBitmap faded = Draw(text);

        // With two equal letters a quarter is half a letter. Fading as a whole leaves about 7/8,
        // 5/8 and 3/8 at the middles of the quarters; letter by letter it leaves about 3/4 and
        // 1/4, then 3/4 again.
        double[] shares = [.. Enumerable.Range(0, 3).Select(quarter => Cover(faded, quarter) / Cover(whole, quarter))];
        Assert.All(shares.Zip([first, second, third]), static share => Assert.Equal(share.Second, share.First, 0.06));
    }

    private static double Cover(SKBitmap picture, int quarter) =>
        picture.Pixels.Where((_, i) => i % picture.Width * 4 / picture.Width == quarter).Sum(static pixel => pixel.Alpha);

    private static SKBitmap Draw(Control control)
    {
        // The control has no parent that would lay it out, and without a size there is nothing to
        // draw.
        control.Measure(Size.Infinity);
        control.Arrange(new Rect(control.DesiredSize));
        using var picture = new RenderTargetBitmap(PixelSize.FromSize(control.DesiredSize, 1));
        picture.Render(control);
        using var file = new MemoryStream();
        picture.Save(file, PngBitmapEncoderOptions.Default);
        return SKBitmap.Decode(file.ToArray());
    }
}
