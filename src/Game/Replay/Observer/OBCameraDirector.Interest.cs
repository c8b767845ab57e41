/*
 * Rates vehicles and places by recent hits, so that the most interesting one can be picked.
 * OnDamageEvent credits attacker and victim and feeds a hotspot at the victim's position. Scores
 * are stored with the time of writing and decay only when read, so nothing has to be updated
 * between hits; DecayHotspots just removes faded places. FindBestVehicle and FindBestHotspot
 * return the highest current score and can leave out one candidate.
 */
namespace Vantrel.Core.OB;

// Interest scores, which decay exponentially: where the action is.
public sealed partial class OBCameraDirector
{
    /// <summary>
    /// A kill that damages two modules adds 30 for the victim, 30 * 1.5 + 60 = 105 for the attacker
    /// and 30 + 30 = 60 for the hotspot.
    /// </summary>
    private const float DamagePerModule = 15, AttackerMultiplier = 1.5f, KillBonus = 60;
    private const float InterestDecayRate = 0.85f, MinInterest = 0.1f;

    /// <summary>A vehicle above this score counts as in combat.</summary>
    private const float CombatActiveThreshold = 20;

    /// <summary>Bonus of a vehicle at the centre of all vehicles, and the distance at which it has faded to 0.</summary>
    private const float ProximityMaxBonus = 20, ProximityFalloffDist = 150;

    private const int MaxHotspots = 5;
    private const float HotspotMergeRadius = 80, HotspotRadius = 40;
    private const float HotspotDecayPerSecond = 0.92f, HotspotMinIntensity = 5, HotspotKillBonus = 30;

    /// <summary>Factor on the intensity of a hotspot, for the comparison with vehicles.</summary>
    private const float HotspotScoreScale = 0.5f;

    private readonly Dictionary<BaseInitSystem, InterestEntry> _interest = [];
    private readonly List<Hotspot> _hotspots = [];
    private Vector3 _cachedCenter;

    /// <summary>Adds the interest of a hit.</summary>
    public void OnDamageEvent(InternalModuleDamageInfo shot)
    {
        float amount = Math.Max(shot.damagedModuleID.Count, 1) * DamagePerModule;
        bool isKill = shot.knockdownType is not (ModuleKnockdownType.none or ModuleKnockdownType.dead_body);
        if (shot.fireOwner?.baseInitSystem is { } attacker)
            AddInterest(attacker, amount * AttackerMultiplier + (isKill ? KillBonus : 0));
        // Without a victim there is no position for a hotspot; the attacker has been credited
        // already.
        if (shot.hitOwner is not { } victim)
            return;

        AddInterest(victim, amount);
        FeedHotspot(victim.GetPosition(), amount + (isKill ? HotspotKillBonus : 0));
    }

    internal float GetInterest(BaseInitSystem vehicle)
    {
        float score = 0;
        // A score of 100 reads as 85 after one unit of game time and as about 44 after five.
        if (_interest.TryGetValue(vehicle, out InterestEntry entry))
            score = entry.Score * MathF.Pow(InterestDecayRate, GameTime.Now - entry.Timestamp);
        // Worth 20 points at the centre, 10 at a distance of 75 and none from 150 on, even for a
        // vehicle without any hits.
        float nearness = Math.Clamp(1 - Vector3.Distance(vehicle.GetPosition(), _cachedCenter) / ProximityFalloffDist, 0, 1);
        return (score > MinInterest ? score : 0) + nearness * ProximityMaxBonus;
    }

    internal IReadOnlyList<Hotspot> Hotspots => _hotspots;

    private static float ScoreOf(Hotspot hotspot) => hotspot.Intensity * MathF.Pow(HotspotDecayPerSecond, GameTime.Now - hotspot.LastEventTime);

    private void AddInterest(BaseInitSystem vehicle, float amount) => _interest[vehicle] = new InterestEntry(GetInterest(vehicle) + amount, GameTime.Now);

    private void FeedHotspot(Vector3 position, float intensity)
    {
        Hotspot? near = _hotspots.Where(hotspot => Vector3.Distance(hotspot.Center, position) < HotspotMergeRadius).MinBy(hotspot => Vector3.Distance(hotspot.Center, position));
        if (near is not null)
        {
            float distance = Vector3.Distance(near.Center, position);
            // Weighted by intensity, so it must come before the intensity grows: a hit of 10 at 40
            // metres from a hotspot of 30 moves the centre by 10 metres.
            near.Center = (near.Center * near.Intensity + position * intensity) / (near.Intensity + intensity);
            near.Intensity += intensity;
            near.LastEventTime = GameTime.Now;
            // Never shrinks: a hit at 40 metres gives 58, while one at 10 metres gives 37 and
            // leaves a radius of 40 as it is.
            near.Radius = MathF.Max(near.Radius, distance * 0.7f + 30);
            return;
        }

        // When the list is full, the hotspot with the lowest decayed score is overwritten in
        // place, so a held reference then shows the new location.
        if (_hotspots.Count < MaxHotspots)
            _hotspots.Add(near = new Hotspot());
        else
            near = _hotspots.MinBy(ScoreOf)!;
        (near.Center, near.Intensity, near.LastEventTime, near.Radius) = (position, intensity, GameTime.Now, HotspotRadius);
    }

    /// <summary>
    /// A hotspot of intensity 15, from one hit on one module, falls below 5 after 13 to 14 units of
    /// game time.
    /// </summary>
    private void DecayHotspots() => _hotspots.RemoveAll(static hotspot => ScoreOf(hotspot) < HotspotMinIntensity);

    /// <summary>
    /// Needs at least one vehicle, as the sum is divided by their number.
    /// </summary>
    private Vector3 FindCentre()
    {
        Vector3 sum = Vector3.Zero;
        foreach (BaseInitSystem vehicle in _vehicles)
            sum += vehicle.GetPosition();
        return sum / _vehicles.Count;
    }

    /// <summary>The most interesting vehicle besides the given one; -1 if no other is of interest.</summary>
    private (int Index, float Interest) FindBestVehicle(BaseInitSystem? except)
    {
        (int Index, float Interest) best = (-1, 0);
        for (int i = 0; i < _vehicles.Count; i++)
        {
            // Strictly greater: a tie goes to the earlier vehicle, and a score of 0 is never
            // chosen.
            if (_vehicles[i] != except && GetInterest(_vehicles[i]) is var interest && interest > best.Interest)
                best = (i, interest);
        }

        return best;
    }

    private (Hotspot? Hotspot, float Score) FindBestHotspot(Hotspot? except)
    {
        (Hotspot? Hotspot, float Score) best = (null, 0);
        foreach (Hotspot hotspot in _hotspots)
        {
            if (hotspot != except && ScoreOf(hotspot) * HotspotScoreScale is var score && score > best.Score)
                best = (hotspot, score);
        }

        return best;
    }

    /// <param name="Timestamp">When the score was written, in game time.</param>
    private readonly record struct InterestEntry(float Score, float Timestamp);

    /// <summary>A place where vehicles have been hit.</summary>
    internal sealed class Hotspot
    {
        public Vector3 Center;
        /// <summary>
        /// The value at LastEventTime; ScoreOf derives the current one.
        /// </summary>
        public float Intensity;
        public float LastEventTime;

        /// <summary>In metres.</summary>
        public float Radius;
    }
}
