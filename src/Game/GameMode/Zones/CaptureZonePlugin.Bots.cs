namespace Vantrel.Core;

// Assigns bots to zones every few seconds: one bot for each zone that its side can take, the most urgent zones first.
public sealed partial class CaptureZonePlugin
{
    /// <summary>Seconds between two assignments, while zones are contested and while they are not.</summary>
    private const float ContestedInterval = 5, QuietInterval = 10;

    private readonly OrderedDictionary<AbstractBattlePlayer, CaptureZoneTask> _botTasks = [];
    private readonly List<AbstractBattlePlayer> _bots = [];
    private float _lastAssignment;

    /// <summary>From now on, the bot may be sent to zones.</summary>
    public void AddBot(AbstractBattlePlayer bot) => _bots.Add(bot);

    public void RegisterBot(AbstractBattlePlayer player, CaptureZoneTask task) => _botTasks[player] = task;
    public void UnregisterBot(AbstractBattlePlayer player) => _botTasks.Remove(player);

    /// <summary>
    /// Gives new tasks to bots that have none. A bot loses its task, and with it its zone, when its vehicle is destroyed or the player
    /// takes the vehicle over.
    /// </summary>
    private void RenewTasks()
    {
        foreach (AbstractBattlePlayer bot in _bots)
        {
            if (!bot.IsAlive || (bot.Vehicle as VehicleInitSystem)?.GetBotTasks() is not { } tasks)
                UnregisterBot(bot);
            else if (!tasks.TryGetTask(out CaptureZoneTask? _))
                RegisterBot(bot, tasks.AddTask<CaptureZoneTask>());
        }
    }

    private void AssignBotsWhenDue()
    {
        bool isContested = Zones.Exists(static zone => zone.captureStage == ECaptureStage.Capturing);
        if (GameTime.Now - _lastAssignment <= (isContested ? ContestedInterval : QuietInterval))
            return;

        _lastAssignment = GameTime.Now;
        foreach (AbstractBattlePlayer dead in _botTasks.Keys.Where(static player => !player.IsAlive).ToArray())
            _botTasks.Remove(dead);
        AssignBots(TeamManager.Team.red);
        AssignBots(TeamManager.Team.blue);
    }

    private void AssignBots(TeamManager.Team team)
    {
        Vector3 home = PointManager.Instance.GetTeamSpawnCenter(team);
        AbstractBattlePlayer[] all = [.. _botTasks.Keys.Where(bot => bot.GetTeam() == team)];

        // Zones lie on land. Boats are sent only if the side has nothing else.
        List<AbstractBattlePlayer> free = [.. all.Where(static bot => bot.VehicleInfo is { } vehicle && !BotVehiclePicker.IsBoat(vehicle))];
        if (free.Count == 0)
            free.AddRange(all);
        AbstractBattlePlayer[] idle = [.. all.Except(free)];
        CaptureZoneInfo[] zones = [.. Zones.Where(zone => !zone.IsHeldBy(team) && IsConnected(zone.GetIndex(), team))
            .OrderByDescending(zone => ScoreOf(zone, team)).ThenBy(zone => Vector3.Distance(zone.point, home)).Take(free.Count)];

        // Prefer the bot that is already on its way. If two bots swapped zones whenever the order changes, neither would arrive.
        foreach (CaptureZoneInfo zone in zones.OrderBy(zone => BotFor(zone) is null))
        {
            AbstractBattlePlayer bot = BotFor(zone) ?? free.MinBy(bot => Vector3.Distance(bot.Vehicle!.GetPosition(), zone.point))!;
            (_botTasks[bot].ZoneId, _botTasks[bot].Weight) = ((int)zone.GetIndex(), Math.Clamp(ScoreOf(zone, team) / 2, 0.3f, 0.6f));
            free.Remove(bot);
        }

        foreach (AbstractBattlePlayer bot in free.Concat(idle))
            (_botTasks[bot].ZoneId, _botTasks[bot].Weight) = (0, 0);

        AbstractBattlePlayer? BotFor(CaptureZoneInfo zone) => free.Find(bot => _botTasks[bot].ZoneId == zone.GetIndex());
    }

    /// <summary>
    /// Priority of a zone for a side. Higher if the zone is not neutral, lower while several of the side's units are there.
    /// </summary>
    private float ScoreOf(CaptureZoneInfo zone, TeamManager.Team team)
    {
        int friends = 0, enemies = 0;
        foreach (Occupant occupant in _occupancy)
        {
            if (occupant.ZoneId != zone.GetIndex() || !IsThere(occupant.Vehicle))
                continue;
            if (occupant.Vehicle.OwnerTeam == team)
                friends++;
            else
                enemies++;
        }

        float score = 1;
        if (zone.capturingTeam == team)
            score = 1.5f + 0.5f * zone.currentCaptureProgress;
        else if (zone.capturingTeam != TeamManager.Team.none)
            score = 2 + 1.5f * zone.currentCaptureProgress + 0.5f * enemies;

        score += 0.3f * enemies;
        return MathF.Max(0.1f, friends >= 2 ? score / 2 : score);
    }
}
