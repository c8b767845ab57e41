namespace Vantrel.Engine;

// The parts of a move. Places are those of the capsule's middle; the scene hears of the result only.
public sealed partial class CharacterController
{
    /// <summary>A corner of two walls on a slope takes three slides.</summary>
    private const int MostSlides = 4;
    private const float LeastMove = 1e-5f;

    /// <summary>In degrees. Over a steeper edge a character falls.</summary>
    private const float SteepestDescent = 60;

    private readonly List<ControllerHit> _touched = [];
    private readonly Collider[] _overlaps = new Collider[8];

    /// <summary>What stands in <see cref="_seen"/>. A move asks half a dozen times for what is in its way, and it is always the same few things.</summary>
    private readonly List<Collider> _near = [];
    private Bounds _seen = Bounds.Empty;

    /// <summary>The body that is shoving it just now, which cannot also be in its way.</summary>
    private RigidBody? _shover;

    private QueryParameters Obstacles => new()
    {
        LayerMask = (Queries!.Layers.PartnersOf(Object.Layer) | IncludeLayers) & ~ExcludeLayers,
        Triggers = TriggerMode.Ignore,
        IgnoredBody = _shover?.Id ?? BodyId
    };

    /// <summary>Everything that a capsule may touch on its way from a place.</summary>
    private List<Collider> Near(Vector3 at, Vector3 way)
    {
        const float room = 0.5f;
        Vector3 reach = HalfAxis + new Vector3(Radius + SkinWidth);
        var needed = new Bounds(Vector3.Min(at, at + way) - reach, Vector3.Max(at, at + way) + reach);
        if (_seen.Contains(needed.Min) && _seen.Contains(needed.Max))
            return _near;

        _near.Clear();
        _seen = needed.Grown(room);
        QueryParameters obstacles = Obstacles with { IgnoredBody = 0 };
        Queries!.CollectNearFixed(_seen, obstacles, _near);
        Queries.CollectNearMoving(_seen, obstacles, _near);
        return _near;
    }

    /// <summary>Out of ground and walls that it was put into, and of bodies that have run into it. Another character has to leave by itself.</summary>
    private Vector3 Freed(Vector3 at)
    {
        int count = Queries!.OverlapCapsule(Near(at, Vector3.Zero), at - HalfAxis, at + HalfAxis, Radius, Obstacles, _overlaps);
        foreach (Collider other in _overlaps.AsSpan(0, count))
        {
            if (other.AttachedBody is { } body)
                Yield(ref at, other, body);
            if (!other.IsFixed)
                continue;

            Vector3 away = AwayFrom(other, at, out _);
            float gap = away.Length();
            at += gap > LeastMove ? away * (MathF.Max(0, Radius + SkinWidth - gap) / gap) : Vector3.UnitY * Radius;
        }

        Array.Clear(_overlaps);
        return at;
    }

    /// <summary>Makes room for a body, as far as walls allow. What it stands on lifts it.</summary>
    private void Yield(ref Vector3 at, Collider other, RigidBody body)
    {
        Vector3 away = AwayFrom(other, at, out Vector3 nearest);
        float gap = away.Length();
        if (gap >= Radius)
            return;

        Vector3 shove = gap > LeastMove ? away * ((Radius + SkinWidth - gap) / gap) : WayOutOf(other, at);
        if (shove == Vector3.Zero)
            return;

        Vector3 normal = Vector3.Normalize(shove), heading = body.GetPointVelocity(nearest) with { Y = 0 };
        _touched.Add(new ControllerHit(other, nearest, normal, Vector3.Zero));
        _shover = body;
        if (IsGentle(normal))
        {
            Advance(ref at, Vector3.UnitY, shove.Length() / normal.Y, out _);
        }
        else
        {
            // A flat front would push it ahead for ever: it also slips towards the nearer corner.
            Vector3 across = heading.Length() > LeastMove ? Vector3.Cross(Vector3.UnitY, Vector3.Normalize(heading)) : Vector3.Zero;
            Vector3 slip = across * MathF.CopySign(Vector3.Cross(shove, across).Length(), Vector3.Dot(across, at - body.WorldCenterOfMass));
            Slide(ref at, shove with { Y = 0 } + slip);
        }

        _shover = null;
    }

    /// <summary>The shortest level way out of something that has swallowed the capsule's axis; zero if there is none near.</summary>
    private Vector3 WayOutOf(Collider other, Vector3 at)
    {
        const int directions = 8, mostSteps = 12;
        for (int step = 1; step <= mostSteps; step++)
        {
            for (int turn = 0; turn < directions; turn++)
            {
                Vector3 way = Vector3.Transform(Vector3.UnitZ, Turn.Euler(0, turn * 360f / directions, 0)) * (step * Radius);
                if (AwayFrom(other, at + way, out _).Length() >= Radius)
                    return way;
            }
        }

        return Vector3.Zero;
    }

    /// <summary>From the nearest point of a collider to the nearest one of the capsule's axis.</summary>
    private Vector3 AwayFrom(Collider other, Vector3 at, out Vector3 nearest)
    {
        Vector3 onAxis = at;
        nearest = at;
        for (int round = 0; round < 3; round++)
        {
            nearest = other.ClosestPoint(onAxis);
            onAxis = at with { Y = Math.Clamp(nearest.Y, at.Y - HalfAxis.Y, at.Y + HalfAxis.Y) };
        }

        return onAxis - nearest;
    }

