namespace Vantrel.Engine;

/// <summary>
/// Oriented box. Triangles get a moving separating-axis test over 13 axes (Akenine-Möller, "Fast 3D Triangle-Box Overlap Testing", 2001):
/// each axis has its time of meeting, and the last one to meet is the hit.
/// </summary>
internal readonly struct QueryBox : IQueryShape
{
    private readonly Vector3 _half;
    private readonly Quaternion _rotation;
    private readonly Quaternion _back;

    public QueryBox(Vector3 center, Vector3 half, Quaternion rotation)
    {
        Center = center;
        _half = half;
        _rotation = rotation;
        _back = Quaternion.Conjugate(rotation);
        Extents = new Bounds(-half, half).Transformed(Matrix4x4.CreateFromQuaternion(rotation)).Extents;
    }

    public Vector3 Center { get; }
    public Vector3 Extents { get; }

    public bool OverlapsFace(in Face face)
    {
        Face own = ToOwn(face);
        var axes = new SatInterval(Vector3.Zero, float.PositiveInfinity);
        return TryAxes(own, ref axes);
    }

    public bool OverlapsCapsule(Vector3 a, Vector3 b, float radius)
    {
        Vector3 ownA = ToOwn(a);
        Vector3 ownB = ToOwn(b);
        if (Vector3.Clamp(ownA, -_half, _half) == ownA)
            return true;

        var round = new QueryCapsule(ownA, ownB - ownA, radius);
        foreach (ref readonly Face face in CubeShape.Faces)
        {
            if (round.OverlapsFace(Sized(face)))
                return true;
        }

        return false;
    }

    public bool SweepFace(in Face face, Vector3 dir, bool includeBackFaces, ref SweepHit hit)
    {
        if (Vector3.Dot(dir, face.Cross) >= 0 && !includeBackFaces)
            return false;

        Face own = ToOwn(face);
        Vector3 ownDir = Vector3.Transform(dir, _back);
        var axes = new SatInterval(ownDir, hit.Distance);
        if (!TryAxes(own, ref axes))
            return false;

        if (axes.Enter <= 0)
        {
            // A box that stands on the face and moves into it is stopped; one that slides off its rim normally is not.
            bool isOnFace = MathF.Abs(Vector3.Dot(axes.PushOut, Vector3.Normalize(own.Cross))) > 0.999f;
            if (!includeBackFaces && !isOnFace && Vector3.Dot(ownDir, axes.PushOut) >= 0)
                return false;

            hit = new SweepHit { Distance = 0, Point = Center, Normal = -dir };
            return true;
        }

        hit.Distance = axes.Enter;
        hit.Normal = Vector3.Transform(Vector3.Normalize(axes.Normal), _rotation);
        hit.Point = Center + dir * axes.Enter + Vector3.Transform(MiddleOfContact(own, ownDir * axes.Enter), _rotation);
        return true;
    }

    /// <summary>In the frame of the box, the ball or capsule flies towards it.</summary>
    public bool SweepCapsule(Vector3 a, Vector3 b, float radius, Vector3 dir, ref SweepHit hit)
    {
        Vector3 ownA = ToOwn(a);
        Vector3 ownDir = Vector3.Transform(-dir, _back);
        var round = new QueryCapsule(ownA, ToOwn(b) - ownA, radius);
        var own = new SweepHit { Distance = hit.Distance };
        bool isHit = false;
        if (Vector3.Clamp(round.Center, -_half, _half) == round.Center)
        {
            own.Distance = 0;
            isHit = true;
        }
        else
        {
            foreach (ref readonly Face face in CubeShape.Faces)
                isHit |= round.SweepFace(Sized(face), ownDir, false, ref own);
        }

        if (!isHit)
            return false;

        hit = own.Distance == 0
            ? new SweepHit { Distance = 0, Point = Center, Normal = -dir }
            : new SweepHit
            {
                Distance = own.Distance,
                Point = Center + dir * own.Distance + Vector3.Transform(own.Point, _rotation),
                Normal = -Vector3.Transform(own.Normal, _rotation)
            };
        return true;
    }

    private Vector3 ToOwn(Vector3 point) => Vector3.Transform(point - Center, _back);
    private Face ToOwn(in Face face) => new(ToOwn(face.A), ToOwn(face.B), ToOwn(face.C), face.Index);
    private Face Sized(in Face unit) => new(unit.A * _half * 2, unit.B * _half * 2, unit.C * _half * 2, unit.Index);

    private bool TryAxes(in Face face, ref SatInterval axes)
    {
        if (!axes.Try(Vector3.UnitX, _half, face) || !axes.Try(Vector3.UnitY, _half, face) || !axes.Try(Vector3.UnitZ, _half, face) ||
            !axes.Try(face.Cross, _half, face))
            return false;

        return TryEdge(face.B - face.A, face, ref axes) && TryEdge(face.C - face.B, face, ref axes) && TryEdge(face.A - face.C, face, ref axes);
    }

    private bool TryEdge(Vector3 edge, in Face face, ref SatInterval axes) =>
        axes.Try(new Vector3(0, -edge.Z, edge.Y), _half, face) &&
        axes.Try(new Vector3(edge.Z, 0, -edge.X), _half, face) &&
        axes.Try(new Vector3(-edge.Y, edge.X, 0), _half, face);

    /// <summary>Centre of the part of a triangle that lies on the moved box.</summary>
    private Vector3 MiddleOfContact(in Face face, Vector3 moved)
    {
        Span<Vector3> corners = stackalloc Vector3[12];
        Span<Vector3> cut = stackalloc Vector3[12];
        corners[0] = face.A - moved;
        corners[1] = face.B - moved;
        corners[2] = face.C - moved;
        int count = 3;
        for (int axis = 0; axis < 3 && count > 0; axis++)
        {
            // A little tolerance, since box and triangle only just touch.
            float side = _half[axis] + 1e-3f;
            count = Polygon.Clip(corners[..count], cut, axis, -side, keepAbove: true);
            count = Polygon.Clip(cut[..count], corners, axis, side, keepAbove: false);
        }

        if (count == 0)
            return Nearest.OnFace(moved, face) - moved;

        Vector3 sum = Vector3.Zero;
        foreach (Vector3 corner in corners[..count])
            sum += corner;
        return sum / count;
    }

    /// <summary>The time in which a box at the origin and a triangle overlap on every axis tried so far.</summary>
    private struct SatInterval(Vector3 dir, float distance)
    {
        private float _leave = distance;
        private float _leastDepth = float.PositiveInfinity;

        public float Enter = float.NegativeInfinity;

        /// <summary>The axis on which box and triangle meet last. It points against the direction of motion.</summary>
        public Vector3 Normal;

        /// <summary>Direction of the shortest way out for a box that overlaps from the start.</summary>
        public Vector3 PushOut;

        /// <summary>Tests one more axis. False if box and triangle do not meet.</summary>
        public bool Try(Vector3 axis, Vector3 half, in Face face)
        {
            float a = Vector3.Dot(axis, face.A);
            float b = Vector3.Dot(axis, face.B);
            float c = Vector3.Dot(axis, face.C);
            float projectedExtent = Vector3.Dot(Vector3.Abs(axis), half);
            float toLow = MathF.Min(a, MathF.Min(b, c)) - projectedExtent;
            float toHigh = MathF.Max(a, MathF.Max(b, c)) + projectedExtent;
            float length = axis.Length();
            float depth = MathF.Min(toHigh, -toLow) / length;
            if (length > 1e-6f && depth < _leastDepth)
            {
                _leastDepth = depth;
                PushOut = (toHigh < -toLow ? axis : -axis) / length;
            }

            float speed = Vector3.Dot(axis, dir);
            if (MathF.Abs(speed) < 1e-12f)
                return toLow <= 0 && toHigh >= 0;

            float enter = (speed > 0 ? toLow : toHigh) / speed;
            float leave = (speed > 0 ? toHigh : toLow) / speed;
            if (enter > Enter)
            {
                Enter = enter;
                Normal = speed > 0 ? -axis : axis;
            }

            _leave = MathF.Min(_leave, leave);
            return Enter <= _leave && _leave >= 0;
        }
    }
}
