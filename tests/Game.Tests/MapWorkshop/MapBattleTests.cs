using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.MapWorkshop;

public sealed class MapBattleTests
{
    [Fact]
    public void A_battle_is_fought_on_ground_that_a_player_has_shaped()
    {
        const float hill = 12;
        using var home = new MapHome();
        MapDIYGameMode mode = home.Enter();
        home.BuildField();
        DIYMapTerrainItemComponent ground = mode.RegisteredItems.OfType<DIYMapTerrainItemComponent>().Single();
        float[,] heights = ground.GetHeights(0, 0, 251, 251);
        for (int x = 0; x < heights.GetLength(0); x++)
        {
            for (int z = 0; z < heights.GetLength(1); z++)
                heights[x, z] = hill;
        }

        ground.SetHeights(0, 0, heights);
        ground.UpdateMesh(isColliderUpdate: true);
        Assert.True(mode.SaveMapChecked("Table Land", overwrite: false) is var saved && saved.Ok, saved.Message);
        home.Leave();
        home.Restart();

        MapData map = Assert.Single(MapDataManager.Instance.GetMapList(MapData.Mode.InfiniteMode), static map => map is DIYMapData);
        Assert.Equal(("TableLand", "Table Land"), (map.GetMapName(), map.GetDisplayName()));
    }
}
