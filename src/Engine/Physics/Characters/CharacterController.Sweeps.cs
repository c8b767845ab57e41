namespace Vantrel.Engine;

// How a character moves: depenetration, then collide and slide. Positions are those of the capsule's centre; only the result is written to
// the scene.
public sealed partial class CharacterController
{
    /// <summary>Limit on the slides of one move: a corner of two walls on a slope takes three.</summary>
    private const int MaxSlides = 4;
    private const float MinMove = 1e-5f;

    /// <summary>Ground steeper than this, in degrees, is not followed downhill, even if the character could walk up it.</summary>
    private const float MaxDescentSlope = 60;

    private readonly List<ControllerHit> _touched = [];
    private readonly Collider[] _overlaps = new Collider[8];

    /// <summary>Colliders within <see cref="_nearBounds"/>. A move makes half a dozen queries for the same few obstacles.</summary>
    private readonly List<Collider> _near = [];
    private Bounds _nearBounds = Bounds.Empty;

    /// <summary>The body that pushes the character at present. While it does, it is no obstacle.</summary>
    private RigidBody? _shover;

    private QueryParameters Obstacles => new()
    {
        LayerMask = (Queries!.Layers.GetMask(Object.Layer) | IncludeLayers) & ~ExcludeLayers,
        Triggers = TriggerMode.Ignore,
        IgnoredBody = _shover?.Id ?? BodyId
    };

    /// <summary>Colliders that the capsule may touch on its way from a position.</summary>
    private List<Collider> Near(Vector3 at, Vector3 displacement)
    {
        const float margin = 0.5f;
        Vector3 extents = HalfAxis + new Vector3(Radius + SkinWidth);
        var needed = new Bounds(Vector3.Min(at, at + displacement) - extents, Vector3.Max(at, at + displacement) + extents);
        if (_nearBounds.Contains(needed.Min) && _nearBounds.Contains(needed.Max))
            return _near;

        _near.Clear();
        _nearBounds = needed.Grown(margin);
        QueryParameters obstacles = Obstacles with { IgnoredBody = 0 };
        Queries!.CollectNearbyStatic(_nearBounds, obstacles, _near);
        Queries.CollectNearbyMoving(_nearBounds, obstacles, _near);
        return _near;
    }

    /// <summary>
    /// Pushes the capsule out of ground and walls, and out of bodies that have run into it. Other characters without
    /// a body have to leave by themselves.
    /// </summary>
    private Vector3 Depenetrate(Vector3 at)
    {
        int count = Queries!.OverlapCapsule(Near(at, Vector3.Zero), at - HalfAxis, at + HalfAxis, Radius, Obstacles, _overlaps);
        foreach (Collider other in _overlaps.AsSpan(0, count))
        {
            if (other.AttachedBody is { } body)
                PushOutOf(ref at, other, body);
            if (!other.IsStatic)
                continue;

            Vector3 away = SeparationFrom(other, at, out _);
            float gap = away.Length();
            at += gap > MinMove ? away * (MathF.Max(0, Radius + SkinWidth - gap) / gap) : Vector3.UnitY * Radius;
        }

        Array.Clear(_overlaps);
        return at;
    }

    /// <summary>Moves the character out of a body's way, as far as walls allow. A body below the character lifts it.</summary>
    private void PushOutOf(ref Vector3 at, Collider other, RigidBody body)
    {
        Vector3 away = SeparationFrom(other, at, out Vector3 nearest);
        float gap = away.Length();
        if (gap >= Radius)
            return;

        Vector3 shove = gap > MinMove ? away * ((Radius + SkinWidth - gap) / gap) : FindEscape(other, at);
        if (shove == Vector3.Zero)
            return;

        Vector3 normal = Vector3.Normalize(shove), heading = body.GetPointVelocity(nearest) with { Y = 0 };
        _touched.Add(new ControllerHit(other, nearest, normal, Vector3.Zero));
        _shover = body;
        if (IsWalkable(normal))
        {
            SweepMove(ref at, Vector3.UnitY, shove.Length() / normal.Y, out _);
        }
        else
        {
            // A flat front would push the character ahead for ever, so the character also slips towards the nearer corner.
            Vector3 across = heading.Length() > MinMove ? Vector3.Cross(Vector3.UnitY, Vector3.Normalize(heading)) : Vector3.Zero;
            Vector3 slip = across * MathF.CopySign(Vector3.Cross(shove, across).Length(), Vector3.Dot(across, at - body.WorldCenterOfMass));
            Slide(ref at, shove with { Y = 0 } + slip);
        }

        _shover = null;
    }

