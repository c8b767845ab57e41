using Network.Battle;
using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>Two sides fight for a chain of zones. The rules are the same as offline, applied to the poses that games report.</summary>
internal sealed class CaptureZoneRules : ModeRules
{
    /// <summary>Seconds between two checks of who stands in which zone.</summary>
    private const double CaptureInterval = 0.25;

    /// <summary>Tolerance in seconds, since a game and this server never quite agree on when a vehicle was lost.</summary>
    private const double CoolDownTolerance = 1;

    private readonly Zone[] _zones;

    /// <summary>For each zone's name, the zones from which it can be attacked.</summary>
    private readonly Dictionary<string, Zone[]> _zonesBefore;
    private readonly float _coolDown;
    private ZoneScore _score;
    private double _sinceLook;

    public CaptureZoneRules(BattleRoom room, CaptureZoneGameBattleSetting setting) : base(room)
    {
        _coolDown = setting.VehicleCoolDownTime;
        _zones = [.. setting.ZoneConfig!.CaptureZones.Where(static zone => zone.ZoneCapturePoint?.Position is not null).Select(static zone => new Zone(zone))];
        ILookup<string, Zone> named = _zones.ToLookup(static zone => zone.Name);
        _zonesBefore = setting.ZoneConfig.ZoneChains.GroupBy(static chain => chain.ToZone, static chain => chain.FromZone)
            .ToDictionary(static chains => chains.Key, chains => chains.Distinct().SelectMany(from => named[from]).ToArray());
        Score.RedTeamTotalScore = Score.BlueTeamTotalScore = room.Settings.CaptureZonePoints;
    }

    public override ErrorCode CheckVehicle(HumanPlayer player, VehicleMiscInfo vehicle) =>
        Room.Now - player.LostAt < _coolDown - CoolDownTolerance ? ErrorCode.ErrorCodeFrequentRequest : ErrorCode.ErrorCodeSuccess;

    public override SpawnPoint[] PlacesFor(Combatant combatant, VehicleMiscInfo vehicle)
    {
        // Zones lie on land, so boats start at the usual spawn points of their side.
        if (vehicle.PreferSpawnPointType == ESpawnPointType.ESpawnPointTypeOnWater)
            return base.PlacesFor(combatant, vehicle);

        // The zone may have been lost since the player chose it. Then take the side's first zone, or any other that the side holds.
        string? wanted = (combatant as HumanPlayer)?.PickedZone;
        Zone? start = _zones.Where(zone => zone.IsHeldBy(combatant.Team))
            .OrderByDescending(zone => zone.Name == wanted).ThenByDescending(zone => zone.FirstOwner == combatant.Team)
            .FirstOrDefault();

        // Aircraft start behind their side's first zone instead of in it, or both sides would meet head-on.
        if (vehicle.VehicleType == EVehicleType.EVehicleTypeFlight && start?.FirstOwner == combatant.Team
            && base.PlacesFor(combatant, vehicle) is var behind && Array.Exists(behind, place => place.Suits(vehicle.PreferSpawnPointType)))
            return behind;

        return start?.Places ?? [];
    }

    public override void OnKilled(BattleVehicle vehicle)
    {
        _score.AddLoss(vehicle.Owner.Team == ETeam.ETeamRed, Math.Max(vehicle.Kind.Rank, 1));
        BroadcastNewScore();
    }

    /// <summary>
    /// In a captured zone, turns the vehicle to the nearest zone that its side does not hold. The spawn points in a side's first zones already face
    /// the enemy.
    /// </summary>
    public override Transform PoseAt(SpawnPoint place, Combatant combatant)
    {
        Vector3 start = place.Transform.Position!;
        if (Array.Find(_zones, zone => zone.Places.Contains(place)) is not { } own || own.FirstOwner == combatant.Team
            || _zones.Where(zone => !zone.IsHeldBy(combatant.Team)).MinBy(zone => Vector3.Distance(zone.Middle, start)) is not { } front)
            return place.Transform;

        (float sin, float cos) = MathF.SinCos(MathF.Atan2(front.Middle.X - start.X, front.Middle.Z - start.Z) / 2);
        return new Transform { Position = start, Rotation = new Quaternion(0, sin, 0, cos) };
    }

