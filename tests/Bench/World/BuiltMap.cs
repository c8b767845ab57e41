/*
 * Builds a player map in code by collecting rules in one design. The Add methods and AddGround
 * return the map itself, so that calls can be chained, and Offer then hands the design to the
 * game. RuleOf makes a single rule and also works without a map. Item names are looked up in the
 * catalogue, which must be loaded first.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;

namespace Vantrel.Bench.World;

/// <summary>A map like those that players build, described in a few lines.</summary>
internal sealed class BuiltMap(string name)
{
    private readonly DIYMapUserDefined _design = new() { definedName = name };

    /// <summary>
    /// The prefix is added here, so callers pass "Meadow" for "map-item-Meadow". Single throws if
    /// no item or more than one matches.
    /// </summary>
    public static string ItemOf(string name) => DIYMapDataManager.Instance.GetAllDataList().Single(item => item.Name == $"map-item-{name}").itemGUID;

    /// <summary>Adds the map to the game's list until the game ends.</summary>
    public void Offer() => MapDataManager.Instance.AddTemporaryDIYMap(_design);

    public BuiltMap Add(string item, Vector3 place, float facing = 0, float scale = 1) => Add<DIYMapItemComponentJson>(item, place, facing, scale, null);

    public BuiltMap Add<T>(string item, Vector3 place, float facing, float scale, Action<T>? set) where T : DIYMapItemComponentJson
    {
        _design.rules.Add(RuleOf(item, place, facing, scale, set));
        return this;
    }

    /// <param name="item">Name of the item in the catalogue.</param>
    /// <param name="set">Changes the item's record.</param>
    public static DIYMapUserDefined.Rule RuleOf<T>(string item, Vector3 place, float facing, float scale, Action<T>? set) where T : DIYMapItemComponentJson
    {
        DIYMapUserDefined.Rule rule = DIYMapCreateUtil.CreateRule(ItemOf(item), place, new Vector3(0, facing, 0), new Vector3(scale));
        // Without a change, the rule keeps the record that CreateRule gave it.
        if (set is not null)
        {
            DIYMapItemComponentJson record = DIYMapDataManager.Instance.GetData(rule.itemGuid)!.CreateJson();
            // Filled from the rule first, so that set changes only what it touches. The cast fails
            // if T does not fit the item's record.
            record.Fill(rule.itemJson);
            set((T)record);
            rule.itemJson = RecordJson.Write(record);
        }

        return rule;
    }

    /// <summary>Adds ground around the origin, shaped by a height function.</summary>
    public BuiltMap AddGround(string item, int side, float density, Func<Vector2, float> heightAt, bool hasGrass = false) =>
        Add<DIYMapTerrainItemComponentJson>(item, new Vector3(-side / 2f, 0, -side / 2f), 0, 1, ground =>
        {
            (ground.serializedWidthX, ground.serializedWidthZ, ground.serializedDensitiy, ground.isEnableGrass) = (side, side, density, hasGrass);
            (ground.widthX, ground.widthZ, ground.density) = (side, side, density);
            int corners = ground.serializedSizeX + 1;
            // Corners are listed row by row along x. Dividing by the density and taking off half
            // the side gives the place around the origin: with side 500 and density 0.5, corner 10
            // lies at x = 20 - 250 = -230. Heights are stored as whole thousandths, 1.5 as 1500.
            for (int i = 0; i < corners * corners; i++)
                ground.heightArray.Add((int)(heightAt(new Vector2(i % corners, i / corners) / density - new Vector2(side / 2f)) * 1000));
        });
}
