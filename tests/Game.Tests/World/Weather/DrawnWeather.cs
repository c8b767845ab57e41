/*
 * Renders a battle into a picture of 160 by 90 pixels and reduces parts of it to a mean colour or
 * a brightness, which tests can compare as numbers. The constructor sets the render scale and aims
 * the camera level from 3 above the ground. Derived tests then show a weather through Battle,
 * capture, and measure.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Tests.World.Weather;

/// <summary>Base of tests that render the weather, with four samples a pixel.</summary>
public abstract class DrawnWeather : IDisposable
{
    /// <summary>
    /// Fractions of the picture, whose rows count from the bottom: with 90 rows, Land is rows 0 to
    /// 35 and Sky is 63 to 89.
    /// </summary>
    protected static readonly RectF Land = new(0, 0, 1, 0.4f), Sky = new(0, 0.7f, 1, 0.3f);

    private protected DrawnBattle Battle { get; } = new(new Int2(160, 90), "proving-ground", hasSamples: true);
    protected Vector3 Eye { get; } = DrawnBattle.OnGround(0, 0) + Vector3.UnitY * 3;

    protected DrawnWeather()
    {
        DrawnBattle.Choose(static settings => settings.renderScale_v1 = ELevelMoreMoreOption.high);
        Battle.Look(Eye, Eye + Vector3.UnitZ);
    }

    public void Dispose()
    {
        Battle.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Selects a desktop quality tier, with a panorama that is quick to render in software.</summary>
    protected static void UseSmallClouds(int level) => WeatherSystem.Instance.OverrideTier(WeatherQualityTable.Pc[level] with { panoramaWidth = 256, panoramaCycleFrames = 1 });

    protected static float Brightness(PixelBlock picture, RectF part) => Vector3.Dot(Mean(picture, part), new Vector3(0.3f, 0.59f, 0.11f));

    /// <summary>
    /// Bounds are cut to whole pixels. A part smaller than one pixel gives no colours, and
    /// Aggregate then throws.
    /// </summary>
    protected static Vector3 Mean(PixelBlock picture, RectF part)
    {
        Vector3[] colors =
        [
            .. from y in Enumerable.Range((int)(part.Y * picture.Size.Y), (int)(part.Height * picture.Size.Y))
               from x in Enumerable.Range((int)(part.X * picture.Size.X), (int)(part.Width * picture.Size.X))
               let at = (y * picture.Size.X + x) * 4
               select new Vector3(picture.Pixels[at], picture.Pixels[at + 1], picture.Pixels[at + 2]) / 255
        ];
        return colors.Aggregate(Vector3.Add) / colors.Length;
    }
}
