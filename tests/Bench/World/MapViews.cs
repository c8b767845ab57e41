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
    public override string Summary => "pictures of a map: --map GUID, --views \"X,UP,Z>X,UP,Z;…\" from where to where above the ground, --park \"ID,X,Z,HEADING;…\" vehicles, --effects \"ID,X,UP,Z,HEADING;…\" begun --frames N before each picture, --level low|…|ultra, --hour, --weather, --picture FILE, --width N";

    public override void Run(Options options)
    {
        int width = (int)options.Number("--width", 960);
        using var battle = new DrawnBattle(new Int2(width, width * 9 / 16), options.Text("--map") ?? "river-valley");
        if (options.Text("--level") is { } level)
            CommonDataManager.Instance.GetRPNGraphic().ApplyGraphic(CommonDataManager.Instance.GetBaseGraphic().graphicLevel = Enum.Parse<EGraphicLevel>(level));
        DrawnBattle.Choose(static settings => settings.renderScale_v1 = ELevelMoreMoreOption.high);
        foreach (string vehicle in options.Text("--park")?.Split(';') ?? [])
        {
            string[] parts = vehicle.Split(',');
            battle.Park(Place($"{parts[1]},0,{parts[2]}"), float.Parse(parts[3], CultureInfo.InvariantCulture), parts[0]);
        }

        if (options.Has("--hour"))
        {
            double hour = options.Number("--hour", 12);
            battle.Show(Enum.Parse<WeatherAPI>(options.Text("--weather") ?? nameof(WeatherAPI.Cloudy1)), (int)hour, (int)(hour % 1 * 60));
        }

        Action[] views = [.. (options.Text("--views") ?? "0,60,-300>0,0,0").Split(';').Select(view => (Action)(() =>
        {
            Vector3[] ends = [.. view.Split('>').Select(Place)];
            battle.Look(ends[0], ends[1]);
            foreach (string[] effect in options.Text("--effects")?.Split(';').Select(static effect => effect.Split(',')) ?? [])
                PoolManager.CreateObject(effect[0], Place(string.Join(',', effect[1..4])), new Vector3(0, float.Parse(effect[4], CultureInfo.InvariantCulture), 0));
        }))];
        SkySheets.Keep(battle, Name, views, options, frames: 12);
    }

    private static Vector3 Place(string text)
    {
        float[] numbers = [.. text.Split(',').Select(static number => float.Parse(number, CultureInfo.InvariantCulture))];
        return DrawnBattle.OnGround(numbers[0], numbers[2]) + Vector3.UnitY * numbers[1];
    }
}