    /// <summary>A short level way out of a collider that contains the capsule's axis; zero if there is none near.</summary>
    private Vector3 FindEscape(Collider other, Vector3 at)
    {
        const int directions = 8, maxSteps = 12;
        for (int step = 1; step <= maxSteps; step++)
        {
            for (int turn = 0; turn < directions; turn++)
            {
                Vector3 offset = Vector3.Transform(Vector3.UnitZ, Turn.Euler(0, turn * 360f / directions, 0)) * (step * Radius);
                if (SeparationFrom(other, at + offset, out _).Length() >= Radius)
                    return offset;
            }
        }

        return Vector3.Zero;
    }

    /// <summary>Vector from the nearest point of a collider to the nearest point of the capsule's axis.</summary>
    private Vector3 SeparationFrom(Collider other, Vector3 at, out Vector3 nearest)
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

    private CollisionFlags Walk(ref Vector3 at, Vector3 displacement)
    {
        Vector3 start = at;
        if (!Slide(ref at, displacement))
            return CollisionFlags.None;
        if (!IsGrounded || StepOffset <= 0)
            return CollisionFlags.Sides;

        // Second try, lifted by a step. It counts if the character gets farther and comes down on ground that is no higher than a step.
        int touchedBefore = _touched.Count;
        Vector3 over = start;
        SweepMove(ref over, Vector3.UnitY, StepOffset, out _);
        bool isBlocked = Slide(ref over, displacement);
        float sole = start.Y - Height / 2 - SkinWidth;
        if (Vector3.Dot(over - at, displacement) > MinMove * displacement.Length() && SweepMove(ref over, -Vector3.UnitY, over.Y - start.Y + SkinWidth, out RayHit tread) &&
            tread.Point.Y - sole <= StepOffset + SkinWidth && CanStandOn(tread))
        {
            at = over;
            return isBlocked ? CollisionFlags.Sides : CollisionFlags.None;
        }

        _touched.RemoveRange(touchedBefore, _touched.Count - touchedBefore);
        return CollisionFlags.Sides;
    }

    /// <summary>Collide and slide over a level distance: up slopes without loss, along walls with the remainder. True if there was a wall.</summary>
    private bool Slide(ref Vector3 at, Vector3 displacement)
    {
        Vector3 wanted = displacement;
        bool isBlocked = false;
        for (int slide = 0; slide < MaxSlides && displacement.Length() is > MinMove and var length; slide++)
        {
            Vector3 from = at, direction = displacement / length;
            if (!SweepMove(ref at, direction, length, out RayHit hit))
                break;

            Touch(hit, direction);
            displacement = (displacement - (at - from)) with { Y = 0 };
            if (IsWalkable(hit.Normal))
            {
                displacement.Y = -Vector3.Dot(displacement, hit.Normal) / hit.Normal.Y;
                continue;
            }

            isBlocked = true;
            Vector3 wall = hit.Normal with { Y = 0 };
            displacement -= wall * (Vector3.Dot(displacement, wall) / MathF.Max(wall.LengthSquared(), MinMove));

            // In a corner, the second wall may turn the character against the direction it wants.
            if (Vector3.Dot(displacement, wanted) <= 0)
                break;
        }

        return isBlocked;
    }

