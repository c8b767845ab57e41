/*
 * Builds designs that cost too much and checks that they are refused, in a battle, in the workshop
 * and on a map. The battle tests register a design from Build and spawn it in the shared field,
 * where a refusal shows as a lost vehicle and a logged message. The workshop test adds parts until
 * DesignValidator finds a fault, then goes through saving, undo, redo, reopening and removal. The
 * map test loads a scene from many copies of one item and expects either success or a single
 * message.
 */
using System.Numerics;
using System.Text;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Xunit;

namespace Vantrel.Tests.Workshop;

/// <summary>Limits for designs, so that an expensive one cannot spoil the battle for others.</summary>
public sealed class DesignAllowanceTests : IDisposable
{
    private readonly TestField _field = new();

    public void Dispose() => _field.Dispose();

    /// <summary>Each part is expensive in its own way: by its models, its colliders, its moving parts or its shells, or by a file that is read in vain.</summary>
    [Theory]
    [InlineData("bastion-hull", 300, false)]
    [InlineData("item-trailer", 30, false)]
    [InlineData("t34_85-turret", 100, true)]
    [InlineData("chassis", 300, false)]
    [InlineData("t34_85-gun", 20, false)]
    [InlineData("mesh-model", 20, false)]
    public void A_vehicle_that_is_too_much_is_lost_and_nothing_of_it_stays(string part, int count, bool isRow)
    {
        // The GUID is kept, because the same registered design is spawned a second time below.
        string guid = Build(part, count, isRow).Register();
        Assert.True(_field.Spawn(guid).IsGone);
        _field.Game.Run(0.1f);
        // Inactive objects are searched too, so parts that were only hidden would make this fail.
        Assert.Empty(Scene.Collect<DIYBaseReference>(inactive: true));
        Assert.Contains(_field.Game.Errors, static error => error.Contains(LocalizationManager.Get("DesignIsTooMuch")));

        // A second attempt is refused at once, and other vehicles still load.
        int errors = _field.Game.Errors.Count;
        VehicleInitSystem again = CreateVehicleUtility.CreateTankBot(TestField.Info(guid), Vector3.UnitY, Quaternion.Identity, TeamManager.Team.blue, isIdle: true);
        _field.Game.Run(0.1f);
        // The vehicle is gone again while the number of errors stays the same, so the second
        // attempt adds no message of its own.
        Assert.Equal((true, errors), (again.IsGone, _field.Game.Errors.Count));
        // This chain has more parts than any refused case above, so the number of parts alone does
        // not decide.
        Assert.True(_field.Spawn(Build("mesh-cube", 1000, isRow: true).Register()).IsLoaded);
    }

    [Fact]
    public void The_builder_learns_which_part_was_one_too_many_and_takes_it_back()
    {
        var mode = new VehicleDIYGameMode();
        GameModeManager.Instance.StartGameMode(mode);
        // The mode is ready for a design only some time after its start, and the camera system is
        // what the test waits for.
        _field.Game.RunUntil(() => mode.FreeCamSystem is not null, atMostSeconds: 30);
        DesignBuilder builder = Build("item-trailer", 1, isRow: false);
        Task loading = mode.AsyncLoadNewUserDefined(builder.Design);
        _field.Game.RunUntil(() => loading.IsCompleted, atMostSeconds: 30);
        // Counts the trailers that are added, including the one that causes the fault, but not the
        // one that Build has placed. If the twelfth added trailer is too many, the count is 12 and
        // the design holds 13.
        int fitting = 0;
        for (; DesignValidator.FindFault(mode.CurUserDefined.Get()) is null; fitting++)
            Assert.True(_field.Game.ResultOf(mode.EquipAsync(DesignBuilder.Part("item-trailer").itemGUID, builder.Design.rules[0].ruleGuid, 0, isMain: false)).Ok);
        Assert.InRange(fitting, 10, 30);
        // The part was accepted into the design, but the design cannot be saved while it has a
        // fault.
        Assert.False(_field.Game.ResultOf(mode.SaveVehicleAsync("Train", overwrite: true, thumbnail: false)).Ok);

        // Undo takes back the last trailer only, which must be enough to clear the fault.
        Assert.True(_field.Game.ResultOf(mode.UndoAsync()).Ok);
        Assert.Null(DesignValidator.FindFault(mode.CurUserDefined.Get()));
        Assert.Equal(mode.GetRules().Count, mode.bindings.Length);

        // A player who opens the rejected design can find the parts to remove.
        Assert.True(_field.Game.ResultOf(mode.RedoAsync()).Ok);
        // The mode gets a deep copy, so that the design it opens is not the very object it already
        // holds.
        Task opening = mode.AsyncLoadNewUserDefined(mode.CurUserDefined.Get().GetDeepCopied());
        _field.Game.RunUntil(() => opening.IsCompleted, atMostSeconds: 30);
        Assert.Equal(mode.GetRules().Count, mode.bindings.Length);
        // The last rule is the trailer that went over the limit.
        Assert.True(_field.Game.ResultOf(mode.RemovePartAsync(mode.GetRules()[^1].ruleGuid)).Ok);
        Assert.Null(DesignValidator.FindFault(mode.CurUserDefined.Get()));
        // Copied while the mode still runs, since the design is needed after it has been left.
        DIYUserDefined fits = mode.CurUserDefined.Get().GetDeepCopied();
        GameModeManager.Instance.ExitGameMode();
        _field.Game.Run(1);

        // A design that the workshop accepts also loads in a battle.
        VehicleInfoManager.Instance.AddPersistentDIYVehicle(VehicleInfoManager.CreateDIYVehicleInfoFromDefine(fits));
        Assert.True(_field.Spawn(fits.GetLoadGuid()).IsLoaded);
    }

