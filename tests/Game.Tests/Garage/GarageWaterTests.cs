/*
 * Checks that the garage treats water rightly: boats float where its map has sea, and tanks stand
 * on the ground. Both tests set up an own home and a running garage, add a selected entry to the
 * list of garage maps, reload the garage scene and wait for the vehicle before they look at
 * anything. The second test goes on from the garage into a battle on a map without sea, where
 * boats drop out of the list of driveable vehicles.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.Assets;
using Xunit;

namespace Vantrel.Tests.Garage;

public sealed class GarageWaterTests
{
    [Theory]
    [InlineData("garage", 0)]
    [InlineData("quay", 1)]
    public void Boats_float_and_tanks_stay_dry(string map, int parked)
    {
        // Comes before the game so that it is disposed after it: using declarations are released
        // in reverse order.
        using var home = new OwnHome();
        using HeadlessGame game = GarageVisit.Begin();
        CommonDataManager.Instance.GetGarageMapInfoList().Add(new() { mapGuid = map, isSelected = true, isPhysics = true });
        game.RunUntilCompleted(GarageManager.Instance.AsyncReloadScene());
        GarageVisit.WaitForVehicle(game);
        foreach (string guid in (string[])["s100", "pr1124"])
        {
            BaseInitSystem boat = game.Show(guid);
            game.Run(4);
            // The difference is positive when the boat's origin lies below the surface, so the
            // origin may be up to 0.5 above the water or 4 below it.
            Assert.InRange(OceanManager.Instance.GetSeaLevel() - boat.GetPosition().Y, -0.5f, 4);
            // The height of the turned up-vector is the cosine of the tilt; 0.98 allows about 11
            // degrees.
            Assert.True(Vector3.Transform(Vector3.UnitY, boat.GetRotation()).Y > 0.98f);

            // A change of the garage's settings leaves the boat afloat.
            float afloat = boat.GetPosition().Y;
            GarageManager.Instance.SnapToStartPosition();
            Assert.InRange(boat.GetPosition().Y - afloat, -0.3f, 0.3f);
        }

        Assert.InRange(game.Show("tiger_e").GetPosition().Y, -0.3f, 0.5f);
        // Counts the vehicle on show plus those parked by the map, so the quay must have 2. It
        // also fails if a boat shown earlier was left behind.
        Assert.Equal(1 + parked, Scene.Collect<VehicleInitSystem>().Count);
        Assert.Empty(game.Errors);
    }

    /// <summary>A garage on any map lists boats, since queues and bans use the same list, for battles on all maps.</summary>
    [Fact]
    public void A_garage_without_sea_offers_boats_until_a_battle_begins_there()
    {
        using var home = new OwnHome();
        using HeadlessGame game = GarageVisit.Begin();
        CommonDataManager.Instance.GetGarageMapInfoList().Add(new() { mapGuid = "proving-ground", isSelected = true });
        game.RunUntilCompleted(GarageManager.Instance.AsyncReloadScene());
        GarageVisit.WaitForVehicle(game);
        Assert.Equal(game.Show("s100").VehicleInfo, GarageManager.Instance.GetVehicleList().Find(static vehicle => vehicle.GetLoadGUID() == "s100"));

        GameModeManager.Instance.StartGameMode(new PlayFieldGameMode());
        Assert.True(AreBoatsOffered());
        GameModeManager.Instance.LoadBattleScene(MapDataManager.Instance.GetMapDataByGuid("proving-ground"), null);
        // The list changes only while the battle scene loads, so the test waits for it instead of
        // asserting at once.
        game.RunUntil(static () => !AreBoatsOffered(), atMostSeconds: 60);
        Assert.Empty(game.Errors);

        static bool AreBoatsOffered() => VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: true).Exists(BotVehiclePicker.IsBoat);
    }
}
