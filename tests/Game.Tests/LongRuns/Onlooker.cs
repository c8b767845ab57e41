/*
 * Records how far each living unit gets from its start, how long it is watched and how much damage
 * it does, and sums this up as one line of text. Look has to be called repeatedly during the
 * battle: it adds units at first sight and updates them while they live. Shots are counted through
 * a global event from construction until Dispose, so an instance that is not disposed stays
 * registered.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;

namespace Vantrel.Tests.LongRuns;

/// <summary>Watches a battle, and reports afterwards which units fought and which only stood there.</summary>
internal sealed class Onlooker : IDisposable
{
    private const float Timeout = 90, Step = 5;

    private readonly Dictionary<BaseInitSystem, Life> _lives = [];
    private int _shots;

    public Onlooker() => VtrEventManager.AddListener<BulletSpawnedEvent>(Count);

    public IEnumerable<BaseInitSystem> Units => _lives.Keys;

    public void Look()
    {
        // Dead units are skipped but keep their entry with the last figures, so they still count
        // in the report.
        foreach (AbstractBattlePlayer player in GameModeManager.Instance.GetBattlePlayerList().Where(static player => player.IsAlive))
        {
            BaseInitSystem unit = player.Vehicle!;
            if (!_lives.TryGetValue(unit, out Life? life))
                _lives.Add(unit, life = new Life(player.VehicleInfo!.GetLoadGUID(), player.GetTeam(), player.IsLocalPlayer(), unit.GetPosition(), GameTime.Now));
            // The greatest distance from the start, not the length of the path: a unit that drives
            // 20 away and comes back keeps 20.
            life.Way = MathF.Max(life.Way, Vector3.Distance(life.Start, unit.GetPosition()));
            life.Seconds = GameTime.Now - life.Begin;
            life.Damage = player.GetTotalDamage();
        }
    }

    public override string ToString()
    {
        string kinds = string.Join(", ", _lives.Values.GroupBy(static life => life.Kind).Select(static kind => $"{kind.Count()} {kind.Key}"));
        // The four conditions must hold together. A unit watched for 91 seconds that got 4.9 away
        // and did no damage is listed; one that died after 60 seconds is not.
        string idlers = string.Join(", ", _lives.Values.Where(static life => life is { IsPlayer: false, Way: < Step, Seconds: > Timeout, Damage: 0 }).Select(static life => $"{life.Guid} at {life.Start:0}"));
        string sides = string.Join(':', _lives.Values.CountBy(static life => life.Team).Select(static side => side.Value));
        return $"{_shots} shots, {sides} with {kinds}{(idlers.Length > 0 ? $"; IDLE: {idlers}" : "")}";
    }

    public void Dispose() => VtrEventManager.RemoveListener<BulletSpawnedEvent>(Count);

    private void Count(BulletSpawnedEvent shot) => _shots++;

    private sealed record Life(string Guid, TeamManager.Team Team, bool IsPlayer, Vector3 Start, float Begin)
    {
        public float Way { get; set; }
        public float Seconds { get; set; }
        public int Damage { get; set; }

        public string Kind => Guid switch
        {
            _ when Roster.Boats.Contains(Guid) => "boats",
            _ when Roster.Mechs.Contains(Guid) => "mechs",
            _ when Roster.Aircraft.Contains(Guid) => "aircraft",
            _ when Roster.Soldiers.Contains(Guid) => "soldiers",
            _ => "tanks"
        };
    }
}
