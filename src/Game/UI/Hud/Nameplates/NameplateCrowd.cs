namespace Vantrel.Core;

/// <summary>
/// Keeps plates readable where vehicles stand close together in the picture: that of a friend gives way to any enemy's, and to that
/// of a nearer friend. An enemy's always shows.
/// </summary>
internal sealed class NameplateCrowd
{
    private const float FadeSeconds = 0.2f;

    /// <summary>Of the names on a plate, in units of the screen.</summary>
    private const float Width = 96, Height = 32;

    private static readonly Comparison<Entry> ByRightOfWay = static (a, b) =>
        a.IsEnemy != b.IsEnemy ? (a.IsEnemy ? -1 : 1) : a.Distance.CompareTo(b.Distance);

    private readonly List<Entry> _entries = [];
    private readonly List<Vector2> _taken = [];

    /// <summary>A plate that is seen in this frame.</summary>
    public void Add(NameplateItem plate, Vector2 place, float distance, bool isEnemy) => _entries.Add(new Entry(plate, place, distance, isEnemy));

    /// <summary>At the end of the frame: decides on the <see cref="NameplateItem.Presence"/> of all that were added.</summary>
    public void Settle(float dt)
    {
        _entries.Sort(ByRightOfWay);
        foreach ((NameplateItem plate, Vector2 place, _, bool isEnemy) in _entries)
        {
            bool stays = isEnemy || IsFree(place);
            if (stays)
                _taken.Add(place);
            plate.Presence = Math.Clamp(plate.Presence + (stays ? dt : -dt) / FadeSeconds, 0, 1);
        }

        _entries.Clear();
        _taken.Clear();
    }

    private bool IsFree(Vector2 place)
    {
        foreach (Vector2 other in _taken)
        {
            if (MathF.Abs(other.X - place.X) < Width && MathF.Abs(other.Y - place.Y) < Height)
                return false;
        }

        return true;
    }

    private readonly record struct Entry(NameplateItem Plate, Vector2 Place, float Distance, bool IsEnemy);
}
