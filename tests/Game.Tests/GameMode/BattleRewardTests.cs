using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.GameMode;

public sealed class BattleRewardTests : IDisposable
{
    private readonly Battlefield _field = new();

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Each_vehicle_of_the_battle_is_shown_and_gives_way_to_the_next()
    {
        bool stands = false;
        _ = AssetBundleManager.AsyncLoadScene(MapDataManager.Instance.BattleRewardMapData, () => stands = true);
        _field.Game.RunUntil(() => stands && !AssetBundleManager.IsLoadingScene, atMostSeconds: 30);
        _field.Game.Run(0.1f);

        BaseInitSystem first = Show(Battlefield.AnyTank.GetLoadGUID())!;
        _field.Game.RunUntil(() => first.IsLoaded, atMostSeconds: 30);
        _field.Game.Run(2);
        Assert.Equal(InstanceNetType.BattleReward, first.InstanceNetType);
        Assert.InRange(first.GetPosition().Length(), 0, 0.3f);

        BaseInitSystem second = Show(Battlefield.AnyTank.GetLoadGUID())!;
        Assert.NotSame(first, second);
        Assert.Null(Show("unknown"));
    }

    /// <summary>What stands on the stage after that.</summary>
    private BaseInitSystem? Show(string vehicleGuid)
    {
        SceneObject driven = Scene.Create("Driven");
        BattleRewardSpawnVehicleEvent request = RecyclableVtrEvent.Get<BattleRewardSpawnVehicleEvent>();
        request.Data = new BattleRewardData(new BattleResult(vehicleGuid), new BattleTemporarilyResult(driven.Add<VehicleInitSystem>()) { isCalculateRewards = false });
        driven.Destroy();
        VtrEventManager.DispatchEvent(request);
        _field.Game.Run(0.1f);
        var units = new List<BaseInitSystem>();
        Scene.Collect(units);
        return units.SingleOrDefault();
    }
}
