/*
 * Queues one made-up battle result per vehicle, then opens the reward map once and walks through
 * that queue, saving a picture under the vehicle's ID and pressing the next button. Both loops go
 * through the same array, so the second one expects the rewards to appear in the order in which
 * the first one queued them.
 */
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests;

namespace Vantrel.Bench.Screens;

/// <summary>Shows the reward screen of a battle for vehicles of different kinds and sizes.</summary>
internal sealed class RewardPictures : PictureTour
{
    public override string Name => "reward-pictures";
    public override string Summary => $"pictures of what a battle has brought, for all kinds of vehicles ({CommonOptions}, --vehicles t34_85,s100)";

    protected override async Task Show(Options options)
    {
        string[] vehicles = (options.Text("--vehicles") ?? "t34_85,bt7,osa,kestrel,bastion,s100,elco80,pr1124,brandt,bf109g,ju88,mi24").Split(',');
        foreach (string vehicle in vehicles)
        {
            GarageManager.Instance.LoadVehicle(TestField.Info(vehicle));
            // The result below is built from the vehicle in the garage, so that vehicle must be
            // loaded before it is read.
            await Until(static () => GarageManager.Instance.GetVehicle() is { IsLoaded: true });
            var end = new BattleTemporarilyResult(GarageManager.Instance.GetVehicle()!);
            BattleRewardData.battleRewardQueue.Enqueue(new BattleRewardData(new BattleResult(vehicle) { damageList = [12_000, 345] }, end));
        }

        GarageManager.Instance.LeaveGarage();
        MapDataManager.Instance.LoadBattleRewardMap(null);
        foreach (string vehicle in vehicles)
        {
            // Comparing the ID keeps the previous vehicle, which may still be on stage after the
            // button press, out of this picture.
            await Until(() => OnStage()?.VehicleInfo?.GetLoadGUID() == vehicle);
            await Frame.Delay(3);
            await Keep(vehicle);
            Press(((BattleRewardPanel_UIViewResource)GameWorldRunner.World!.Entities.Values.Select(static entity => entity.Get<BattleRewardUICtrl>()).OfType<BattleRewardUICtrl>().Single().ViewResource).next);
        }
    }

    private static BaseInitSystem? OnStage() => Scene.Collect<BaseInitSystem>().Find(static unit => unit.IsLoaded);
}
