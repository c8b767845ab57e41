/*
 * Prepares a home folder with one mod of three parts (a turret, a gun and an item) and runs a
 * headless game on it. The constructor writes the package and the models to disk before the game
 * starts, then registers the matching data records in DIYDataManager, which needs the game to be
 * running. Enter has to come before Equip and BuildTank, because both work through Mode. Restart
 * replaces Game and registers the records again, while Mode keeps its earlier instance until Enter
 * is called again.
 */
using System.Numerics;
using System.Text;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Assets;

namespace Vantrel.Tests.Workshop;

/// <summary>A home folder with a mod of plain parts, and the vehicle workshop. The hull is the game's own running gear.</summary>
internal sealed class PartsHome : IDisposable
{
    public const string Hull = "5e1f7c52-3a0d-4b7e-9c14-8a26d1b0f3c1", Turret = "test-turret", Gun = "test-gun", Item = "test-item";

    /// <summary>Number of slots in the model of each part. Every turret has one more, which the game adds.</summary>
    private const int Slots = 2;

    private readonly OwnHome _home = new();

    public PartsHome()
    {
        string folder = _home.Mods.CreateSubdirectory("Universal_test-parts").FullName;
        File.WriteAllBytes(Path.Combine(folder, ModPackageInfo.FileName), RecordJson.WriteBytes(new ModPackageInfo { guid = "test-parts", modName = "Test parts" }));
        // The file name comes from the record's own ABLoadUri, so the model lies where the record
        // of the same GUID, added later by AddParts, will look for it.
        foreach ((string part, string reference) in (ReadOnlySpan<(string, string)>)[(Turret, nameof(DIYTurretReference)), (Gun, nameof(DIYGunReference)), (Item, nameof(DIYItemReference))])
            File.WriteAllBytes(Path.Combine(folder, new DIYItemData { itemGUID = part }.ABLoadUri), Model(reference));
        Game = OwnHome.Start();
        AddParts();
    }

    public HeadlessGame Game { get; private set; }
    public VehicleDIYGameMode Mode { get; private set; } = null!;
    public DirectoryInfo Mods => _home.Mods;

    public VehicleDIYGameMode Enter()
    {
        Mode = new VehicleDIYGameMode();
        GameModeManager.Instance.StartGameMode(Mode);
        Game.RunUntil(() => Mode.FreeCamSystem is not null, atMostSeconds: 30);
        return Mode;
    }

    /// <summary>Restarts the game; saved files stay.</summary>
    public void Restart()
    {
        Game.Dispose();
        Game = OwnHome.Start();
        AddParts();
    }

    /// <summary>Runs the game until a task has ended, and returns its result.</summary>
    public T Ask<T>(Task<T> question) => Game.ResultOf(question);

    public string Equip(string part, string parent = "", int slot = 0)
    {
        WorkshopOpResult answer = Ask(Mode.EquipAsync(part, parent, slot, isMain: false));
        // The new part's rule is taken to be the last one in the list, and its GUID serves as the
        // parent for the next call.
        return answer.Ok ? Mode.GetRules()[^1].ruleGuid : throw new InvalidOperationException(answer.Message);
    }

    public void BuildTank()
    {
        string hull = Equip(Hull);
        Equip(Gun, Equip(Turret, hull));
    }

    public void Dispose()
    {
        // The mode ends while its game still exists, and the folder goes last, after the game that
        // uses it.
        if (GameModeManager.IsValid && GameModeManager.HasActiveGameMode)
            GameModeManager.Instance.ExitGameMode();
        Game.Dispose();
        _home.Dispose();
    }

    private static void AddParts()
    {
        // Gives the slots the positions (0, 0, 0) and (0, 1, 0), the same as Slot0 and Slot1 in
        // the model. A change of Slots needs a matching change in Model.
        DIYSlotInfo[] slots = [.. Enumerable.Range(0, Slots).Select(static i => new DIYSlotInfo { position = new Vector3(0, i, 0) })];
        foreach (DIYBaseData part in (ReadOnlySpan<DIYBaseData>)[new DIYTurretData { itemGUID = Turret }, new DIYGunData { itemGUID = Gun, TFParameter = { ReloadTime = 5 } }, new DIYItemData { itemGUID = Item }])
        {
            part.slotInfos = slots;
            part.displayName.defaultName = part.itemGUID;
            DIYDataManager.Instance.AddData(part);
        }
    }

    private static byte[] Model(string reference)
    {
        var bundle = new BundleWriter("model.node.json");
        bundle.Add("model.node.json", Encoding.UTF8.GetBytes($$"""
            {"name": "part", "layer": 25,
             "components": [{"$type": "{{reference}}", "slotTransforms": ["@Slot0", "@Slot1"]}],
             "children": [{"name": "Slot0"}, {"name": "Slot1", "pos": [0, 1, 0]}]}
            """));
        return bundle.ToBytes();
    }
}
