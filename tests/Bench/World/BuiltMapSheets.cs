using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.World.Weather;

namespace Vantrel.Bench.World;

/// <summary>Pictures of what players build their maps of, for people to look at.</summary>
internal sealed class BuiltMapSheets : Benchmark
{
    private const string MapName = "Sheet";

    /// <summary>From a turret, 2.6 m above the ground.</summary>
    private const float EyeHeight = 2.6f;

    private DrawnBattle _battle = null!;

    public override string Name => "built-maps";
    public override string Summary => "a sheet of pictures of a player's map: --sheet ground|props|plants, --ground Meadow|Desert|Snowfield, --picture FILE, --width N, --only 1,2";

    public override void Run(Options options)
    {
        int width = (int)options.Number("--width", 640);
        string sheet = options.Text("--sheet") ?? "ground", ground = options.Text("--ground") ?? "Meadow";
        BuiltMap? map = null;
        using DrawnBattle battle = _battle = new DrawnBattle(new Int2(width, width * 9 / 16), MapName, prepare: () => (map = Build(sheet, ground)).Offer());
        DrawnBattle.Choose(static settings => settings.renderScale_v1 = ELevelMoreMoreOption.high);
        Action[] scenes = [.. ScenesOf(sheet)];
        IEnumerable<Action> chosen = options.Text("--only")?.Split(',').Select(number => scenes[int.Parse(number)]) ?? scenes;
        PixelBlock[] pictures = [.. chosen.Select(prepare =>
        {
            prepare();
            battle.Draw((int)options.Number("--frames", 2));
            return battle.Capture();
        })];
        File.WriteAllBytes(options.Text("--picture") ?? $"{sheet}.png", SkySheets.SideBySide(pictures).ToPng());
    }

    private static BuiltMap Build(string sheet, string ground)
    {
        BuiltMap map = new BuiltMap(MapName).Add("RedStart", new Vector3(0, 30, -80)).Add("BlueStart", new Vector3(0, 30, 80)).Add("Patrol", new Vector3(20, 30, 0));
        if (sheet == "ground")
            return map.AddGround(ground, 500, 0.5f, static at => Landscape(at), hasGrass: true).Add("Cottage", new Vector3(-30, Landscape(new Vector2(-30, 40)), 40), 200).Add("OakGrove", new Vector3(-2, Landscape(new Vector2(-2, 30)), 30));

        map.AddGround(ground, 400, 0.5f, static _ => 0, hasGrass: sheet == "plants");
        var items = DIYMapDataManager.Instance.GetAllDataList().Where(item => item is Core.Data.DIYMapPropData or Core.Data.DIYMapComponentHolderData { holderType: Core.Data.eMapComponentHolderType.IconProp })
            .Where(item => item.tag.localizeTableKey == "map_category_plants" == (sheet == "plants")).ToArray();
        for (int i = 0; i < items.Length; i++)
            map.Add(items[i].Name["map-item-".Length..], PlaceOf(i), 180);
        return map;
    }

    /// <summary>A hill with a cliff, a hollow below the sand's edge, and gentle waves between them.</summary>
    private static float Landscape(Vector2 at)
    {
        float waves = 1.6f * MathF.Sin(at.X / 31) * MathF.Cos(at.Y / 27) + 0.5f * MathF.Sin(at.X / 9 + at.Y / 13);
        float hill = 26 * MathF.Exp(-((at - new Vector2(-70, 110)) / 55).LengthSquared());
        float cliff = 15 / (1 + MathF.Exp(-(at.X * 0.3f + at.Y - 75 + 7 * MathF.Sin(at.X / 14)) / 1.3f)) * MathF.Exp(-((at - new Vector2(70, 90)) / 80).LengthSquared());
        float hollow = -6 * MathF.Exp(-((at - new Vector2(60, -30)) / 38).LengthSquared());
        return waves + hill + cliff + hollow + 1.5f;
    }

    private static Vector3 PlaceOf(int item) => new(item % 8 * 44 - 154, 0, item / 8 * 42 - 140);

    private IEnumerable<Action> ScenesOf(string sheet)
    {
        if (sheet != "ground")
        {
            for (int row = 0; row < 8; row++)
            {
                for (int half = 0; half < 2; half++)
                {
                    Vector3 middle = PlaceOf(row * 8 + half * 4) + new Vector3(66, 0, 0);
                    yield return () => _battle.Look(middle + new Vector3(-12, 9, -58), middle + new Vector3(0, 3, 0));
                }
            }

            yield break;
        }

        yield return () => Stand(new Vector2(0, -40), new Vector2(-60, 110));
        yield return () => Stand(new Vector2(45, 5), new Vector2(70, 64));
        yield return () => Stand(new Vector2(20, -20), new Vector2(60, -36));
        yield return () => _battle.Look(new Vector3(-160, 120, -170), new Vector3(0, 0, 40));
        yield return () => Stand(new Vector2(60, 30), new Vector2(78, 60));
        yield return () => _battle.Look(new Vector3(20, 30, -110), new Vector3(20, 0, 0));
        yield return () =>
        {
            _battle.Show(WeatherAPI.Cloudy1, hour: 19, minute: 30);
            Stand(new Vector2(0, -40), new Vector2(-60, 110));
        };
        yield return () =>
        {
            _battle.Show(WeatherAPI.HeavyRain);
            Stand(new Vector2(20, -20), new Vector2(60, -36));
        };
        yield return () => _battle.Look(new Vector3(-160, 120, -170), new Vector3(0, 0, 40));
    }

    private void Stand(Vector2 from, Vector2 towards) =>
        _battle.Look(DrawnBattle.OnGround(from.X, from.Y) + Vector3.UnitY * EyeHeight, DrawnBattle.OnGround(towards.X, towards.Y));
}
