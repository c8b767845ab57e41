/*
 * Loads a map without battle rewards and, once it is loaded, puts up the player's tank and a few
 * idle bots. OnStartNode passes PutUpTanks as a callback, because OnGround needs the map's
 * colliders to find the height.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Bench.Drive;

/// <summary>A battle without rules: one tank for the player, and a few that stand still.</summary>
public sealed class TestDrive : BaseGameMode
{
    private const string Map = "river-valley";
    private const string Tank = "panther_g";
    private static readonly string[] Targets = ["t34_85", "is3", "su100"];
    private static readonly Vector3 Start = new(0, 0, -120);

    public override bool IsOfflineMode() => true;
    public override bool HasBattleReward() => false;

    public override void OnStartNode()
    {
        base.OnStartNode();
        GameModeManager.Instance.LoadBattleScene(MapDataManager.Instance.GetMapDataByGuid(Map), PutUpTanks);
    }

    private static void PutUpTanks()
    {
        OfflineMainBattlePlayer player = BattlePlayerManager.Instance.CreateOfflineMainPlayer(BattlePlayerManager.MainPlayerUid, info: null);
        GameModeManager.Instance.AddBattlePlayer(player);
        player.CreateVehicle(Vehicle(Tank), OnGround(Start), Quaternion.Identity);
        for (int i = 0; i < Targets.Length; i++)
        {
            // Relative to the start, the targets stand at X -4, 8 and 20 and Z 45, 60 and 75, so
            // each is farther away than the last.
            Vector3 place = Start + new Vector3(i * 12 - 4, 0, 45 + i * 15);
            CreateVehicleUtility.CreateLocalBot(Vehicle(Targets[i]), OnGround(place), Turn.Euler(0, 120 + i * 40, 0), TeamManager.Team.blue, isKeepWreckage: true, isIdle: true);
        }
    }

    private static VehicleInfo Vehicle(string guid) => VehicleInfoManager.Instance.GetVehicleInfoByGuid(guid, checkKey: true)!;

    /// <summary>
    /// Casts from a height of 500 down to -500 and returns a point half a unit above the hit, so
    /// that a tank does not start inside the ground. Without a hit the place comes back unchanged.
    /// </summary>
    private static Vector3 OnGround(Vector3 place) =>
        Physics.Raycast(place with { Y = 500 }, -Vector3.UnitY, out RayHit hit, 1000, SceneLayers.NonWaterEnvironmentMasks) ? hit.Point + Vector3.UnitY * 0.5f : place;
}
