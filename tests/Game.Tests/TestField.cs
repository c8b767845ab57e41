using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Tests;

/// <summary>The whole game with a flat field in it, to put vehicles on.</summary>
public sealed class TestField : IDisposable
{
    private const float Lift = 0.3f;

    public TestField(ulong seed = 1, GraphicsDevice? device = null)
    {
        Game = HeadlessGame.Start(seed, device: device);
        Game.RunUntil(() => Roster.All.Length >= Roster.Count, atMostSeconds: 30);
        SceneObject ground = Scene.Create("Ground");
        ground.Layer = SceneLayers.TerrainLayer;
        ground.Transform.Position = new Vector3(0, -1, 0);
        ground.Add<BoxCollider>(box => box.Size = new Vector3(2000, 2, 2000));
    }

    public HeadlessGame Game { get; }

    public static VehicleInfo Info(string guid) =>
        VehicleInfoManager.Instance.GetVehicleInfoByGuid(guid, checkKey: true) ?? throw new ArgumentException($"There is no vehicle '{guid}'.");

    /// <summary>Puts a vehicle of a bot or of the player on the field, and waits while it loads.</summary>
    public VehicleInitSystem Spawn(string guid, Vector3 at = default, TeamManager.Team team = TeamManager.Team.blue, bool isPlayer = false)
    {
        at.Y += Lift;
        VehicleInitSystem tank = isPlayer
            ? CreateVehicleUtility.CreateTankPlayer(Info(guid), at, Quaternion.Identity)
            : CreateVehicleUtility.CreateTankBot(Info(guid), at, Quaternion.Identity, team, isIdle: true);
        Game.RunUntil(() => tank.IsLoaded || tank.IsGone, atMostSeconds: 10);
        return tank;
    }

    public void Dispose()
    {
        // Removes the test's own listeners.
        foreach (VehicleEvent told in (VehicleEvent[])[GameEventManager.OnNewVehicleSpawned, GameEventManager.OnNewVehicleDestroyed, GameEventManager.OnNewVehicleRemoved])
            told.RemoveAllListeners();
        LocalPlayerController.Shutdown();
        Game.Dispose();
    }
}