    /// <summary>
    /// Each "SubScene" is a whole map, so twenty must be refused before they are read. A thousand barrels are allowed, since they soon stop rolling.
    /// </summary>
    [Theory, InlineData("SubScene", 2, true), InlineData("SubScene", 20, false), InlineData("Barrel", 1000, true)]
    public void A_map_may_have_much_but_not_what_stops_the_game(string item, int count, bool isLoaded)
    {
        _field.Game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        var design = new DIYMapUserDefined { guid = "many", definedName = "Many" };
        // Single throws if the item is missing or its name occurs twice, so a renamed item cannot
        // pass as a refused one.
        DIYMapBaseData kind = DIYMapDataManager.Instance.GetAllDataList().Single(data => data.Name == $"map-item-{item}");
        DIYMapItemComponentJson values = kind.CreateJson();
        // A sub-scene has to name the map it loads, while a barrel works with its default values.
        if (values is DIYMapSubSceneComponentJson land)
            land.pickMapDataName = "quay";
        // The rules differ only in their GUIDs, "0", "1" and so on, and share the same written
        // values.
        design.rules.AddRange(Enumerable.Range(0, count).Select(i => new DIYMapUserDefined.Rule { ruleGuid = $"{i}", itemGuid = kind.itemGUID, itemJson = RecordJson.Write(values) }));
        Assert.Equal(isLoaded, _field.Game.ResultOf(AssetBundleManager.AsyncLoadScene(new DIYMapData { userDefined = design })));
        // A refused map reports once, not once for each item.
        Assert.Equal(isLoaded ? 0 : 1, _field.Game.Errors.Count(static error => error.Contains(LocalizationManager.Get("DesignIsTooMuch"))));
    }

    /// <summary>
    /// Adds the part count times to a complete tank. With isRow each part hangs on the one before,
    /// which gives a chain as deep as count. Without it all of them sit on the hull.
    /// </summary>
    private static DesignBuilder Build(string part, int count, bool isRow)
    {
        DesignBuilder builder = DesignBuilder.Tank("t34_85");
        DIYUserDefined.Rule hull = builder[DIYDataEnum.Hull], on = hull;
        for (int i = 0; i < count; i++)
        {
            on = builder.Add(part, isRow ? on : hull);
            // A reload time of zero, switched on, makes each gun fire as fast as the game lets it,
            // so the shells are what costs.
            if (DesignBuilder.Part(part) is DIYGunData)
                DesignBuilder.Set<DIYUserCustomizeGunProperty>(on, static gun => (gun.ReloadTime.isEnabled, gun.ReloadTime.value) = (true, 0));
            if (DesignBuilder.Part(part) is DIYThirdPartyData)
            {
                DesignBuilder.Set<DIYUserCustomizeThirdPartyProperty>(on, static model => model.modelPath.SetValue("a.glb"));
                // The model travels within the rule itself, so each copy brings its own broken
                // file.
                on.SetCustomBuffer(WriteBrokenModel());
            }
        }

        return builder;
    }

    /// <summary>A model with many nodes, whose description lacks its end.</summary>
    private static byte[] WriteBrokenModel()
    {
        // The text has 10 + 20,000 * 3 + 1 = 60,011 bytes, and neither the array nor the object is
        // closed. A parser therefore reads all nodes before it finds the error.
        byte[] text = Encoding.UTF8.GetBytes("{\"nodes\":[" + string.Concat(Enumerable.Repeat("{},", 20_000)) + " ");
        // A binary glTF file has a header of 12 bytes and a chunk header of 8, hence the 20 in the
        // total length. Both lengths are true, so only the JSON text is broken.
        return [.. "glTF"u8, .. BitConverter.GetBytes(2), .. BitConverter.GetBytes(20 + text.Length), .. BitConverter.GetBytes(text.Length), .. "JSON"u8, .. text];
    }
}
