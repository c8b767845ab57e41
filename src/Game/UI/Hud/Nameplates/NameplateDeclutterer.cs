using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Keeps plates readable where vehicles stand close together in the picture. The enemy at which the player aims comes first, then
/// the other enemies, then friends, the nearer before the farther. A plate that would lie on one before it gives way; unless
/// it is aimed at, also to the rings of zones and to panels.
/// </summary>
internal sealed class NameplateDeclutterer
{
    private const float FadeSeconds = 0.2f;

    /// <summary>Against flicker: a plate comes back only with so much room around it, and passes another only if it is nearer by this share.</summary>
    private const float OverlapHysteresis = 8, PriorityHysteresis = 0.15f;

    /// <summary>A vehicle that is further from the middle of the screen is not aimed at.</summary>
    private const float AimRadius = 90;

    private static readonly Comparison<Entry> ByPriority = static (a, b) => (!a.IsEnemy, a.Rank).CompareTo((!b.IsEnemy, b.Rank));

    private readonly List<Entry> _entries = [];
    private readonly List<Rect> _occupied = [];

    /// <summary>A plate that is seen in this frame.</summary>
    /// <param name="position">Of the middle of its lower edge.</param>
    /// <param name="fromAim">From its vehicle to the middle of the screen, in units of the screen.</param>
    public void Add(NameplateItem plate, Vector2 position, float distance, float fromAim, bool isEnemy)
    {
        float orderFactor = plate.IsUnobstructed ? 1 - PriorityHysteresis : 1;
        float rank = isEnemy && fromAim * orderFactor < AimRadius ? fromAim * orderFactor - AimRadius : distance * orderFactor;
        Size size = plate.NameSize;
        _entries.Add(new Entry(plate, new Rect(position.X - size.Width / 2, position.Y - size.Height, size.Width, size.Height), rank, isEnemy));
    }

    /// <summary>At the end of the frame: decides on the <see cref="NameplateItem.DeclutterOpacity"/> of all that were added.</summary>
    public void Resolve(Control layer, float dt)
    {
        _entries.Sort(ByPriority);
        int next = 0;
        if (_entries is [{ Rank: < 0 }, ..])
            ResolveOverlap(_entries[next++], dt);

        HudObstacle.Collect(layer, _occupied);
        for (; next < _entries.Count; next++)
            ResolveOverlap(_entries[next], dt);

        _entries.Clear();
        _occupied.Clear();
    }

    private void ResolveOverlap(in Entry entry, float dt)
    {
        NameplateItem plate = entry.Plate;
        plate.IsUnobstructed = HudObstacle.IsFree(plate.IsUnobstructed ? entry.Area : entry.Area.Inflate(OverlapHysteresis), _occupied);
        if (plate.IsUnobstructed)
            _occupied.Add(entry.Area);
        plate.DeclutterOpacity = Math.Clamp(plate.DeclutterOpacity + (plate.IsUnobstructed ? dt : -dt) / FadeSeconds, 0, 1);
    }

    /// <param name="Rank">The lower, the earlier; negative for those that are aimed at.</param>
    private readonly record struct Entry(NameplateItem Plate, Rect Area, float Rank, bool IsEnemy);
}
