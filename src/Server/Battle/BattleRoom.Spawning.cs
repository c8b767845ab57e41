using Network.Battle;
using Network.Common;
using Network.Lobby;
using Vantrel.Core.Utils;

namespace Vantrel.Server;

// Requests for vehicles, the vehicles of bots, and the spawn points for both.
internal sealed partial class BattleRoom
{
    /// <summary>
    /// The battle ends after this many vehicles, as projectile IDs have no room for more. The last thousand are for vehicles that enter
    /// meanwhile.
    /// </summary>
    private const uint MaxVehicles = BulletUIDUtil.LastVehicle - 1000;

    /// <summary>Milliseconds for choosing vehicles for bots in one tick. The next tick goes on with the next bot.</summary>
    private const double MaxPickMs = 1;

    private readonly SpawnPointSet _places = new();
    private readonly List<SpawnRequest> _waiting = [];
    private readonly string[] _botNames = [.. BotNames.All];

    /// <summary>Whether the room has surface vehicles. Without them, nobody could earn an aircraft by kills.</summary>
    private readonly bool _hasSurfaceVehicles;
    private double _nextAsk;
    private uint _lastVehicleId;
    private int _lastPicked;

    /// <summary>GUIDs of all vehicles that have entered.</summary>
    public HashSet<string> UsedVehicles { get; } = [];

    public SpawnPointSet Places => _places;

    /// <summary>Checks the room's limits for aircraft. Other vehicles always pass.</summary>
    public ErrorCode CheckAviation(Combatant combatant, VehicleMiscInfo vehicle) =>
        vehicle.VehicleType != EVehicleType.EVehicleTypeFlight ? ErrorCode.ErrorCodeSuccess
        : Now - combatant.AircraftLostAt < Base.AviationCd ? ErrorCode.ErrorCodeAviationCd
        : _hasSurfaceVehicles && combatant.Kills < Base.KillForAviation ? ErrorCode.ErrorCodeKillForAviationUnsatisfied
        : ErrorCode.ErrorCodeSuccess;

    private void RequestVehicle(HumanPlayer player, VehicleInfoState? looks)
    {
        VehicleMiscInfo? vehicle = _content.VehicleInfos.Find(vehicle => vehicle.Guid == looks?.VehicleGuid);
        ErrorCode refusal = looks is null || vehicle is null || !ModeRules.CanFight(vehicle) ? ErrorCode.ErrorCodeInvalidParam
            : player.IsAlive ? ErrorCode.ErrorCodeExistingVehicle
            : CheckAviation(player, vehicle);
        if (refusal == ErrorCode.ErrorCodeSuccess)
            refusal = _mode.CheckVehicle(player, vehicle!);
        if (refusal != ErrorCode.ErrorCodeSuccess)
        {
            Refuse(player, refusal);
            return;
        }

        // A player who waits for the same kind of spawn point keeps their place in the queue.
        var wish = new SpawnRequest(player, vehicle!, MessageBounds.CleanLooks(looks!), Now);
        int before = _waiting.FindIndex(request => request.Combatant == player);
        if (before >= 0 && _waiting[before].Vehicle.PreferSpawnPointType == vehicle!.PreferSpawnPointType)
        {
            _waiting[before] = wish with { AskedAt = _waiting[before].AskedAt };
        }
        else
        {
            _waiting.RemoveAll(request => request.Combatant == player);
            _waiting.Add(wish);
        }
    }

    private static void Refuse(Combatant combatant, ErrorCode refusal) => (combatant as HumanPlayer)?.Link.Send(new RspBroadcastPlayerJoinVehicle { ErrorCode = refusal });

    /// <summary>Asks one game after another for the map's spawn points, as nobody could enter without them.</summary>
    private void RequestSpawnPoints()
    {
        if (_places.IsKnown || Now < _nextAsk && _players.Exists(static player => player.IsAskedForPlaces)
            || _players.Find(static player => !player.IsAskedForPlaces) is not { } next)
            return;

        next.IsAskedForPlaces = true;
        _nextAsk = Now + _settings.PlacesPatience;
        next.Link.Send(new RpcCollectBattleScene());
    }

