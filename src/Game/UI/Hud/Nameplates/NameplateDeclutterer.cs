using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Greedy label placement: keeps nameplates readable where vehicles overlap on the screen. Priority has the enemy that the player aims at,
/// then other enemies, then friends, each by distance. A plate that would cover one of higher priority fades. Unless aimed at, it also
/// gives way to zone rings and panels. The names of enemies also give way to the crosshair.
/// </summary>
internal sealed class NameplateDeclutterer
{
    private const float FadeSeconds = 0.2f;

    /// <summary>
    /// Against flicker: the free space on all sides that a faded plate needs to reappear,
    /// and the fraction by which it must be nearer than a visible plate to replace it.
    /// </summary>
    private const float OverlapHysteresis = 8, PriorityHysteresis = 0.15f;

    /// <summary>
    /// In units of the interface. Enemies within this distance of the screen's centre count as aimed at. For plates that are visible already,
    /// it is a little longer.
    /// </summary>
    private const float AimRadius = 90;

    /// <summary>
    /// In metres. A friend beside an enemy may be a little farther away, and still be the one under the crosshair. So he counts
    /// as behind the enemy only from the first distance on, and from the second one if his plate is visible already.
    /// </summary>
    private const float BehindDistance = 8, VisibleBehindDistance = 12;

    private static readonly Comparison<Entry> ByPriority = static (a, b) => (!a.IsEnemy, a.Rank).CompareTo((!b.IsEnemy, b.Rank));

    private readonly List<Entry> _entries = [];
    private readonly List<Rect> _occupied = [];

    /// <summary>
    /// Enemies whose names give way to the crosshair. Their plates take space only from vehicles behind them, but their hit points also from
    /// those of other enemies.
    /// </summary>
    private readonly List<Entry> _nameless = [];
    private Rect? _crosshair;
    private bool _hasHp;

    /// <summary>Adds a plate that is visible in this frame.</summary>
    /// <param name="position">Centre of its lower edge.</param>
    /// <param name="fromAim">Distance from its vehicle to the screen's centre, in units of the interface.</param>
    public void Add(NameplateItem plate, Vector2 position, float distance, float fromAim, bool isEnemy)
    {
        float orderFactor = plate.DeclutterOpacity > 0.5f ? 1 - PriorityHysteresis : 1;
        float rank = isEnemy && fromAim * orderFactor < AimRadius ? fromAim * orderFactor - AimRadius : distance * orderFactor;
        Size size = plate.NameSize;
        _entries.Add(new Entry(plate, new Rect(position.X - size.Width / 2, position.Y - size.Height, size.Width, size.Height), distance, rank, isEnemy));
    }

    /// <summary>Call this at the end of the frame: sets the <see cref="NameplateItem.DeclutterOpacity"/> of all added plates.</summary>
    /// <param name="crosshair">Its area on the layer; null if the player has none.</param>
    /// <param name="hasHp">Whether plates show hit points. An enemy's plate that gives way to the crosshair keeps them, but hides its names.</param>
    public void Resolve(Control layer, float dt, Rect? crosshair, bool hasHp)
    {
        (_crosshair, _hasHp) = (crosshair, hasHp);
        _entries.Sort(ByPriority);
        int next = 0;
        if (_entries is [{ Rank: < 0 }, ..])
            ResolveOverlap(_entries[next++], dt);

        HudObstacle.Collect(layer, _occupied);
        for (; next < _entries.Count; next++)
            ResolveOverlap(_entries[next], dt);

        _entries.Clear();
        _occupied.Clear();
        _nameless.Clear();
    }

    private void ResolveOverlap(in Entry entry, float dt)
    {
        NameplateItem plate = entry.Plate;
        Rect needed = plate.IsUnobstructed ? entry.Area : entry.Area.Inflate(OverlapHysteresis);
        bool isFree = HudObstacle.IsFree(needed, _occupied) && !IsBehindNameless(entry, needed);

        // A friend's plate may cover the crosshair: it fades as a whole, and the player must know at whom not to shoot.
        bool coversAim = entry.IsEnemy && _crosshair?.Intersects(needed) == true;
        if (isFree && coversAim)
            _nameless.Add(entry);
        else if (isFree)
            _occupied.Add(entry.Area);

        plate.IsUnobstructed = isFree && !coversAim;
        plate.IsShort = _hasHp && coversAim;
        plate.DeclutterOpacity = Math.Clamp(plate.DeclutterOpacity + (isFree && (_hasHp || !coversAim) ? dt : -dt) / FadeSeconds, 0, 1);
    }

    private bool IsBehindNameless(in Entry entry, Rect needed)
    {
        float margin = entry.Plate.IsUnobstructed ? VisibleBehindDistance : BehindDistance;
        foreach (Entry enemy in _nameless)
        {
            if ((entry.Distance > enemy.Distance + margin || entry.IsEnemy && _hasHp) && enemy.Area.Intersects(needed))
                return true;
        }

        return false;
    }

    /// <param name="Distance">In metres.</param>
    /// <param name="Rank">Sort key, lowest first; negative for plates that are aimed at.</param>
    private readonly record struct Entry(NameplateItem Plate, Rect Area, float Distance, float Rank, bool IsEnemy);
}