    /// <summary>Moves up or down. Ceilings and walkable ground stop the character; on steeper ground it slides down.</summary>
    private CollisionFlags MoveVertically(ref Vector3 at, float rise)
    {
        Vector3 displacement = Vector3.UnitY * rise;
        for (int slide = 0; slide < MaxSlides; slide++)
        {
            Vector3 from = at;
            float length = displacement.Length();
            if (length <= MinMove || !SweepMove(ref at, displacement / length, length, out RayHit hit))
                return slide > 0 ? CollisionFlags.Sides : CollisionFlags.None;

            Touch(hit, displacement / length);
            if (rise > 0)
                return CollisionFlags.Above;
            if (CanStandOn(hit))
                return CollisionFlags.Below;

            displacement -= at - from;
            displacement -= hit.Normal * Vector3.Dot(displacement, hit.Normal);
        }

        // The character is wedged between steep sides, and stands on them.
        return CollisionFlags.Sides | CollisionFlags.Below;
    }

    private bool TrySnapToGround(ref Vector3 at, float distance)
    {
        Vector3 lowered = at;
        if (!SweepMove(ref lowered, -Vector3.UnitY, distance, out RayHit ground) || !CanStandOn(ground))
            return false;

        at = lowered;
        return true;
    }

    /// <summary>Sweeps until the capsule is <see cref="SkinWidth"/> away from an obstacle. True if it hit one.</summary>
    private bool SweepMove(ref Vector3 at, Vector3 direction, float distance, out RayHit hit)
    {
        const float shallowest = 0.1f;
        Span<RayHit> hits = stackalloc RayHit[4];
        float castDistance = distance + SkinWidth / shallowest;
        int count = Queries!.CapsuleCast(Near(at, direction * castDistance), at - HalfAxis, at + HalfAxis, Radius, direction, castDistance, Obstacles, hits);
        float free = distance;
        hit = default;
        foreach (ref RayHit found in hits[..count])
        {
            if (found.ColliderId == Id)
                continue;

            // A sweep that starts in contact reports neither point nor normal of the surface.
            if (found.Distance == 0 && SeparationFrom(found.Collider!, at, out found.Point) is var away && away.Length() > MinMove)
                found.Normal = Vector3.Normalize(away);

            float approach = -Vector3.Dot(direction, found.Normal);
            float clearance = found.Distance - SkinWidth / MathF.Max(approach, shallowest);
            if (approach > 1e-3f && clearance < free)
                (free, hit) = (clearance, found);
        }

        at += direction * MathF.Max(free, 0);
        return hit.ColliderId != 0;
    }

    private bool IsWalkable(Vector3 normal) => normal.Y > 0.01f && normal.Y >= MathF.Cos(SlopeLimit * Turn.ToRadians);

    /// <summary>On the edge of a stair the contact normal leans back, however level the stair is: the face behind the edge decides.</summary>
    private bool CanStandOn(in RayHit hit)
    {
        const float inwards = 0.01f, above = 0.1f;
        if (IsWalkable(hit.Normal))
            return true;

        Vector3 outwards = hit.Normal with { Y = 0 };
        if (hit.Normal.Y <= 0 || outwards.Length() < MinMove)
            return false;

        Span<RayHit> faces = stackalloc RayHit[2];
        Vector3 from = hit.Point - Vector3.Normalize(outwards) * inwards + Vector3.UnitY * above;
        foreach (RayHit face in faces[..Queries!.Raycast(Near(from, Vector3.UnitY * (-2 * above)), from, -Vector3.UnitY, 2 * above, Obstacles, faces)])
        {
            if (face.ColliderId == hit.ColliderId)
                return IsWalkable(face.Normal);
        }

        return false;
    }

    private void Touch(in RayHit hit, Vector3 direction) => _touched.Add(new ControllerHit(hit.Collider!, hit.Point, hit.Normal, direction));
}