    private CollisionFlags Walk(ref Vector3 at, Vector3 way)
    {
        Vector3 start = at;
        if (!Slide(ref at, way))
            return CollisionFlags.None;
        if (!IsGrounded || StepOffset <= 0)
            return CollisionFlags.Sides;

        // The same way again, lifted by a step: it counts if it gets farther and comes down on something that is no higher than that.
        int touchedBefore = _touched.Count;
        Vector3 over = start;
        Advance(ref over, Vector3.UnitY, StepOffset, out _);
        bool isBlocked = Slide(ref over, way);
        float sole = start.Y - Height / 2 - SkinWidth;
        if (Vector3.Dot(over - at, way) > LeastMove * way.Length() && Advance(ref over, -Vector3.UnitY, over.Y - start.Y + SkinWidth, out RayHit tread) &&
            tread.Point.Y - sole <= StepOffset + SkinWidth && CanStandOn(tread))
        {
            at = over;
            return isBlocked ? CollisionFlags.Sides : CollisionFlags.None;
        }

        _touched.RemoveRange(touchedBefore, _touched.Count - touchedBefore);
        return CollisionFlags.Sides;
    }

    /// <summary>Covers a level way: up slopes without losing any of it, along walls with what is left. True if there was a wall.</summary>
    private bool Slide(ref Vector3 at, Vector3 way)
    {
        Vector3 wanted = way;
        bool isBlocked = false;
        for (int slide = 0; slide < MostSlides && way.Length() is > LeastMove and var length; slide++)
        {
            Vector3 from = at, direction = way / length;
            if (!Advance(ref at, direction, length, out RayHit hit))
                break;

            Touch(hit, direction);
            way = (way - (at - from)) with { Y = 0 };
            if (IsGentle(hit.Normal))
            {
                way.Y = -Vector3.Dot(way, hit.Normal) / hit.Normal.Y;
                continue;
            }

            isBlocked = true;
            Vector3 wall = hit.Normal with { Y = 0 };
            way -= wall * (Vector3.Dot(way, wall) / MathF.Max(wall.LengthSquared(), LeastMove));

            // In a corner the second wall would send it back along the first.
            if (Vector3.Dot(way, wanted) <= 0)
                break;
        }

        return isBlocked;
    }

    /// <summary>Ceilings and ground stop it; down what is too steep to stand on it slides.</summary>
    private CollisionFlags MoveVertically(ref Vector3 at, float rise)
    {
        Vector3 way = Vector3.UnitY * rise;
        for (int slide = 0; slide < MostSlides; slide++)
        {
            Vector3 from = at;
            float length = way.Length();
            if (length <= LeastMove || !Advance(ref at, way / length, length, out RayHit hit))
                return slide > 0 ? CollisionFlags.Sides : CollisionFlags.None;

            Touch(hit, way / length);
            if (rise > 0)
                return CollisionFlags.Above;
            if (CanStandOn(hit))
                return CollisionFlags.Below;

            way -= at - from;
            way -= hit.Normal * Vector3.Dot(way, hit.Normal);
        }

        // Wedged between steep sides.
        return CollisionFlags.Sides | CollisionFlags.Below;
    }

    private bool TrySettle(ref Vector3 at, float reach)
    {
        Vector3 lowered = at;
        if (!Advance(ref lowered, -Vector3.UnitY, reach, out RayHit ground) || !CanStandOn(ground))
            return false;

        at = lowered;
        return true;
    }

    /// <summary>Goes straight on until it is a skin away from something. True if it met anything.</summary>
    private bool Advance(ref Vector3 at, Vector3 direction, float distance, out RayHit hit)
    {
        const float shallowest = 0.1f;
        Span<RayHit> hits = stackalloc RayHit[4];
        float reach = distance + SkinWidth / shallowest;
        int count = Queries!.CapsuleCast(Near(at, direction * reach), at - HalfAxis, at + HalfAxis, Radius, direction, reach, Obstacles, hits);
        float free = distance;
        hit = default;
        foreach (ref RayHit found in hits[..count])
        {
            if (found.ColliderId == Id)
                continue;

            // A sweep that begins in touch does not say with what.
            if (found.Distance == 0 && AwayFrom(found.Collider!, at, out found.Point) is var away && away.Length() > LeastMove)
                found.Normal = Vector3.Normalize(away);

            float approach = -Vector3.Dot(direction, found.Normal);
            float room = found.Distance - SkinWidth / MathF.Max(approach, shallowest);
            if (approach > 1e-3f && room < free)
                (free, hit) = (room, found);
        }

        at += direction * MathF.Max(free, 0);
        return hit.ColliderId != 0;
    }

    private bool IsGentle(Vector3 normal) => normal.Y > 0.01f && normal.Y >= MathF.Cos(SlopeLimit * Turn.ToRadians);

    /// <summary>On the edge of a stair the contact leans back, however level the stair is: the face behind the edge decides.</summary>
    private bool CanStandOn(in RayHit hit)
    {
        const float inwards = 0.01f, above = 0.1f;
        if (IsGentle(hit.Normal))
            return true;

        Vector3 outwards = hit.Normal with { Y = 0 };
        if (hit.Normal.Y <= 0 || outwards.Length() < LeastMove)
            return false;

        Span<RayHit> faces = stackalloc RayHit[2];
        Vector3 from = hit.Point - Vector3.Normalize(outwards) * inwards + Vector3.UnitY * above;
        foreach (RayHit face in faces[..Queries!.Raycast(Near(from, Vector3.UnitY * (-2 * above)), from, -Vector3.UnitY, 2 * above, Obstacles, faces)])
        {
            if (face.ColliderId == hit.ColliderId)
                return IsGentle(face.Normal);
        }

        return false;
    }

    private void Touch(in RayHit hit, Vector3 direction) => _touched.Add(new ControllerHit(hit.Collider!, hit.Point, hit.Normal, direction));
}
