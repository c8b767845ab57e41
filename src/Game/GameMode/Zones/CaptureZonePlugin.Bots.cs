namespace Vantrel.Core;

// Every few seconds each bot of a side gets a zone of its own to go for, the most pressing ones first.
public sealed partial class CaptureZonePlugin
{
    /// <summary>Seconds between two assignments, while zones are fought for and while all is quiet.</summary>
    private const float ContestedInterval = 5, QuietInterval = 10;

    private readonly OrderedDictionary<AbstractBattlePlayer, CaptureZoneTask> _botTasks = [];
    private float _lastAssignment;

    public void RegisterBot(AbstractBattlePlayer player, CaptureZoneTask task) => _botTasks[player] = task;
    public void UnregisterBot(AbstractBattlePlayer player) => _botTasks.Remove(player);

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
        // Of equally pressing zones the farthest comes first: its bot keeps its place in the list, and its goal, when nearer ones are taken.
        Vector3 home = PointManager.Instance.GetTeamSpawnCenter(team);
        CaptureZoneInfo[] zones = [.. Zones.Where(zone => !zone.IsHeldBy(team) && IsConnected(zone.GetIndex(), team))
            .OrderByDescending(zone => ScoreOf(zone, team)).ThenByDescending(zone => Vector3.Distance(zone.point, home))];
        int next = 0;
        foreach (CaptureZoneTask task in _botTasks.Where(bot => bot.Key.GetTeam() == team).Select(static bot => bot.Value))
        {
            CaptureZoneInfo? zone = next < zones.Length ? zones[next++] : null;
            task.ZoneId = (int)(zone?.GetIndex() ?? 0);

            // With nothing left to take, bots stay where they are.
            if (zones.Length > 0)
                task.Weight = zone is null ? 0 : Math.Clamp(ScoreOf(zone, team) / 2, 0.3f, 0.6f);
        }
    }

    /// <summary>How much a side should want a zone: one that it is taking, one that it can win back, and rather one that it does not crowd already.</summary>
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
