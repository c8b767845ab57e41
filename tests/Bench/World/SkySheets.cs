/*
 * Draws a series of scenes and joins their pictures into one image file. Run prepares a battle
 * with one tank and picks the scenes of a named sheet from ScenesOf or Moving; Keep carries them
 * out, captures a picture after each and hands the pictures to SideBySide. MapViews uses Keep for
 * its own scenes. Scenes are actions that run late and in order on one shared battle, so settings
 * and camera stay as the previous scene left them unless a scene changes them.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.World.Weather;

namespace Vantrel.Bench.World;

/// <summary>Pictures side by side, mostly of the sky, for people to look at.</summary>
internal sealed class SkySheets : Benchmark
{
    private const int Columns = 3;
    private const int JpegQuality = 88;

    public override string Name => "skies";
    public override string Summary => "a sheet of pictures: --sheet weathers|june|december|tiers|flight|options|moving, --picture FILE, --map NAME, --at X,Z, --width N, --only 1,2";

    public override void Run(Options options)
    {
        int width = (int)options.Number("--width", 640);
        using var battle = new DrawnBattle(new Int2(width, width * 9 / 16), options.Text("--map") ?? "river-valley");
        // Whole numbers only, as int.Parse refuses a decimal point.
        float[] at = [.. (options.Text("--at") ?? "0,-120").Split(',').Select(static number => (float)int.Parse(number))];
        Vector3 tank = DrawnBattle.OnGround(at[0], at[1]);
        var parked = (VehicleInitSystem)battle.Park(tank, heading: 60).Vehicle!;
        // The target is 1.4 higher than the eye, so the camera looks slightly upwards past the
        // tank and much of the picture is sky.
        battle.Look(tank + new Vector3(14, 3.2f, 2), tank + new Vector3(0, 4.6f, -2));
        DrawnBattle.Choose(static settings => settings.renderScale_v1 = ELevelMoreMoreOption.high);

        battle.Unseen(static game => game.Run(1));

        string sheet = options.Text("--sheet") ?? "weathers";
        Keep(battle, sheet, [.. sheet == "moving" ? Moving(battle, parked) : ScenesOf(sheet, battle, tank)], options, frames: 0);
    }

    /// <summary>Draws one scene after the other, or only those that the options name, and writes them into one file.</summary>
    /// <param name="frames">Usual number of frames that are rendered before each picture is taken.</param>
    public static void Keep(DrawnBattle battle, string sheet, Action[] scenes, Options options, int frames)
    {
        // Numbers count from 0 and keep the order given: "2,0" draws the third scene and then the
        // first. Scenes left out do not run, so what they would have set is missing from later
        // ones.
        IEnumerable<Action> chosen = options.Text("--only")?.Split(',').Select(number => scenes[int.Parse(number)]) ?? scenes;
        // Each scene is prepared, drawn and captured before the next one begins, because they all
        // change the same battle.
        PixelBlock[] pictures = [.. chosen.Select(prepare =>
        {
            prepare();
            battle.Draw((int)options.Number("--frames", frames));
            return battle.Capture();
        })];
        PixelBlock whole = SideBySide(pictures);
        string file = options.Text("--picture") ?? $"{sheet}.png";
        // An ending other than a lower-case .jpg gives a PNG.
        File.WriteAllBytes(file, file.EndsWith(".jpg") ? whole.ToJpeg(JpegQuality, whole.Size) : whole.ToPng());
    }

    /// <summary>
    /// Returns scenes without running them. An unknown sheet throws here, before a picture is
    /// drawn.
    /// </summary>
    private static IEnumerable<Action> ScenesOf(string sheet, DrawnBattle battle, Vector3 tank) => sheet switch
    {
        "weathers" => [WithoutWeather, .. Enum.GetValues<WeatherAPI>().Select(weather => (Action)(() => battle.Show(weather)))],
        "june" or "december" => Enum.GetValues<TimePreset>().Select(time => (Action)(() =>
        {
            new DynamicWeatherConfig { timePreset = time }.ResolveTime(out int hour, out int minute);
            battle.Show(WeatherAPI.Cloudy1, hour, minute, sheet == "june" ? DrawnBattle.June : DrawnBattle.December);
        })),
        "tiers" => Enum.GetValues<ELevelMoreMoreOption>().Select(tier => (Action)(() =>
        {
            // The tier is captured per scene, so each action still knows its own when it runs
            // later.
            DrawnBattle.Choose(settings => settings.skyQuality = tier);
            battle.Show(WeatherAPI.Cloudy2, hour: 17);
        })),
        "flight" =>
            from tier in (ELevelMoreMoreOption[])[ELevelMoreMoreOption.low, ELevelMoreMoreOption.middle]
            from height in (float[])[700, 1950, 3200]
            select (Action)(() =>
            {
                // Two tiers times three heights make six pictures, which in three columns gives
                // one row per tier.
                DrawnBattle.Choose(settings => settings.skyQuality = tier);
                // The target lies lower the higher the eye is: from 700 it is 460, from 3200 it is
                // 2460.
                battle.Look(new Vector3(0, height, -900), new Vector3(200, height * 0.8f - 100, 900));
                battle.Show(WeatherAPI.Cloudy1);
            }),
        "options" =>
        [
            () => battle.Look(tank + new Vector3(3, 2.2f, 7), tank + Vector3.UnitY),
            () => DrawnBattle.Choose(static settings => settings.globalIllumination = EToggleOption.opened),
            () => RPNVolumeSystem.SetDepthOfFieldOverride(7, 1),
            () =>
            {
                // Ends the depth of field of the scene before, which would otherwise blur this one
                // too.
                RPNVolumeSystem.ClearSessionOverrides();
                DrawnBattle.Choose(static settings => (settings.globalIllumination, settings.fsr, settings.fsrQuality) = (EToggleOption.closed, EFsrOption.FSR22, ELevelMoreOption.middle));
                // The upscaler gathers detail over several frames, so it gets some before the
                // picture is taken.
                battle.Draw(frames: 20);
            },
            () => DrawnBattle.Choose(static settings => (settings.fsr, settings.renderScale_v1) = (EFsrOption.closed, ELevelMoreMoreOption.low)),
            () =>
            {
                // Undoes the low render scale of the scene before.
                DrawnBattle.Choose(static settings => settings.renderScale_v1 = ELevelMoreMoreOption.high);
                ThermalVisionUtil.ToggleThermal(battle.Camera, true, new ThermalVisionProfile());
            }
        ],
        _ => throw new ArgumentException($"There is no sheet '{sheet}'.")
    };

    /// <summary>
    /// Scenes in which a tank passes the camera: with unchanged settings, with the temporal upscaler, and with motion blur while the camera turns.
    /// </summary>
    private static IEnumerable<Action> Moving(DrawnBattle battle, VehicleInitSystem tank)
    {
        // The three passes follow one another with the same tank, which drives on between them.
        // The third closes the upscaler that the second opened.
        yield return () => Pass(static _ => { }, swing: 0);
        yield return () => Pass(static settings => (settings.fsr, settings.fsrQuality) = (EFsrOption.FSR22, ELevelMoreOption.middle), swing: 0);
        yield return () => Pass(static settings => (settings.fsr, settings.isMotionBlur) = (EFsrOption.closed, EToggleOption.opened), swing: 150);

        void Pass(Action<RPNGraphicSetting> choose, float swing)
        {
            DrawnBattle.Choose(choose);
            tank.vehicleComponents.vehicleController!.vehicleInput!.accelG = 1;
            // Lets the tank gain speed before the camera is placed.
            battle.Unseen(static game => game.Run(3));
            Transform eye = battle.Camera.Transform;
            // Aims at where the tank will be a quarter of a second later: at 10 metres a second
            // that is 2.5 metres ahead.
            Vector3 ahead = tank.GetPosition() + tank.GetRigidbody()!.Velocity * 0.25f + Vector3.UnitY * 1.5f;
            // The offset is turned with the tank, so the camera sees its side whatever its
            // heading.
            battle.Look(ahead + Vector3.Transform(new Vector3(9, 1, 0), tank.GetRotation()), ahead);
            battle.Draw(frames: 14);
            // Turns the camera after the last drawn frame, so that the captured picture holds the
            // movement: 150 / 60 = 2.5 degrees. Further frames from --frames would come after the
            // turn and show a resting camera.
            eye.Rotation = Turn.Euler(0, swing / 60, 0) * eye.Rotation;
        }
    }

    /// <summary>
    /// Sets the sky directly instead of through Show. It stands first in its sheet, before a
    /// weather has been started.
    /// </summary>
    private static void WithoutWeather()
    {
        SceneSky sky = Scene.Collect<SceneSky>()[0];
        (sky.hour, sky.latitude, sky.dayOfYear) = (12, 45, DrawnBattle.June);
        sky.Apply();
    }

    /// <summary>Arranges pictures in rows, from the upper left.</summary>
    public static PixelBlock SideBySide(PixelBlock[] pictures)
    {
        // Needs at least one picture, and all of the same size as the first.
        Int2 one = pictures[0].Size;
        // Rows are rounded up: 7 pictures in 3 columns give (7 + 2) / 3 = 3. A line is one
        // picture's width at 4 bytes per pixel.
        int columns = Math.Min(Columns, pictures.Length), rows = (pictures.Length + columns - 1) / columns, line = one.X * 4;
        var pixels = new byte[line * columns * one.Y * rows];
        for (int i = 0; i < pictures.Length; i++)
        {
            // Pixel rows are stored from the bottom up, so the upper pictures go to the end of the
            // buffer. With 3 rows of 3, picture 4 lands in row 3 - 1 - 1 = 1 and column 1. Cells
            // without a picture stay zero, which is transparent.
            for (int y = 0; y < one.Y; y++)
                pictures[i].Pixels.AsSpan(y * line, line).CopyTo(pixels.AsSpan((((rows - 1 - i / columns) * one.Y + y) * columns + i % columns) * line));
        }

        return new PixelBlock(new Int2(one.X * columns, one.Y * rows), PixelFormat.Rgba8, pixels);
    }
}