    public override void Describe(GameModeState state)
    {
        state.OptCaptureZoneGameModeState = new CaptureZoneGameModeState();
        state.OptCaptureZoneGameModeState.CaptureZoneStates.AddRange(_zones.Select(static zone => zone.ToState()));
    }

    public override ETeam? Tick(double seconds)
    {
        _sinceLook += seconds;
        if (_sinceLook < CaptureInterval)
            return null;

        Capture((float)_sinceLook);
        int red = _zones.Count(static zone => zone.IsHeldBy(ETeam.ETeamRed)), blue = _zones.Count(static zone => zone.IsHeldBy(ETeam.ETeamBlue));
        _score.AddZones(red, blue, (float)_sinceLook);
        _sinceLook = 0;
        BroadcastNewScore();
        if (ZoneScore.IsDomination(red, blue))
            return red > 0 ? ETeam.ETeamRed : ETeam.ETeamBlue;
        return MathF.Max(_score.Ours, _score.Theirs) >= Room.Settings.CaptureZonePoints ? FindLeader() : null;
    }

    private void Capture(float seconds)
    {
        foreach (Combatant combatant in Room.Combatants.Where(static combatant => combatant.IsAlive))
        {
            // Each combatant counts in one zone at most: the smallest, or nobody could take a zone within another.
            if (_zones.Where(zone => zone.Contains(combatant.Vehicle!.Pose.Position!)).MinBy(static zone => zone.Radius) is { } zone && IsOpenTo(zone, combatant.Team))
                zone.Step(combatant.Team, ZoneRules.CaptureSpeed * seconds);
        }

        foreach (Zone zone in _zones.Where(static zone => zone.ConsumeDirty()))
            Room.Broadcast(new RspBroadcastCaptureZoneState { CaptureZoneState = zone.ToState() });
    }

    /// <summary>Whether a side can take the zone: a chain must lead to it from one that the side takes or holds.</summary>
    private bool IsOpenTo(Zone zone, ETeam team) =>
        _zonesBefore.TryGetValue(zone.Name, out Zone[]? before) && Array.Exists(before, from => from.Team == team);

    private void BroadcastNewScore()
    {
        // Send the score only when a whole point changes, since players see no fractions.
        bool isNew = (int)Score.RedTeamScore != (int)_score.Ours || (int)Score.BlueTeamScore != (int)_score.Theirs;
        (Score.RedTeamScore, Score.BlueTeamScore) = (_score.Ours, _score.Theirs);
        if (isNew)
            BroadcastScore();
    }

    private sealed class Zone
    {
        private readonly ZoneCapturePoint _point;
        private ETeam _team = ETeam.ETeamNone;
        private ECaptureStage _stage = ECaptureStage.ECaptureStageNone;
        private float _progress;
        private bool _hasChanged;

        public Zone(CaptureZone zone)
        {
            _point = zone.ZoneCapturePoint!;
            Places = [.. zone.SpawnTransforms.Where(static place => place is { Position: not null, Rotation: not null }).Select(static place => new SpawnPoint(place, []))];
            if (FirstOwner is ETeam.ETeamRed or ETeam.ETeamBlue)
                Step(FirstOwner, ZoneRules.Taken);
            _hasChanged = false;
        }

        public string Name => _point.PointName;
        public ETeam FirstOwner => _point.DefaultOwner;

        /// <summary>The side that takes the zone or holds it.</summary>
        public ETeam Team => _team;
        public SpawnPoint[] Places { get; }

        public Vector3 Middle => _point.Position!;
        public float Radius => _point.Radius;
        public bool Contains(Vector3 position) => Vector3.Distance(_point.Position!, position) <= Radius;

        public bool IsHeldBy(ETeam team) => _progress >= ZoneRules.Taken && _team == team;

        public void Step(ETeam team, float delta)
        {
            float before = _progress;
            if (ZoneRules.Step(ref _progress, ref _team, team, ETeam.ETeamNone, delta))
                _stage = ECaptureStage.ECaptureStageCapturing;
            if (_progress >= ZoneRules.Taken)
                _stage = ECaptureStage.ECaptureStageOwn;
            _hasChanged |= _progress != before;
        }

        public bool ConsumeDirty()
        {
            bool hasChanged = _hasChanged;
            _hasChanged = false;
            return hasChanged;
        }

        public CaptureZoneState ToState() => new() { ZoneName = Name, Progress = _progress, CapturingTeam = _team, CaptureStage = _stage };
    }
}
