using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>Puts bots on the field when the player asks for them, and takes them off again. While it runs, the panel for that is open.</summary>
/// <param name="showSwitchVehicle">The panel lets the player take another vehicle.</param>
public sealed class BotSpawnPlugin(bool showSwitchVehicle) : GameModePlugin
{
    /// <summary>In metres: how far from a place the ways may lie, and how far around the player bots appear by chance.</summary>
    private const float SnapDistance = 15;
    private const int RingTries = 4, MinRingRadius = 250, MaxRingRadius = 800;

    /// <summary>In metres: so far ahead of the player bots appear where there are no ways at all.</summary>
    private const float NoNavMeshDistance = 60;

    private static int _nextUid = 2001;

    private readonly List<OfflineBotBattlePlayer> _spawnedBots = [];

    public static bool ShowSwitchVehicle { get; private set; } = true;

    /// <summary>The oldest first. A bot leaves with its vehicle's death.</summary>
    public IReadOnlyList<OfflineBotBattlePlayer> SpawnedBots => _spawnedBots;

    /// <summary>The areas of the ways on which it can stand.</summary>
    public static int GetAreaMask(VehicleInfo vehicleInfo) => 1 << (IsShip(vehicleInfo) ? NavArea.Water : NavArea.Walkable);

    /// <summary>What chance may draw. Aircraft would begin far above, and the player would see nothing come.</summary>
    public static List<VehicleInfo> Candidates =>
        VehicleInfoManager.Instance.GetFilteredBotVehicles(int.MinValue, int.MaxValue, allowArtillery: true, VehicleInfo.Type.Ground);

    /// <summary>Any vehicle that can go somewhere from there: on a coast neither boats on a meadow nor tanks in the sea.</summary>
    public static VehicleInfo? PickFor(Vector3 position)
    {
        bool hasWater = HasWay(NavArea.Water), hasLand = !hasWater || HasWay(NavArea.Walkable);
        return BotVehiclePicker.Pick(Candidates.FindAll(vehicle => IsShip(vehicle) ? hasWater : hasLand), null);

        bool HasWay(int area) => NavMesh.SamplePosition(position, SnapDistance, 1 << area, out _);
    }

    /// <summary>Exactly there. Its vehicle stands ready some frames later.</summary>
    /// <param name="aiAttack">Or else it is a target that does nothing.</param>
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

    /// <summary>On the ways near a place, and clear of other units. Aircraft begin above it.</summary>
    public OfflineBotBattlePlayer SpawnBotNear(VehicleInfo vehicleInfo, Vector3 anchor, Quaternion rotation, TeamManager.Team team, bool aiAttack)
    {
        (Vector3 position, Quaternion lean) = SpawnPlacement.FindNear(vehicleInfo, anchor, SnapDistance);
        return SpawnBotAt(vehicleInfo, position, lean * rotation, team, aiAttack);
    }

    /// <summary>Somewhere around the player, or failing that where bots patrol or before his eyes.</summary>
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

    /// <summary>Once only: afterwards the player is back in its pool, with the uid of somebody else.</summary>
    private void Drop(OfflineBotBattlePlayer bot)
    {
        if (_spawnedBots.Remove(bot))
            GameModeManager.Instance.RemoveBattlePlayer(bot.Uid);
    }
}
