using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>Spawns bots when the player asks for them, and removes them again. The panel for that is open while the plugin runs.</summary>
/// <param name="showSwitchVehicle">True if the panel also lets the player take another vehicle.</param>
public sealed class BotSpawnPlugin(bool showSwitchVehicle) : GameModePlugin
{
    /// <summary>In metres: the largest distance from a position to the navmesh.</summary>
    private const float SnapDistance = 15;
    /// <summary>For random positions around the player: number of tries, and limits of the search radius in metres.</summary>
    private const int RingTries = 4, MinRingRadius = 250, MaxRingRadius = 800;

    /// <summary>In metres: the distance ahead of the player at which bots spawn if no better position is found.</summary>
    private const float NoNavMeshDistance = 60;

    private static int _nextUid = 2001;

    private readonly List<OfflineBotBattlePlayer> _spawnedBots = [];

    public static bool ShowSwitchVehicle { get; private set; } = true;

    /// <summary>The bots on the field, oldest first. A bot is removed when its vehicle is destroyed.</summary>
    public IReadOnlyList<OfflineBotBattlePlayer> SpawnedBots => _spawnedBots;

    /// <summary>Mask of the navmesh areas that the vehicle can use.</summary>
    public static int GetAreaMask(VehicleInfo vehicleInfo) => 1 << (IsShip(vehicleInfo) ? NavArea.Water : NavArea.Walkable);

    /// <summary>Vehicles for random bots. No aircraft: these begin far above, where the player would not see them.</summary>
    public static List<VehicleInfo> Candidates =>
        VehicleInfoManager.Instance.GetFilteredBotVehicles(int.MinValue, int.MaxValue, allowArtillery: true, VehicleInfo.Type.Ground);

    /// <summary>
    /// A random vehicle for this position: a boat only if there is water nearby, another vehicle unless there is only water.
    /// </summary>
    public static VehicleInfo? PickFor(Vector3 position)
    {
        bool hasWater = HasWay(NavArea.Water), hasLand = !hasWater || HasWay(NavArea.Walkable);
        return BotVehiclePicker.Pick(Candidates.FindAll(vehicle => IsShip(vehicle) ? hasWater : hasLand), null);

        bool HasWay(int area) => NavMesh.SamplePosition(position, SnapDistance, 1 << area, out _);
    }

    /// <summary>Spawns a bot exactly at this position, or an aircraft above it. The vehicle is ready some frames later.</summary>
    /// <param name="aiAttack">False for a practice target, which never fights.</param>
    public OfflineBotBattlePlayer SpawnBotAt(VehicleInfo vehicleInfo, Vector3 position, Quaternion rotation, TeamManager.Team team, bool aiAttack)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(_nextUid++, BattlePlayerManager.GetRandomBotName(), null);
        (bot.BotTeam, bot.IsIdle) = (team, !aiAttack);
        GameModeManager.Instance.AddBattlePlayer(bot);
        _spawnedBots.Add(bot);
        bot.OnVehicleDestroyed.AddListener(() => Drop(bot));
        bot.CreateVehicle(vehicleInfo, position, rotation);
        return bot;
    }

    /// <summary>Spawns a bot near a position, if possible on the navmesh and clear of other units. Aircraft begin above the position.</summary>
    public OfflineBotBattlePlayer SpawnBotNear(VehicleInfo vehicleInfo, Vector3 anchor, Quaternion rotation, TeamManager.Team team, bool aiAttack)
    {
        (Vector3 position, Quaternion lean) = SpawnPlacement.FindNear(vehicleInfo, anchor, SnapDistance);
        return SpawnBotAt(vehicleInfo, position, lean * rotation, team, aiAttack);
    }

    /// <summary>Spawns a bot at a random position around the player, or else where bots patrol or in front of the player.</summary>
    public OfflineBotBattlePlayer SpawnBotRandomRing(VehicleInfo vehicleInfo, TeamManager.Team team, bool aiAttack) =>
        SpawnBotNear(vehicleInfo, FindRandomPlace(vehicleInfo), Quaternion.Identity, team, aiAttack);

    public bool TryGetBot(BaseInitSystem? vehicle, [NotNullWhen(true)] out OfflineBotBattlePlayer? bot) =>
        (bot = _spawnedBots.Find(spawned => spawned.Vehicle == vehicle)) is not null;

    public void RemoveBot(OfflineBotBattlePlayer bot) => Remove(bot, EDeadActionType.Abandon);

    public void ClearAllBots()
    {
        foreach (OfflineBotBattlePlayer bot in _spawnedBots.ToArray())
            Remove(bot, EDeadActionType.Normal);
    }

    protected override void OnStart()
    {
        ShowSwitchVehicle = showSwitchVehicle;
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.PLAYFIELD_PANEL);
    }

    protected override void OnStop()
    {
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.PLAYFIELD_PANEL);
        ShowSwitchVehicle = true;
    }

    private static bool IsShip(VehicleInfo vehicleInfo) => BotVehiclePicker.IsBoat(vehicleInfo);

    private static Vector3 FindRandomPlace(VehicleInfo vehicleInfo)
    {
        Vector3 centre = BaseInitSystem.MainPlayer!.eyeTransform.position;
        for (int i = 0; i < RingTries; i++)
        {
            Vector2 off = Rand.Game.InCircle() * Rand.Game.Range(MinRingRadius, MaxRingRadius);
            if (NavMesh.SamplePosition(centre + new Vector3(off.X, 0, off.Y), SnapDistance, GetAreaMask(vehicleInfo), out NavHit hit))
                return hit.Position;
        }

        SceneObject[] patrols = PointManager.Instance.GetPatrolPoints(IsShip(vehicleInfo) ? ESpaceType.OnWater : ESpaceType.OnGround);
        return patrols.Length > 0 ? Rand.Game.Pick(patrols).Transform.Position : centre + VectorMath.Horizontal(BaseInitSystem.MainPlayer.eyeTransform.forward) * NoNavMeshDistance;
    }

    private void Remove(OfflineBotBattlePlayer bot, EDeadActionType death)
    {
        if (bot.IsAlive)
            bot.Vehicle!.basePawn!.OnDeadActionCalled(death);
        Drop(bot);
    }

    /// <summary>Removes a bot, once only: afterwards the player object is back in its pool, and its uid may belong to another player.</summary>
    private void Drop(OfflineBotBattlePlayer bot)
    {
        if (_spawnedBots.Remove(bot))
            GameModeManager.Instance.RemoveBattlePlayer(bot.Uid);
    }
}
