/*
 * Checks that a package can bring a map as one loose file, and that a file without a scene leads
 * back to the garage. The constructor drops a package with one good and two unusable maps into a
 * home folder of its own, and only then starts the game that has to find them. One test plays on
 * the good map; the other tries to load the unusable ones and waits for the message.
 */
using System.Numerics;
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.World;

/// <summary>Maps that are a single file "*.rfl" in a package.</summary>
public sealed class LooseMapTests : IDisposable
{
    private readonly OwnHome _home = new();
    private readonly Battlefield _field;

    public LooseMapTests()
    {
        byte[] yard = File.ReadAllBytes(Path.Combine(GamePaths.GameData, "samples", "yard.rfl"));
        // A readable bundle that holds only a material. It fails for another reason than cut.rfl,
        // which breaks off after half of the yard's bytes.
        var noScene = new BundleBuilder("gravel.mat.json");
        noScene.Add("gravel.mat.json", """{"shader": "lit"}"""u8.ToArray());
        _home.Drop("Universal_Yards.modpack", OwnHome.Zip(
            (ModPackageInfo.FileName, RecordJson.WriteBytes(new ModPackageInfo { modName = "Yards", guid = "yards" })),
            ("yard.rfl", yard), ("cut.rfl", yard[..(yard.Length / 2)]), ("empty.rfl", noScene.ToBytes())));
        _field = new Battlefield();
    }

    public void Dispose()
    {
        // The game ends before the folder it reads from is removed.
        _field.Dispose();
        _home.Dispose();
    }

    [Fact]
    public void Its_scene_gets_layers_and_ways_around_its_walls()
    {
        MapData yard = MapDataManager.Instance.GetMapData("yard.rfl")!;
        // Sixteen bytes in hexadecimal, joined by dashes.
        Assert.Matches("^([0-9A-F]{2}-){15}[0-9A-F]{2}$", yard.GetGuid());
        Assert.DoesNotContain(yard, MapDataManager.Instance.GetMapList(MapData.Mode.PlayField));

        _field.Enter(new PlainMode(), yard.GetGuid());
        Assert.True(Physics.Linecast(new Vector3(0, 2, -20), new Vector3(0, 2, 20), 1 << SceneLayers.BuildingLayer));
        var way = new NavPath();
        Assert.True(NavMesh.CalculatePath(new Vector3(0, 0, -100), new Vector3(0, 0, 100), 1, way) && way.Status == NavPathStatus.Complete);
        // The straight line is blocked although a complete path exists, so the path must lead
        // around the walls.
        Assert.True(NavMesh.Raycast(new Vector3(0, 0, -100), new Vector3(0, 0, 100), 1, out _));

        BaseInitSystem tank = _field.Spawn(1, TeamManager.Team.red, PointManager.Instance.GetTeamSpawnCenter(TeamManager.Team.red) + Vector3.UnitY).Vehicle!;
        _field.Game.Run(3);
        // Set down 1 m up, the tank must come to rest near Y = 0, neither falling through the
        // ground nor hanging above it.
        Assert.InRange(tank.GetPosition().Y, -0.3f, 0.5f);
        _field.Leave();
        Assert.Null(RvlResourceManager.Instance.curAB);
        Assert.Empty(_field.Game.Errors);
    }

    [Theory]
    [InlineData("cut.rfl")]
    [InlineData("empty.rfl")]
    public void One_that_holds_no_scene_gives_a_message_and_the_garage(string file)
    {
        GameModeManager.Instance.StartGameMode(new PlainMode());
        GameModeManager.Instance.LoadBattleScene(MapDataManager.Instance.GetMapData(file)!, () => Assert.Fail("it has begun"));
        // Both are awaited, since the mode must have ended as well as the message appeared.
        _field.Game.RunUntil(() => !GameModeManager.HasActiveGameMode && BattleSteps.IsShown(UDocUIEnum.GAME_DIALOG), atMostSeconds: 30);
        _field.Game.GoOnToGarage();
        // An error is expected here, and it must name the file.
        Assert.Contains(_field.Game.Errors, error => error.Contains(file));
    }
}