    private void SetSpawnPoints(HumanPlayer player, BattleScenePoint? scene)
    {
        if (!player.IsAskedForPlaces || scene is null || _places.IsKnown)
            return;

        // If a client reports no spawn points, ask the other players' clients before believing it.
        if (scene.TeamAPoints.Count + scene.TeamBPoints.Count == 0 && _players.Exists(static other => !other.IsAskedForPlaces))
        {
            _nextAsk = Now;
            RequestSpawnPoints();
            return;
        }

        _places.Learn(scene);
        ProcessSpawnQueue(Now);
    }

    private void ProcessSpawnQueue(double now)
    {
        if (!_places.IsKnown)
            return;

        long start = _time.GetTimestamp();
        for (int i = 0; i < _bots.Count && (i == 0 || _time.GetElapsedTime(start).TotalMilliseconds < MaxPickMs); i++)
        {
            _lastPicked = (_lastPicked + 1) % _bots.Count;
            Combatant bot = _bots[_lastPicked];
            if (!bot.IsAlive && now - bot.LostAt >= _settings.BotReturn && !_waiting.Exists(request => request.Combatant == bot)
                && _mode.PickForBot(bot, _content.VehicleInfos, _random) is { } vehicle)
                _waiting.Add(new SpawnRequest(bot, vehicle, LooksOfBot(vehicle), now));
        }

        // Spawn points of which none is free, so that others who wait for the same ones need no search.
        var full = new HashSet<(SpawnPoint[], ESpawnPointType)>();
        foreach (SpawnRequest request in _waiting.ToArray())
        {
            SpawnPoint[] places = _mode.PlacesFor(request.Combatant, request.Vehicle);
            ESpawnPointType kind = request.Vehicle.PreferSpawnPointType;
            if (full.Contains((places, kind)))
                continue;

            if (!_mode.HasPlace(request.Combatant, request.Vehicle))
            {
                _waiting.Remove(request);
                Refuse(request.Combatant, ErrorCode.ErrorCodeNotSpawned);
            }
            else if (SpawnPointSet.FindFree(places, kind, LiveVehicles, request.AskedAt, now) is { } place)
            {
                place.UsedAt = now;
                _waiting.Remove(request);
                Spawn(request, _mode.PoseAt(place, request.Combatant));
            }
            else
            {
                full.Add((places, kind));
            }
        }
    }

    private void Spawn(SpawnRequest request, Transform place)
    {
        Combatant combatant = request.Combatant;
        if (combatant.Vehicle is { } wreck)
            RemoveWreck(wreck);

        if (request.Vehicle.VehicleType == EVehicleType.EVehicleTypeFlight)
            place = new Transform { Position = place.Position! + new Vector3(0, SpawnRules.AircraftAltitude, 0), Rotation = place.Rotation };
        else
            place = new Transform { Position = new Vector3(place.Position!), Rotation = place.Rotation };
        var vehicle = new BattleVehicle(++_lastVehicleId, combatant, request.Vehicle, request.Looks, place);
        _vehicles.Add(vehicle.Id, vehicle);
        UsedVehicles.Add(request.Vehicle.Guid);
        combatant.Vehicle = vehicle;
        _mode.OnEntered(combatant, vehicle);
        Broadcast(vehicle.ToJoin());
        if (combatant is HumanPlayer player)
            _arrived.Add(player.UserKey);
        else
            BalanceBots();
    }

    /// <summary>Removes a wreck. Must precede the owner's next vehicle: games count a vehicle as its owner's until it is removed.</summary>
    private void RemoveWreck(BattleVehicle vehicle)
    {
        if (_vehicles.Remove(vehicle.Id))
            BroadcastAbout(vehicle, new RspBroadcastVehicleEntityRemoved { VehicleId = vehicle.Id });
    }

    private void AddBots(int count)
    {
        for (int i = 0; i < count; i++)
        {
            var bot = new Combatant(++_lastPlayerId, _botNames[_bots.Count % _botNames.Length], _mode.TeamForBot());
            _bots.Add(bot);
            if (_players.Count > 0)
                Broadcast(new RspBroadcastNewPlayerJoinBattleRoom { NewJoinedBattlePlayerState = bot.ToState() });
        }
    }

    private static VehicleInfoState LooksOfBot(VehicleMiscInfo vehicle) => new()
    {
        VehicleGuid = vehicle.Guid,
        TankJoinInfo = vehicle.VehicleType == EVehicleType.EVehicleTypeGround ? TankJoinInfo.MakeUsual() : null
    };

    private sealed record SpawnRequest(Combatant Combatant, VehicleMiscInfo Vehicle, VehicleInfoState Looks, double AskedAt);
}
