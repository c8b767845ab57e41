/*
 * Puts a howitzer into a valley and moves its view from above to the highest ridge nearby, to
 * check that the camera rises with the terrain. The ridge is found by sampling ground heights with
 * GroundAt, which also sets the vehicle down.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;
using Xunit;

namespace Vantrel.Tests.Cameras;

public sealed class MountainViewTests
{
    [Fact]
    public void A_howitzer_in_the_valley_looks_down_on_the_highest_ridge_in_its_reach()
    {
        using var field = new Battlefield();
        field.Enter(new PlainMode(), "winter-pass");
        // Set before the vehicle is created, so that no intro flight delays its camera.
        CommonDataManager.Instance.GetMiscSetting().isIntroCameraEnabled = false.ToOption();
        Vector3 start = PointManager.Instance.GetSpawnZones(TeamManager.Team.red, ESpawnPointType.OnGround)[0].Center;
        VehicleInitSystem howitzer = CreateVehicleUtility.CreateTankPlayer(TestField.Info("hummel"), GroundAt(start) + Vector3.UnitY, Quaternion.Identity);
        field.Game.RunUntil(() => howitzer.vehicleComponents.playerCamera is not null, atMostSeconds: 10);
        field.Game.Run(1);

        // A grid with steps of 20 from -600 to 600, cut down to a circle of 600 around the start.
        Vector3 ridge = Enumerable.Range(-30, 61).SelectMany(x => Enumerable.Range(-30, 61).Select(z => new Vector3(x, 0, z) * 20))
            .Where(static way => way.Length() < 600).Select(way => GroundAt(start + way)).MaxBy(static ground => ground.Y);
        Assert.InRange(ridge.Y - start.Y, 60, 2000);

        VehicleCameraPlugin view = howitzer.vehicleComponents.playerCamera!;
        // The cast below needs this view to be the current module. It receives the ridge with the
        // height of the valley, so the camera must find the ground itself: on a ridge 100 higher,
        // start.Y + 90 would lie 10 below the top.
        howitzer.Entity!.Get<SPGAimComponent>()!.ToggleGodView();
        ((GodViewCameraController)view.GetCurrentCameraModule()!).UpdatePos(ridge with { Y = start.Y });
        field.Game.Run(3);
        Assert.InRange(Vector3.Distance(ridge + Vector3.UnitY * 90, view.CameraTransform.Position), 0, 2);
    }

    /// <summary>
    /// Searches from a height of 3000 down to -1000 and returns the place unchanged if there is no
    /// ground.
    /// </summary>
    private static Vector3 GroundAt(Vector3 place) =>
        Physics.Raycast(place with { Y = 3000 }, -Vector3.UnitY, out RayHit hit, 4000, SceneLayers.EnvironmentMasks) ? hit.Point : place;
}
