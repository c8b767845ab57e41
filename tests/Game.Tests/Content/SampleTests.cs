/*
 * Plays a short battle on modded content, from packing to a loaded blue unit. Two sample mods and
 * a vehicle design are packed and dropped into a home folder of the test's own before the headless
 * game starts there. The test then steps the game until each stage is reached: the vehicle panel,
 * a living player, a unit of the blue team.
 */
using Vantrel.ContentBuilder;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.Content;

/// <summary>Content of a new server, in the mod folder as after a download.</summary>
public sealed class SampleTests : IDisposable
{
    private readonly OwnHome _home = new();

    public void Dispose() => _home.Dispose();

    [Fact]
    public async Task The_hill_is_held_in_a_vehicle_built_of_the_parts_of_a_package()
    {
        TypeNames.AddAll(typeof(GameStart).Assembly);
        using (var terminal = new Terminal())
        {
            foreach (string sample in new[] { "CometParts", "HoldTheHill" })
            {
                var packer = new ModPacker(Path.Combine(GamePaths.GameData, "..", "..", "content", "samples", sample), TestHome.NewFolder());
                // Pack returns the problems it met, so an empty list means success, and only then
                // is the file at Result read.
                Assert.Empty(await packer.Pack(terminal));
                _home.Drop(Path.GetFileName(packer.Result), File.ReadAllBytes(packer.Result));
            }
        }

        (string file, byte[] design) = SampleShelf.Pack(SampleDesigns.Guardsman());
        _home.Drop(file, design);

        using HeadlessGame game = OwnHome.Start();
        // Single throws when the mod is not listed or is listed twice, so this also proves that
        // the game found the package.
        GameModeManager.Instance.StartGameMode(new LuaGameMode { GameMode = LuaScriptableModManager.Instance.gameModeModList.Single(static mode => mode.modName == "Hold the hill") });
        game.RunUntil(static () => BattleSteps.IsShown(UDocUIEnum.VEHICLE_PICK_PANEL) && !AssetBundleManager.IsLoadingScene, atMostSeconds: 60);
        VehiclePickEvent.Raise(VehicleInfoManager.Instance.GetVehicleInfoByName("Guardsman", checkKey: true));
        game.RunUntil(static () => BattleSteps.Players.Exists(static player => player.IsAlive), atMostSeconds: 30);
        Assert.Equal("Guardsman", BattleSteps.Player.Vehicle!.VehicleName);

        game.RunUntil(static () => Scene.Collect<BaseInitSystem>().Exists(static unit => unit.IsLoaded && unit.OwnerTeam == TeamManager.Team.blue), atMostSeconds: 30);
        Assert.Empty(game.Errors);
    }
}
