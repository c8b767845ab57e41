using Vantrel.Data;

namespace Vantrel.Core;

/// <summary>Called when a side has taken a zone, unless it was also the last one to take it.</summary>
public delegate void ZoneCapturedHandler(CaptureZoneInfo zone, TeamManager.Team team);

/// <summary>
/// Lets units capture the zones that they are in; more units are faster. With connections, a side can only advance from zone to zone.
/// </summary>
/// <param name="captureSpeed">Progress of one unit in a second; 1 takes an empty zone. 0 if a server calculates the
/// progress; the plugin then only directs the bots.</param>
/// <param name="requireConnected">Whether connections are required.</param>
/// <param name="enableZoneSupply">Whether a side's own zones rearm and repair its units.</param>
/// <param name="supplyTime">Seconds that a unit waits for supply.</param>
/// <param name="supplyCoolDown">Seconds until it can wait for supply again.</param>
public sealed partial class CaptureZonePlugin(
    float captureSpeed, bool requireConnected, bool enableZoneSupply = false, float supplyTime = PointFunctions.SupplyTime, float supplyCoolDown = PointFunctions.CoolDownTime)
    : GameModePlugin
{
    private const float OccupancyRefreshInterval = 0.25f;

    private readonly List<Occupant> _occupancy = [];
    private readonly Dictionary<long, List<long>> _connections = [];
    private readonly Dictionary<long, TeamManager.Team> _lastCaptors = [];
    private bool _requireConnected = requireConnected;
    private float _lastRefresh;

    public event ZoneCapturedHandler? OnZoneCaptured;

    private static List<CaptureZoneInfo> Zones => CaptureZoneManager.Instance.GetCaptureZoneInfos();

    /// <summary>Adds a zone with its ring and its initial owner, and enables it.</summary>
    /// <returns>ID of the zone.</returns>
    public long AddZone(ZoneCapturePoint capturePoint)
    {
        long id = CaptureZoneManager.Instance.AddCaptureZone(capturePoint.pointName, capturePoint.position, capturePoint.radius);
        if (capturePoint.defaultOwner != TeamManager.Team.none)
            CaptureZoneManager.Instance.CapturingZone(id, capturePoint.defaultOwner, CaptureZoneInfo.maxCaptureProgress);
        ZoneBoundaryRenderer.AddRing(capturePoint.position, capturePoint.radius);
        ArmZoneDetection(id);
        return id;
    }

    /// <summary>Allows a zone to be taken only from the zones in its list. A zone without a list can never be taken.</summary>
    public void SetZoneConnections(IReadOnlyDictionary<long, List<long>> connections)
    {
        _requireConnected = true;
        _connections.Clear();
        foreach ((long zone, List<long> from) in connections)
            _connections.Add(zone, from);
    }

    /// <summary>Sets the connections by zone names. Unknown names are ignored.</summary>
    public void SetZoneChains(IEnumerable<(string From, string To)> chains) => SetZoneConnections(chains
        .Select(static chain => (From: CaptureZoneManager.Instance.GetCaptureZoneFromName(chain.From), To: CaptureZoneManager.Instance.GetCaptureZoneFromName(chain.To)))
        .Where(static chain => chain is { From: not null, To: not null })
        .GroupBy(static chain => chain.To!.GetIndex(), static chain => chain.From!.GetIndex())
        .ToDictionary(static to => to.Key, static from => from.ToList()));

    public void ArmZoneDetection(long zoneId) => CaptureZoneManager.Instance.GetZoneComponent(zoneId)?.ArmDetection();
    public void DisarmZoneDetection(long zoneId) => CaptureZoneManager.Instance.GetZoneComponent(zoneId)?.DisarmDetection();

    /// <summary>Adds the living units of a side that stand in a zone to a list.</summary>
    public void GetVehiclesInZone(long zoneIndex, TeamManager.Team team, List<BaseInitSystem> results) =>
        results.AddRange(_occupancy.Where(occupant => occupant.ZoneId == zoneIndex && IsThere(occupant.Vehicle) && occupant.Vehicle.OwnerTeam == team)
            .Select(static occupant => occupant.Vehicle));

    public override void Update(float deltaTime)
    {
        if (!IsRunning)
            return;

        if (GameTime.Now - _lastRefresh >= OccupancyRefreshInterval)
        {
            _lastRefresh = GameTime.Now;
            RefreshOccupancy();
        }

        foreach (Occupant occupant in _occupancy)
        {
            if (captureSpeed > 0 && IsThere(occupant.Vehicle))
                Capture(occupant.ZoneId, occupant.Vehicle.OwnerTeam, deltaTime);
        }

        if (enableZoneSupply)
            Supply();
        RenewTasks();
        AssignBotsWhenDue();
    }

    protected override void OnStart() { }

    protected override void OnStop()
    {
        foreach (CaptureZoneComponent zone in CaptureZoneManager.Instance.GetZoneComponents())
            zone.DisarmDetection();
        _occupancy.Clear();
        _connections.Clear();
        _lastCaptors.Clear();
        _botTasks.Clear();
        _bots.Clear();
        _supplyStarts.Clear();
        _supplyCoolDowns.Clear();
        _lastRefresh = _lastAssignment = 0;
        OnZoneCaptured = null;
    }

    private static bool IsThere(BaseInitSystem vehicle) => vehicle.Exists() && !vehicle.IsDestroyed;

    /// <summary>
    /// Assigns each unit to one zone at most: the smallest one, since a zone within another
    /// could not be taken otherwise. Among zones of equal size, the first one counts.
    /// </summary>
    private void RefreshOccupancy()
    {
        _occupancy.Clear();
        foreach (AbstractBattlePlayer player in GameModeManager.Instance.GetBattlePlayerList())
        {
            if (!player.IsAlive)
                continue;

            Vector3 position = player.Vehicle!.GetPosition();
            CaptureZoneComponent? smallest = null;
            foreach (CaptureZoneComponent zone in CaptureZoneManager.Instance.GetZoneComponents())
            {
                if (zone.ContainsPoint(position) && (smallest is null || zone.Config.Radius < smallest.Config.Radius))
                    smallest = zone;
            }

            if (smallest is not null)
                _occupancy.Add(new Occupant(player.Vehicle, smallest.Config.ZoneId));
        }
    }

    private void Capture(long zoneId, TeamManager.Team team, float deltaTime)
    {
        if (!IsConnected(zoneId, team) || CaptureZoneManager.Instance.GetCaptureZone(zoneId) is not { } zone)
            return;

        CaptureZoneManager.Instance.CapturingZone(zoneId, team, captureSpeed * deltaTime);
        if (!zone.IsComplete() || _lastCaptors.TryGetValue(zoneId, out TeamManager.Team last) && last == team)
            return;

        _lastCaptors[zoneId] = team;
        OnZoneCaptured?.Invoke(zone, team);
    }

    private bool IsConnected(long zoneId, TeamManager.Team team) => !_requireConnected ||
        _connections.TryGetValue(zoneId, out List<long>? from) && from.Exists(id => CaptureZoneManager.Instance.GetCaptureZone(id)?.capturingTeam == team);

    private readonly record struct Occupant(BaseInitSystem Vehicle, long ZoneId);
}
