using Network.Battle;

namespace Vantrel.Server;

// Who works for all: one game decides about hits, and each drives its share of the bots.
internal sealed partial class BattleRoom
{
    /// <summary>Seconds that a game may take to hear that another one decides about hits now.</summary>
    private const double LastWordPatience = 30;

    private Person? _host;

    public void Hear(Person person)
    {
        person.HeardAt = Now;
        if (!person.IsSilent)
            return;

        // It is back, at the end of the line.
        person.IsSilent = false;
        person.Seniority = ++_order;
        ChooseHost();
        ShareBots();
    }

    private void FindSilent(double now)
    {
        bool isNew = false;
        foreach (Person person in _people)
        {
            if (person.IsSilent || now - person.HeardAt < _settings.SilencePatience)
                continue;
            person.IsSilent = true;
            isNew = true;
        }

        if (!isNew)
            return;

        ChooseHost();
        ShareBots();
    }

    /// <summary>A silent game keeps its work only if there is no other.</summary>
    private IEnumerable<Person> FindWorkers() => _people.Exists(static person => !person.IsSilent) ? _people.Where(static person => !person.IsSilent) : _people;

    /// <summary>Whether this game's word about hits counts.</summary>
    private bool Decides(Person person) => person == _host || Now < person.LastWordUntil;

    private void ChooseHost(Person? except = null)
    {
        Person? host = FindWorkers().MinBy(static person => person.Seniority);
        if (host == _host)
            return;

        if (_host is not null)
            _host.LastWordUntil = Now + LastWordPatience;
        _host = host;
        if (host is not null)
            Tell(new RspBroadcastLogicHostPlayerId { LogicHostPlayerId = host.Id }, except);
    }

    /// <summary>Spreads the bots evenly, moving as few as possible, and says who has which.</summary>
    private void ShareBots()
    {
        BattleVehicle[] vehicles = [.. LiveVehicles.Where(static vehicle => vehicle.Owner is not Person)];
        Person[] workers = [.. FindWorkers()];
        foreach (BattleVehicle orphan in vehicles.Where(vehicle => !workers.Contains(vehicle.Proxy)))
            orphan.Proxy = workers.MinBy(worker => vehicles.Count(vehicle => vehicle.Proxy == worker));

        while (workers.Length > 1)
        {
            (Person most, Person least) = (workers.MaxBy(CountOf)!, workers.MinBy(CountOf)!);
            if (CountOf(most) - CountOf(least) < 2)
                break;
            vehicles.First(vehicle => vehicle.Proxy == most).Proxy = least;
        }

        if (vehicles.Length > 0 && workers.Length > 0)
            TellProxies();

        int CountOf(Person worker) => vehicles.Count(vehicle => vehicle.Proxy == worker);
    }

    /// <summary>Those that are lost, too: what they have fired is still on its way, and their games report what it hits.</summary>
    private void TellProxies()
    {
        var list = new RspBroadcastBotProxy();
        list.VehicleBotProxies.AddRange(_vehicles.Values.Where(static vehicle => vehicle.Owner is not Person).Select(static vehicle => new VehicleBotProxy { VehicleId = vehicle.Id, IsBot = true, BotProxyPlayerId = vehicle.Proxy?.Id ?? 0 }));
        Tell(list);
    }
}
