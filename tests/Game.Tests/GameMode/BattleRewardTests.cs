/*
 * Tests the screens that show a player's vehicles and figures after a battle, up to the return to
 * the garage. Reward builds the data of one vehicle, Open queues them and loads the reward scene,
 * and OnStage finds the vehicle on show. Tests then click or press keys, run the game so that
 * vehicles can load, and compare view and scene. The queue is static and outlives a test, which is
 * why Open empties it first.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.Data;
using Vantrel.Engine;
using Vantrel.Tests.Garage;
using Vantrel.Tests.UI.Framework;
using Vantrel.Tests.Workshop;
using Xunit;

namespace Vantrel.Tests.GameMode;

public sealed class BattleRewardTests : IDisposable
{
    private readonly Battlefield _field = new();

    private HeadlessGame Game => _field.Game;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void Each_vehicle_of_the_battle_is_shown_with_its_figures_and_gives_way_to_the_next()
    {
        // Set before the scene opens, so that the vehicle is painted with it when it is built; the
        // keyword check below relies on this.
        AchievementManager.Instance.GetVehicleCamoData(TestField.Info("is3").GetVehicleName()).springCamo = "Splinter";
        BattleRewardData first = Reward("is3", damage: [12_000, 345]), second = Reward("t34_85", damage: [7]);
        BattleRewardPanel_UIViewResource view = Open(first, second, Reward("unknown", damage: []));
        // Damage is the sum of the list and hits are its length: 12,000 + 345 = 12,345 from 2
        // entries.
        Assert.Equal(("1/3", 1 / 3.0, "12,345", "2"), (view.count.Text, view.loadingProgress.Value, view.damage.Text, view.hit.Text));
        Game.Run(2);
        Assert.Equal((InstanceNetType.BattleReward, view.vehicleName.Text), (OnStage()!.InstanceNetType, OnStage()!.VehicleInfo!.GetDisplayName()));
        Assert.InRange(OnStage()!.GetPosition().Length(), 0, 0.3f);
        Assert.True(OnStage()!.Paint().HasKeyword("_KEYWORD_ENABLE_CAMO"));

        // The costs stay open for the next reward, and the back key works like the button.
        Assert.False(Game.IsSeen(view.repair));
        Game.Click(view.incomeDetail);
        Game.Press(Key.Escape);
        Game.WaitForReward();
        Assert.True(Game.IsSeen(view.repair));
        Assert.Equal(("2/3", $"{second.repairCost:N0}", "t34_85"), (view.count.Text, view.repair.Text, OnStage()!.VehicleInfo!.GetLoadGUID()));

        // Only the reward on show may change the figures.
        second.coin = 1500;
        second.onRewardAuthed.Invoke();
        Assert.Equal("1,500", view.coin.Text);
        Game.Click(view.next);
        Game.Run(0.1f);
        // The second reward is no longer on show, so its 1,500 must not replace the 0 of the
        // third.
        second.onRewardAuthed.Invoke();
        Assert.Equal(("3/3", "", "0"), (view.count.Text, view.vehicleName.Text, view.coin.Text));
        Assert.Null(OnStage());

        Assert.Equal(1, Game.GoOnToGarage());
        Assert.Empty(Game.Errors);
    }

    /// <summary>
    /// The error is expected here, and waiting for it shows that loading has really failed. After
    /// that the loading mask must be gone, or it would cover the button to the next vehicle.
    /// </summary>
    [Fact]
    public void A_vehicle_that_cannot_be_put_together_keeps_nobody_from_the_next()
    {
        BattleRewardPanel_UIViewResource view = Open(Reward(new VehicleInfo { vehicleName = "Ghost", assetGuid = "ghost" }, "ghost", damage: []), Reward("t34_85", damage: []));
        Game.RunUntil(() => Game.Errors.Count > 0, atMostSeconds: 10);
        Game.Run(1);
        Assert.False(Game.IsSeen(Game.View<GameMainOverlay_ViewBinding>().LoadingMask));
        Game.Click(view.next);
        Game.RunUntil(() => OnStage() is { IsLoaded: true }, atMostSeconds: 20);
        Assert.Equal(1, Game.GoOnToGarage());
    }

    [Fact]
    public void A_friends_tank_is_shown_though_it_has_left_with_the_room()
    {
        DIYUserDefined design = DesignBuilder.Tank("t34_85").Design;
        // The vehicle is handed over ready-made instead of being looked up by its GUID, so the
        // screen has to work from the data in the reward.
        BattleRewardPanel_UIViewResource view = Open(Reward(VehicleInfoManager.CreateDIYVehicleInfoFromDefine(design), design.guid, damage: []));
        Game.Run(2);
        Assert.Equal((design.definedName, design.definedName), (view.vehicleName.Text, OnStage()?.VehicleName));
        Game.GoOnToGarage();
    }

    /// <summary>In a room, a guest plays by the host's damage rules, which may differ from his own.</summary>
    [Theory]
    [InlineData(EDamageMode.ModuleBased)]
    [InlineData(EDamageMode.HealthBased)]
    public void The_switch_shows_the_modules_as_the_battle_left_them(EDamageMode ownRules)
    {
        GameDataManager.DamageMode = EDamageMode.ModuleBased;
        VehicleInitSystem driven = CreateVehicleUtility.CreateTankBot(TestField.Info("t34_85"), default, Quaternion.Identity, TeamManager.Team.red, isIdle: true);
        Game.RunUntil(() => driven.IsLoaded, atMostSeconds: 10);
        InternalModule rack = driven.referenceManager!.InternalModules.Last(static module => module._isAmmoShell);
        // The stage shows another vehicle built anew, so the broken module is recognised by its
        // index and not by reference.
        long broken = rack.GetIndex();
        rack.Component!.CurrentHitPoint = 0;
        // Taken after the module is broken and before the rules change, so it holds the state as
        // the battle left it.
        var end = new BattleTemporarilyResult(driven);
        GameDataManager.DamageMode = ownRules;
        BattleRewardPanel_UIViewResource view = Open(new BattleRewardData(new BattleResult("t34_85"), end));
        Assert.False(XRayLayerVisibility.IsXRayLayerVisible);

        Game.Click(view.displayModule);
        Game.Run(1);
        Assert.True(XRayLayerVisibility.IsXRayLayerVisible && CommonDataManager.Instance.GetMiscSetting().isDisplayDamagedModule.ToBool());
        // Exactly one module may be drawn as damaged. Entries without a module drop out, as
        // comparing null with a state gives false.
        Assert.Equal([broken], BaseModuleDisplayManager.GetFor(OnStage())!.DrawEntries
            .Where(static part => part.module?.Component!.GetModuleState() > InternalModuleState.Good).Select(static part => part.module!.GetIndex()));
        // The empty ammunition module is for display and must not destroy the vehicle on stage,
        // under either set of rules.
        Assert.False(OnStage()!.IsDestroyed);

        Game.GoOnToGarage();
        Assert.False(XRayLayerVisibility.IsXRayLayerVisible);
        Assert.Empty(Game.Errors);
    }

    [Fact]
    public void Mechs_boats_and_aircraft_are_seen_whole_between_title_and_figures_and_stay_there()
    {
        BattleRewardPanel_UIViewResource view = Open(Reward("bastion", damage: []), Reward("s100", damage: []), Reward("mi24", damage: []));
        Camera camera = Scene.Collect<BattleRewardSceneBehavior>()[0].mainCameraObject!.Get<Camera>()!;
        for (int vehicle = 0; vehicle < 3; vehicle++)
        {
            Game.RunUntil(() => OnStage() is { IsLoaded: true }, atMostSeconds: 20);
            // Five more seconds give a vehicle time to fall, drift or fly off before its place is
            // checked.
            Game.Run(5);
            Assert.All(OnStage()!.GetRigidbody()!.Object.Collect<MeshRenderer>(), part =>
            {
                // Dividing by the picture's size gives fractions from 0 to 1, so the limits hold
                // at any resolution: x = 960 of 1,920 pixels is 0.5. Depth is divided by 1 and not
                // used.
                Vector3 place = camera.WorldToScreen(part.Bounds.Center) / new Vector3(camera.PixelSize.X, camera.PixelSize.Y, 1);
                Assert.InRange(place.X, 0.2f, 0.8f);
                Assert.InRange(place.Y, 0.05f, 0.86f);
            });
            Game.Click(view.next);
        }

        Assert.Empty(Game.Errors);
    }

    /// <summary>
    /// Five presses are more than the three rewards need. GoOnToGarage then gives 0, where tests
    /// that stop at the last reward get 1.
    /// </summary>
    [Fact]
    public void The_back_key_may_be_hammered()
    {
        Open(Reward("is3", damage: []), Reward("t34_85", damage: []), Reward("unknown", damage: []));
        for (int press = 0; press < 5; press++)
            Game.Press(Key.Escape);

        Assert.Equal(0, Game.GoOnToGarage());
        GarageVisit.WaitForVehicle(Game);
        // OnStage throws if there are two vehicles, so this also proves that no reward vehicle was
        // left behind in the garage.
        Assert.Same(GarageManager.Instance.GetVehicle(), OnStage());
        Assert.False(Game.IsSeen(Game.View<GameMainOverlay_ViewBinding>().LoadingMask));
        Assert.Empty(Game.Errors);
    }

    private static BattleRewardData Reward(string vehicleGuid, List<int> damage) =>
        Reward(VehicleInfoManager.Instance.GetVehicleInfoByGuid(vehicleGuid, checkKey: true), vehicleGuid, damage);

    /// <summary>
    /// The scene object is destroyed before the unit is added, so the result comes from a unit that
    /// no longer stands in the scene and OnStage is not meant to meet it. The vehicle may be null,
    /// for a GUID that is not known.
    /// </summary>
    private static BattleRewardData Reward(VehicleInfo? vehicle, string vehicleGuid, List<int> damage)
    {
        SceneObject place = Scene.Create("Driven");
        place.Destroy();
        var driven = place.Add<VehicleInitSystem>();
        driven.VehicleInfo = vehicle;
        return new BattleRewardData(new BattleResult(vehicleGuid) { damageList = damage }, new BattleTemporarilyResult(driven) { isCalculateRewards = true });
    }

    private BattleRewardPanel_UIViewResource Open(params BattleRewardData[] rewards)
    {
        BattleRewardData.battleRewardQueue.Clear();
        // Queued before the scene loads and in the order given, so the first argument is shown
        // first.
        Array.ForEach(rewards, BattleRewardData.battleRewardQueue.Enqueue);
        MapDataManager.Instance.LoadBattleRewardMap(null);
        return Game.WaitForReward();
    }

    /// <summary>
    /// Gives null for an empty stage and throws for more than one unit, so each use also checks
    /// that the previous vehicle has gone.
    /// </summary>
    private static BaseInitSystem? OnStage() => Scene.Collect<BaseInitSystem>().SingleOrDefault();
}
