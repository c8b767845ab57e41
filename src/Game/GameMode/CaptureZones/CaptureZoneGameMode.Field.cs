using Vantrel.Data;

namespace Vantrel.Core.GameMode;

// The battlefield: its zones and where players spawn.
public sealed partial class CaptureZoneGameMode
{
    private const float OutlineHeight = 5;

    private readonly Dictionary<long, Transform[]> _captureSpawnPointMap = [];

    /// <summary>The outlines of the zones, visible while the player chooses where to spawn.</summary>
    private readonly List<SceneObject> _captureZoneMeshMap = [];
    private bool _isPickBarVisible;

    protected override void InitBotPlayerVehicle(List<AbstractBattlePlayer> bots, List<VehicleInfo> vehicles)
    {
        if (vehicles.Count == 0)
            return;

        // Zones lie on land. Bots in boats could never take one.
        vehicles = BotVehiclePicker.PreferLandVehicles(vehicles);

        foreach (AbstractBattlePlayer bot in bots)
        {
            _botPlayerVehicleListMap[bot] = vehicles;
            _captureZonePlugin.AddBot(bot);
            RandomSpawnBotVehicle(bot, vehicles);
            bot.OnVehicleDestroyed.AddListener(() => OnBattlePlayerDestroyed(bot));
        }
    }

    protected override void RandomSpawnBotVehicle(AbstractBattlePlayer bot, List<VehicleInfo> vehicles)
    {
        if (FindZoneOf(bot.GetTeam()) is { } zone && BotVehiclePicker.Pick(vehicles, bot.VehicleInfo) is { } vehicle)
            SpawnAt(zone, bot, vehicle);
    }

    /// <summary>Called when the map is loaded.</summary>
    private void PrepareField()
    {
        foreach (CaptureZone zone in CurConfig!.captureZones)
            AddZone(zone);
        _captureZonePlugin.SetZoneChains(CurConfig.zoneChains.Select(static chain => (chain.fromZone, chain.toZone)));

        SetupTeam();
        PrepareVehicles();
        OfflineMainBattlePlayer player = CreateMainPlayer();
        player.OnVehicleDestroyed.AddListener(() => OnBattlePlayerDestroyed(player));
        player.OnSceneNodeDestroyed.AddListener(() =>
        {
            if (_isGameLogic)
                ShowPickBar(true);
        });
        SetupBots();

        GameModeManager.Instance.LoadBattleUI(() => UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.CAPTURE_ZONE_PANEL, _ => BeginBattle()));
    }

    private void BeginBattle()
    {
        VtrEventManager.DispatchEvent(new CaptureZoneSetVehicleListEvent { VehicleList = _mainPlayerList });
        ShowPickBar(true);
        _isGameLogic = true;
        BeginBattleRecording();
    }

    private void AddZone(CaptureZone zone)
    {
        ZoneCapturePoint capturePoint = zone.zoneCapturePoint;
        if (ZoneBoundaryRenderer.Add(zone.zonePoints, OutlineHeight) is { } outline)
            _captureZoneMeshMap.Add(outline);

        _captureSpawnPointMap[_captureZonePlugin.AddZone(capturePoint)] = [.. zone.spawnTransformInfos.Select(spawn =>
        {
            Transform point = Scene.Create($"SpawnPoint-{capturePoint.pointName}").Transform;
            point.SetPose(spawn.pos, Turn.Euler(spawn.eulerAngle));
            return point;
        })];
    }

    private void OnSpawnRequested(CaptureZoneSpawnRequestEvent request)
    {
        if (_mainBattlePlayer is not { } player || request.VehicleInfo is not { } vehicle || GetVehicleCoolDownRemaining(vehicle) > 0)
            return;

        // The zone may have been lost since the player chose it.
        CaptureZoneInfo? wanted = CaptureZoneManager.Instance.GetCaptureZone(request.PointIndex);
        if ((wanted?.IsHeldBy(player.GetTeam()) == true ? wanted : FindZoneOf(player.GetTeam())) is not { } zone)
        {
            GameLog.Error(LogModule.GameMode, "CaptureZoneGameMode: failed to find spawn point");
            return;
        }

        ShowPickBar(false);
        SpawnAt(zone, player, vehicle);
    }

    private void SpawnAt(CaptureZoneInfo zone, AbstractBattlePlayer player, VehicleInfo vehicle)
    {
        // Zones lie on land, so boats use the boat starts of their side.
        ESpawnPointType kind = vehicle.GetPreferSpawnPointType();
        if (kind == ESpawnPointType.OnWater)
            PointManager.Instance.AsyncSpawn(kind, player.GetTeam(), Appear, player);
        else
            PointManager.Instance.AsyncSpawnGivenPoints(kind, _captureSpawnPointMap[zone.GetIndex()], Appear, player);

        void Appear(Transform point)
        {
            if (kind == ESpawnPointType.OnWater || IsHome(zone, player.GetTeam()))
                player.CreateVehicle(vehicle, SpawnPosition.Facing(vehicle, point), point.Rotation);
            else
                player.CreateVehicle(vehicle, SpawnPosition.For(vehicle, point.Position), FrontFrom(point, player.GetTeam()));
        }
    }

    /// <summary>
    /// Rotation towards the nearest zone that the team does not hold. The map's own start points face the enemy
    /// only at the first zone of each side.
    /// </summary>
    private static Quaternion FrontFrom(Transform start, TeamManager.Team team) =>
        CaptureZoneManager.Instance.GetCaptureZoneInfos().Where(zone => !zone.IsHeldBy(team)).MinBy(zone => Vector3.DistanceSquared(zone.point, start.Position)) is { } front
            ? Turn.Look(VectorMath.Horizontal(front.point - start.Position))
            : start.Rotation;

    /// <summary>
    /// The zone where a side spawns by default: its first zone, or else any zone that it holds. If it were simply
    /// the first zone in the list, one side would spawn at its base, and the other one at the front.
    /// </summary>
    private CaptureZoneInfo? FindZoneOf(TeamManager.Team team) => CaptureZoneManager.Instance.GetCaptureZoneInfos().Where(zone => zone.IsHeldBy(team))
        .OrderByDescending(zone => IsHome(zone, team)).FirstOrDefault();

    /// <summary>True if the side began with this zone.</summary>
    private bool IsHome(CaptureZoneInfo zone, TeamManager.Team team) =>
        Array.Exists(CurConfig!.captureZones, start => start.zoneCapturePoint.pointName == zone.zoneName && start.zoneCapturePoint.defaultOwner == team);

    /// <summary>Shows or hides the choice of vehicle and zone, above a view of the whole field.</summary>
    private void ShowPickBar(bool isVisible)
    {
        _isPickBarVisible = isVisible;
        foreach (SceneObject outline in _captureZoneMeshMap)
            outline.Active = isVisible;
        if (isVisible)
            CurConfig!.backgroundCameraTransformInfo.ApplyToBackground();

        VtrEventManager.DispatchEvent(new CaptureZonePickBarVisibilityEvent { IsVisible = isVisible });
    }
}
