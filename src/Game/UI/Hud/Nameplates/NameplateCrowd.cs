using Avalonia;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Keeps plates readable where vehicles stand close together in the picture. The enemy at which the player aims comes first, then
/// the other enemies, then friends, the nearer before the farther. A plate that would lie on one before it gives way; unless
/// it is aimed at, also to the rings of zones and to panels.
/// </summary>
internal sealed class NameplateCrowd
{
    private const float FadeSeconds = 0.2f;

    /// <summary>Against flicker: a plate comes back only with so much room around it, and passes another only if it is nearer by this share.</summary>
    private const float Clearance = 8, Lead = 0.15f;

    /// <summary>A vehicle that is further from the middle of the screen is not aimed at.</summary>
    private const float AimRadius = 90;

    private static readonly Comparison<Entry> ByRightOfWay = static (a, b) => (!a.IsEnemy, a.Rank).CompareTo((!b.IsEnemy, b.Rank));

    private readonly List<Entry> _entries = [];
    private readonly List<Rect> _taken = [];

    /// <summary>A plate that is seen in this frame.</summary>
    /// <param name="place">Of the middle of its lower edge.</param>
    /// <param name="fromAim">From its vehicle to the middle of the screen, in units of the screen.</param>
    public void Add(NameplateItem plate, Vector2 place, float distance, float fromAim, bool isEnemy)
    {
        float share = plate.HasRightOfWay ? 1 - Lead : 1;
        float rank = isEnemy && fromAim * share < AimRadius ? fromAim * share - AimRadius : distance * share;
        Size size = plate.NameSize;
        _entries.Add(new Entry(plate, new Rect(place.X - size.Width / 2, place.Y - size.Height, size.Width, size.Height), rank, isEnemy));
    }

    /// <summary>At the end of the frame: decides on the <see cref="NameplateItem.Presence"/> of all that were added.</summary>
    public void Settle(Control layer, float dt)
    {
        _entries.Sort(ByRightOfWay);
        int next = 0;
        if (_entries is [{ Rank: < 0 }, ..])
            Decide(_entries[next++], dt);

        HudObstacle.Collect(layer, _taken);
        for (; next < _entries.Count; next++)
            Decide(_entries[next], dt);

        _entries.Clear();
        _taken.Clear();
    }

    private void Decide(in Entry entry, float dt)
    {
        NameplateItem plate = entry.Plate;
        plate.HasRightOfWay = HudObstacle.IsFree(plate.HasRightOfWay ? entry.Area : entry.Area.Inflate(Clearance), _taken);
        if (plate.HasRightOfWay)
            _taken.Add(entry.Area);
        plate.Presence = Math.Clamp(plate.Presence + (plate.HasRightOfWay ? dt : -dt) / FadeSeconds, 0, 1);
    }

    /// <param name="Rank">The lower, the earlier; negative for those that are aimed at.</param>
    private readonly record struct Entry(NameplateItem Plate, Rect Area, float Rank, bool IsEnemy);
}
