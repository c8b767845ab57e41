/*
 * Builds a map for the chosen sheet and photographs it scene by scene. Build picks the landscape
 * or a ring of item groups, and offers the map through the prepare callback of the battle.
 * ScenesOf then lists one action per picture, each of which points the camera and, where needed,
 * changes the weather or the shown item. Build and ScenesOf share _groups and must lay out the
 * ring in the same way, through FacingOf and GroupDistance.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.World.Weather;

namespace Vantrel.Bench.World;

/// <summary>Takes pictures of the items and grounds from which players build maps, for people to look at.</summary>
internal sealed class BuiltMapSheets : Benchmark
{
    public const string MapName = "Sheet";

    /// <summary>Height of the eye in a turret, in metres above the ground.</summary>
    private const float EyeHeight = 2.6f;

    private const int InAGroup = 6;
    private const float GroupDistance = 170;

    private DrawnBattle _battle = null!;

    /// <summary>Width of each group of items, in metres.</summary>
    private float[] _groups = [];
    /// <summary>
    /// Stays null until the first call of Show, which destroys it before making the next.
    /// </summary>
    private SceneObject? _shown;

    public override string Name => "built-maps";
    public override string Summary => "a sheet of pictures of a player's map: --sheet ground|props|plants|skies, --ground Meadow|Desert|Snowfield, --picture FILE, --width N, --only 1,2";

    public override void Run(Options options)
    {
        // The height follows from 16:9, so 640 gives 360.
        int width = (int)options.Number("--width", 640);
        string sheet = options.Text("--sheet") ?? "ground", ground = options.Text("--ground") ?? "Meadow";
        using DrawnBattle battle = _battle = new DrawnBattle(new Int2(width, width * 9 / 16), MapName, prepare: () => Build(sheet, ground).Offer());
        DrawnBattle.Choose(static settings => settings.renderScale_v1 = ELevelMoreMoreOption.high);
        // The scenes are listed only after the battle is made, because their number depends on
        // _groups, which Build fills.
        SkySheets.Keep(battle, sheet, [.. ScenesOf(sheet)], options, frames: 2);
    }

    /// <summary>Hills with a house and some trees.</summary>
    public static BuiltMap Countryside(string ground) =>
        Begin().AddGround(ground, 500, 0.5f, static at => Landscape(at), hasGrass: true).Add("Cottage", new Vector3(-30, Landscape(new Vector2(-30, 40)), 40), 200).Add("OakGrove", new Vector3(-2, Landscape(new Vector2(-2, 30)), 30));

    private static BuiltMap Begin() =>
        new BuiltMap(MapName).Add("RedStart", new Vector3(0, 30, -80)).Add("BlueStart", new Vector3(0, 30, 80)).Add("Patrol", new Vector3(20, 30, 0));

    private BuiltMap Build(string sheet, string ground)
    {
        if (sheet is "ground" or "skies")
            return Countryside(ground);

        // Arrange the items in groups on a circle around the middle, so that the camera sees one group at a time.
        BuiltMap map = Begin().AddGround(ground, 640, 0.35f, static _ => 0, hasGrass: sheet == "plants");
        // The two comparisons must agree: the plants sheet keeps only plants, the props sheet
        // everything else. Sorting by width puts items of similar size into one group.
        DIYMapBaseData[] items = [.. DIYMapDataManager.Instance.GetAllDataList().Where(item => item is DIYMapPropData or DIYMapComponentHolderData { holderType: eMapComponentHolderType.IconProp })
            .Where(item => item.tag.localizeTableKey == "map_category_plants" == (sheet == "plants")).OrderBy(static item => item.worldBoundsSize.X)];
        // Filled before the loop, since FacingOf divides by the number of groups.
        _groups = [.. items.Chunk(InAGroup).Select(static group => group.Sum(WidthOf))];
        foreach ((int number, DIYMapBaseData[] group) in items.Chunk(InAGroup).Index())
        {
            // Starts at the left end, so that the row is centred: widths 4, 6 and 10 start at -10
            // and have their centres at -8, -3 and 5.
            float at = -_groups[number] / 2;
            foreach (DIYMapBaseData item in group)
            {
                // Taking off the centre of the bounds centres the visible item, even if its origin
                // lies to one side.
                Vector3 place = new Vector3(at + WidthOf(item) / 2 - item.worldBoundsCenter.X, 0, GroupDistance);
                // Cuts off the prefix that ItemOf adds again. The place is turned by the group's
                // angle and the item by the same plus 155 degrees, so each group looks alike to
                // its camera.
                map.Add(item.Name["map-item-".Length..], Vector3.Transform(place, Turn.Euler(0, FacingOf(number), 0)), FacingOf(number) + 155);
                at += WidthOf(item);
            }
        }

        return map;

        // Takes the larger side because the items stand turned; a tenth and one metre more leave a
        // gap. An item of 10 by 4 gets 12.
        static float WidthOf(DIYMapBaseData item) => MathF.Max(item.worldBoundsSize.X, item.worldBoundsSize.Z) * 1.1f + 1;
    }

    /// <summary>Height of the sample landscape: a hill, a cliff, a hollow deep enough for sand, and gentle waves between them.</summary>
    private static float Landscape(Vector2 at)
    {
        float waves = 1.6f * MathF.Sin(at.X / 31) * MathF.Cos(at.Y / 27) + 0.5f * MathF.Sin(at.X / 9 + at.Y / 13);
        // A bell shape: 26 high at its middle and about 9.6 at a distance of 55.
        float hill = 26 * MathF.Exp(-((at - new Vector2(-70, 110)) / 55).LengthSquared());
        // A smooth step along a winding line: half of the 15 metres on the line, nearly all of it
        // a few metres beyond. The second factor lets the cliff fade away from (70, 90).
        float cliff = 15 / (1 + MathF.Exp(-(at.X * 0.3f + at.Y - 75 + 7 * MathF.Sin(at.X / 14)) / 1.3f)) * MathF.Exp(-((at - new Vector2(70, 90)) / 80).LengthSquared());
        float hollow = -6 * MathF.Exp(-((at - new Vector2(60, -30)) / 38).LengthSquared());
        return waves + hill + cliff + hollow + 1.5f;
    }

    /// <summary>
    /// Spreads the groups evenly over the circle: with 8 groups, number 2 is at 90 degrees.
    /// </summary>
    private float FacingOf(int group) => group * 360f / _groups.Length;

    /// <summary>
    /// Only lists actions; nothing is shown or moved until one is called.
    /// </summary>
    private IEnumerable<Action> ScenesOf(string sheet)
    {
        if (sheet == "skies")
        {
            foreach (string sky in (string[])["SunnySky", "EveningSky", "OvercastSky"])
                yield return () => Show(sky, static _ => { });
            yield return () => Show("Fog", static _ => { });
            yield return () => Show("Light", static record =>
            {
                var light = (DIYMapLightItemComponentJson)record;
                (light.isBindSceneLight, light.eulerAngles, light.color, light.intensity) = (true, new SerializeVector3(new Vector3(14, 90, 0)), new Color(1, 0.6f, 0.4f), 1.6f);
                (light.ambientSkyColor, light.ambientEquatorColor, light.ambientGroundColor) = (new Color(0.2f, 0.25f, 0.6f), new Color(0.5f, 0.3f, 0.3f), new Color(0.1f, 0.3f, 0.1f));
            });
            yield break;
        }

        if (sheet != "ground")
        {
            for (int i = 0; i < _groups.Length; i++)
            {
                // A copy for the lambda, which runs after the loop has ended. Capturing i itself
                // would give every scene the value _groups.Length.
                int group = i;
                yield return () =>
                {
                    Quaternion facing = Turn.Euler(0, FacingOf(group), 0);
                    // Wider groups are seen from farther away: a width of 20 gives 15 metres, an
                    // eye at 3.8 and a target at 2.5 above the ground.
                    float away = _groups[group] * 0.6f + 3;
                    _battle.Look(Vector3.Transform(new Vector3(0, EyeHeight + away * 0.08f, GroupDistance - away), facing), Vector3.Transform(new Vector3(0, 1 + away * 0.1f, GroupDistance), facing));
                };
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
        // The same view as in the fourth scene, listed after the one that brings heavy rain.
        yield return () => _battle.Look(new Vector3(-160, 120, -170), new Vector3(0, 0, 40));
    }

    /// <summary>Replaces the last shown item on the map by another one.</summary>
    private void Show(string item, Action<DIYMapItemComponentJson> set)
    {
        _shown?.Destroy();
        // Lets the game run briefly after the removal, before the next item is made.
        _battle.Unseen(static game => game.Run(0.1f));
        Task<SceneObject?> made = DIYMapCreateUtil.CreateAsync(BuiltMap.RuleOf(item, Vector3.Zero, 0, 1, set), isRuntimeMode: true);
        // Steps the game rather than blocking on the task, so that loading can go on.
        _battle.Unseen(game => game.RunUntil(() => made.IsCompleted, atMostSeconds: 10));
        _shown = made.GetAwaiter().GetResult();
        // All skies are taken from the same spot, so that the pictures can be compared.
        Stand(new Vector2(0, -40), new Vector2(-60, 110));
    }

    private void Stand(Vector2 from, Vector2 towards) =>
        _battle.Look(DrawnBattle.OnGround(from.X, from.Y) + Vector3.UnitY * EyeHeight, DrawnBattle.OnGround(towards.X, towards.Y));
}
