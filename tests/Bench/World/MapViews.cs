/*
 * Parks vehicles on a map, lets the battle run for a while undrawn, and then takes one picture per
 * view. Run sets level, lens, focus and weather first, then Park places the vehicles and Command
 * aims and drives them. The views become actions that SkySheets.Keep carries out in order on the
 * same battle, so vehicles drive on and effects linger from one picture to the next. Heights in
 * the options count from the ground, which Place looks up.
 */
using System.Globalization;
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.World.Weather;

namespace Vantrel.Bench.World;

/// <summary>Pictures of any map from any place, for people to look at.</summary>
internal sealed class MapViews : Benchmark
{
    public override string Name => "views";
    public override string Summary => "pictures of a map: --map GUID, --views \"X,UP,Z>X,UP,Z;…\" from where to where above the ground, --lens DEGREES, --focus METRES, --park \"ID,X,Z,HEADING[,GUN[,THROTTLE]];…\" vehicles, the guns turned away from the bow, --drive SECONDS, --effects \"ID,X,UP,Z,HEADING[,PITCH];…\" begun --frames N before each picture, --level low|…|ultra, --hour, --weather, --picture FILE (.png or .jpg), --width N";

    public override void Run(Options options)
    {
        int width = (int)options.Number("--width", 960);
        using var battle = new DrawnBattle(new Int2(width, width * 9 / 16), options.Text("--map") ?? "river-valley");
        if (options.Text("--level") is { } level)
            DrawnBattle.Choose(Enum.Parse<EGraphicLevel>(level));
        // Comes after --level, so that the render scale is high whichever level was chosen.
        DrawnBattle.Choose(static settings => settings.renderScale_v1 = ELevelMoreMoreOption.high);
        battle.Camera.FieldOfView = (float)options.Number("--lens", battle.Camera.FieldOfView);
        if (options.Has("--focus"))
            RPNVolumeSystem.SetDepthOfFieldOverride((float)options.Number("--focus", 0), 1);
        if (options.Has("--hour"))
        {
            double hour = options.Number("--hour", 12);
            // The fraction of the hour becomes minutes: 17.5 gives 17 and 0.5 * 60 = 30. --weather
            // is read only together with --hour.
            battle.Show(Enum.Parse<WeatherAPI>(options.Text("--weather") ?? nameof(WeatherAPI.Cloudy1)), (int)hour, (int)(hour % 1 * 60));
        }

        List<(BaseInitSystem Vehicle, float[] Numbers)> parked = [.. (options.Text("--park")?.Split(';') ?? []).Select(vehicle => Park(battle, vehicle.Split(',')))];
        parked.ForEach(static one => Command(one.Vehicle, one.Numbers));
        battle.Unseen(game => game.Run((float)options.Number("--drive", 3)));

        // The default view looks from 60 above the ground at X 0, Z -300 down to the ground at the
        // origin.
        Action[] views = [.. (options.Text("--views") ?? "0,60,-300>0,0,0").Split(';').Select(view => (Action)(() =>
        {
            Vector3[] ends = [.. view.Split('>').Select(Place)];
            battle.Look(ends[0], ends[1]);

            // Vehicles that were hidden by terrain or buildings appear with a delay.
            battle.Unseen(static game => game.Run(0.5f));
            // Effects begin after the undrawn half second, so that their age in the picture
            // depends on --frames alone. Items 1 to 3 are the place, 4 the heading and 5 the
            // optional pitch.
            foreach (string[] effect in options.Text("--effects")?.Split(';').Select(static effect => effect.Split(',')) ?? [])
                PoolManager.CreateObject(effect[0], Place(string.Join(',', effect[1..4])), new Vector3(effect.Length > 5 ? Number(effect[5]) : 0, Number(effect[4]), 0));
        }))];
        SkySheets.Keep(battle, Name, views, options, frames: 12);
    }

    /// <summary>
    /// Numbers are counted without the ID: 0 and 1 are X and Z, 2 the heading, 3 the gun, 4 the
    /// throttle. The first three are required.
    /// </summary>
    private static (BaseInitSystem, float[]) Park(DrawnBattle battle, string[] said)
    {
        float[] numbers = [.. said.Skip(1).Select(Number)];
        return (battle.Park(DrawnBattle.OnGround(numbers[0], numbers[1]), numbers[2], said[0]).Vehicle!, numbers);
    }

    /// <summary>
    /// Without a fourth number the vehicle is left as it was parked.
    /// </summary>
    private static void Command(BaseInitSystem vehicle, float[] numbers)
    {
        if (numbers.Length < 4 || vehicle is not VehicleInitSystem { vehicleComponents: { } parts })
            return;

        // The gun angle is added to the heading: a heading of 90 with a gun of 45 aims at 135. The
        // target lies far off, so that the turrets of one vehicle point almost parallel.
        Vector3 ahead = Vector3.Transform(Vector3.UnitZ, Turn.Euler(0, numbers[2] + numbers[3], 0));
        foreach (TurretController turret in parts.turretControllerList)
            turret.SetTargetPosition(vehicle.GetPosition() + ahead * 2000 + Vector3.UnitY * 30);
        // A missing throttle becomes 0.
        parts.vehicleController!.vehicleInput!.accelG = numbers.ElementAtOrDefault(4);
    }

    private static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);

    private static Vector3 Place(string text)
    {
        float[] numbers = [.. text.Split(',').Select(Number)];
        return DrawnBattle.OnGround(numbers[0], numbers[2]) + Vector3.UnitY * numbers[1];
    }
}
