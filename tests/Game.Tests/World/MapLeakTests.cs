using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.World.Weather;
using Xunit;

namespace Vantrel.Tests.World;

/// <summary>Only rendered resources are uploaded, so the maps are really rendered, into a few pixels.</summary>
public sealed class MapLeakTests : IDisposable
{
    private readonly DrawnBattle _battle = new(new Int2(48, 27), "proving-ground");

    public void Dispose() => _battle.Dispose();

    [Fact]
    public void A_second_round_over_all_maps_leaves_as_many_textures_meshes_and_handles_as_the_first()
    {
        CommonDataManager.Instance.GetBaseGraphic().isTerrainDeform = EToggleOption.opened;
        (int Textures, int Meshes, int Handles) first = Round();
        Assert.True(first is { Textures: > 0, Meshes: > 0, Handles: > 0 });
        Assert.Equal(first, Round());
        Assert.Empty(_battle.Game.Errors);
    }

    private (int Textures, int Meshes, int Handles) Round()
    {
        foreach (MapData map in MapDataManager.Instance.GetMapList(MapData.Mode.HostRandom).ToArray())
        {
            _battle.MoveOnTo(map.GetGuid());
            Ravage();
        }

        GraphicsDevice device = _battle.Pipeline.Device;
        device.Collect();
        return (device.TextureCount, device.MeshCount, AssetSys.Metrics!.ActiveAssetHandles);
    }

    /// <summary>
    /// Creates what a battle may add to its map: a vehicle, a crater, a ruin, debris, ripples on the water, and a storm.
    /// </summary>
    private void Ravage()
    {
        List<Building> buildings = Scene.Collect<Building>();
        Building? barn = buildings.Find(static building => building.isCollapseData);
        Vector3 place = barn?.Transform.Position ?? DrawnBattle.OnGround(0, 0);

        // Park close to the camera: a vehicle farther away might be rendered in one round and not in the other.
        _battle.Park(DrawnBattle.OnGround(place.X - 15, place.Z - 15), heading: 0);
        barn?.ShowPhysicModel().Forget("A barn");
        buildings.Find(static building => building.DestroyType == BuildingDestroyType.ByModelReplace)?.ShowCollapseModel();
        Scene.Collect<TerrainManager>().ForEach(ground => ground.DestroyTerrain(place, 6));
        OceanManager.Instance.CreateInteractWave(place, WaveInteractParameter.Large);
        _battle.Unseen(static game => game.Run(0.3f));
        _battle.Look(place + new Vector3(-30, 15, -30), place);
        _battle.Draw(frames: 1);
        _battle.Show(WeatherAPI.Storm);
    }
}
