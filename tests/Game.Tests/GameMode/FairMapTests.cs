/*
 * Enters each configured war zone map and compares what the two sides get from it. For both homes
 * it sums the distances to the capture zones and lists the kinds of pads that can be driven to on
 * the side away from the enemy. The figures are gathered while the map is loaded and asserted
 * after leaving it.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests.GameMode;

/// <summary>Checks that no map of the war zone favours a side.</summary>
public sealed class FairMapTests : ModeTests
{
    /// <summary>
    /// The order fixes the indices below: 0 is red and 1 is blue.
    /// </summary>
    private static readonly TeamManager.Team[] Sides = [TeamManager.Team.red, TeamManager.Team.blue];

    [Fact]
    public void Both_sides_have_as_far_to_the_war_zones_and_can_drive_to_pads_behind_their_start()
    {
        Assert.All(ConfigAPI.GetWarZoneConfigs(), config =>
        {
            Field.Enter(new PlainMode(), config.mapGuid);
            List<PointFunctions> pads = Scene.Collect<PointFunctions>();
            Vector3[] homes = [.. Sides.Select(HomeOf)];
            float[] ways = [.. homes.Select(home => config.captureZones.Sum(zone => Vector3.Distance(home, zone.zoneCapturePoint.position)))];
            // Computed here because the pads' positions and the navigation mesh belong to the
            // loaded map.
            string[] served = [PadsBehind(homes[0], homes[1]), PadsBehind(homes[1], homes[0])];
            Field.Leave();

            // Sums of 1000 and 1050 m give 0.95 and pass; 1000 and 1200 m give 0.83 and fail.
            Assert.InRange(ways[0] / ways[1], 0.9f, 1.1f);
            Assert.Equal(["SupplyAmmo, RepairTank", "SupplyAmmo, RepairTank"], served);

            string PadsBehind(Vector3 home, Vector3 enemy) => string.Join(", ", pads
                .Where(pad => pad.icon is not null && Vector3.Distance(pad.Transform.Position, enemy) > Vector3.Distance(home, enemy) && CanDrive(home, pad.Transform.Position))
                .Select(static pad => pad.PointFunction).Distinct().Order());
        });
    }

    /// <summary>The middle of a side's spawn points for tanks.</summary>
    private static Vector3 HomeOf(TeamManager.Team side) => PointManager.Instance.GetSpawnZones(side, ESpawnPointType.OnGround)
        .SelectMany(static zone => zone.Points).Aggregate((Sum: Vector3.Zero, Count: 0), static (all, point) => (all.Sum + point.Transform.Position, all.Count + 1), static all => all.Sum / all.Count);

    /// <summary>
    /// Snaps both ends to walkable ground first, with 30 m of tolerance at the start but only 5 m
    /// at the pad. A path that ends short of the goal doesn't count, hence the check for Complete.
    /// </summary>
    private static bool CanDrive(Vector3 from, Vector3 to)
    {
        const int ground = 1 << NavArea.Walkable;
        var way = new NavPath();
        return NavMesh.SamplePosition(from, 30, ground, out NavHit start) && NavMesh.SamplePosition(to, 5, ground, out NavHit end) &&
            NavMesh.CalculatePath(start.Position, end.Position, ground, way) && way.Status == NavPathStatus.Complete;
    }
}
