using Network.Battle;

namespace Vantrel.Server;

// Host authority, host migration and load balancing: one client has authority over damage, and each client controls its share of the bots.
internal sealed partial class BattleRoom
{
    /// <summary>Seconds for which the reports of a former host still count, as it may not know its successor yet.</summary>
    private const double AuthorityGrace = 30;

    private HumanPlayer? _host;

    public void OnHeartbeat(HumanPlayer player)
    {
        player.LastHeartbeatAt = Now;
        if (!player.IsUnresponsive)
            return;

        // The game responds again, but its player is now the last in the order of succession.
        player.IsUnresponsive = false;
        player.Seniority = ++_order;
        ChooseHost();
        BalanceBots();
    }

    private void MarkUnresponsive(double now)
    {
        bool isNew = false;
        foreach (HumanPlayer player in _players)
        {
            if (player.IsUnresponsive || now - player.LastHeartbeatAt < _settings.SilencePatience)
                continue;
            player.IsUnresponsive = true;
            isNew = true;
        }

        if (!isNew)
            return;

        ChooseHost();
        BalanceBots();
    }

    /// <summary>The players whose games respond, or all if none does.</summary>
    private IEnumerable<HumanPlayer> ResponsivePlayers() =>
        _players.Exists(static player => !player.IsUnresponsive) ? _players.Where(static player => !player.IsUnresponsive) : _players;

    /// <summary>Whether this player's client has authority over damage.</summary>
    private bool HasAuthority(HumanPlayer player) => player == _host || Now < player.AuthorityUntil;

    private void ChooseHost(HumanPlayer? except = null)
    {
        HumanPlayer? host = ResponsivePlayers().MinBy(static player => player.Seniority);
        if (host == _host)
            return;

        if (_host is not null)
            _host.AuthorityUntil = Now + AuthorityGrace;
        _host = host;
        if (host is not null)
            Broadcast(new RspBroadcastLogicHostPlayerId { LogicHostPlayerId = host.Id }, except);
    }

    /// <summary>Spreads the bots evenly with as few moves as possible, and tells all games the result.</summary>
    private void BalanceBots()
    {
        BattleVehicle[] vehicles = [.. LiveVehicles.Where(static vehicle => vehicle.Owner is not HumanPlayer)];
        HumanPlayer[] workers = [.. ResponsivePlayers()];
        foreach (BattleVehicle orphan in vehicles.Where(vehicle => !workers.Contains(vehicle.Proxy)))
            orphan.Proxy = workers.MinBy(worker => vehicles.Count(vehicle => vehicle.Proxy == worker));

        while (workers.Length > 1)
        {
            (HumanPlayer most, HumanPlayer least) = (workers.MaxBy(CountOf)!, workers.MinBy(CountOf)!);
            if (CountOf(most) - CountOf(least) < 2)
                break;
            vehicles.First(vehicle => vehicle.Proxy == most).Proxy = least;
        }

        if (vehicles.Length > 0 && workers.Length > 0)
            BroadcastProxies();

        int CountOf(HumanPlayer worker) => vehicles.Count(vehicle => vehicle.Proxy == worker);
    }

    /// <summary>
    /// Tells all games who drives which bot. The list includes destroyed vehicles: their projectiles may still be in flight, and the games
    /// that drove them report the hits.
    /// </summary>
    private void BroadcastProxies()
    {
        var list = new RspBroadcastBotProxy();
        list.VehicleBotProxies.AddRange(_vehicles.Values.Where(static vehicle => vehicle.Owner is not HumanPlayer)
            .Select(static vehicle => new VehicleBotProxy { VehicleId = vehicle.Id, IsBot = true, BotProxyPlayerId = vehicle.Proxy?.Id ?? 0 }));
        Broadcast(list);
    }
}
