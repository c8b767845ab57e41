namespace Vantrel.Engine;

/// <summary>
/// A turned box. Against triangles it looks for an axis on which the two stay apart, as the separating-axis theorem allows for all
/// forms without hollows; on the way each axis has its time of meeting, and the last one to meet is the hit.
/// </summary>
internal readonly struct BoxProbe : IProbe
{
    private readonly Vector3 _half;
    private readonly Quaternion _rotation;
    private readonly Quaternion _back;

    public BoxProbe(Vector3 center, Vector3 half, Quaternion rotation)
    {
        Center = center;
        _half = half;
        _rotation = rotation;
        _back = Quaternion.Conjugate(rotation);
        Reach = new Bounds(-half, half).Moved(Matrix4x4.CreateFromQuaternion(rotation)).Extents;
    }

    public Vector3 Center { get; }
    public Vector3 Reach { get; }

    public bool Touches(in Face face)
    {
        Face own = ToOwn(face);
        var way = new Way(Vector3.Zero, float.PositiveInfinity);
        return TryAxes(own, ref way);
    }

    public bool TouchesRound(Vector3 a, Vector3 b, float radius)
    {
        Vector3 ownA = ToOwn(a);
        Vector3 ownB = ToOwn(b);
        if (Vector3.Clamp(ownA, -_half, _half) == ownA)
            return true;

        var round = new RoundProbe(ownA, ownB - ownA, radius);
        foreach (ref readonly Face face in CubeShape.Faces)
        {
            if (round.Touches(Sized(face)))
                return true;
        }

        return false;
    }

    public bool Meets(in Face face, Vector3 dir, bool takesBackFaces, ref ProbeHit hit)
    {
        if (Vector3.Dot(dir, face.Cross) >= 0 && !takesBackFaces)
            return false;

        Face own = ToOwn(face);
        Vector3 ownDir = Vector3.Transform(dir, _back);
        var way = new Way(ownDir, hit.Distance);
        if (!TryAxes(own, ref way))
            return false;

        if (way.Enter <= 0)
        {
            // Whoever stands on the face itself and moves into it is stopped; whoever slides off its rim is not.
            bool isOnFace = MathF.Abs(Vector3.Dot(way.Out, Vector3.Normalize(own.Cross))) > 0.999f;
            if (!takesBackFaces && !isOnFace && Vector3.Dot(ownDir, way.Out) >= 0)
                return false;

            hit = new ProbeHit { Distance = 0, Point = Center, Normal = -dir };
            return true;
        }

        hit.Distance = way.Enter;
        hit.Normal = Vector3.Transform(Vector3.Normalize(way.Normal), _rotation);
        hit.Point = Center + dir * way.Enter + Vector3.Transform(MiddleOfContact(own, ownDir * way.Enter), _rotation);
        return true;
    }

    /// <summary>Seen from the box, the ball or capsule comes flying towards it.</summary>
    public bool MeetsRound(Vector3 a, Vector3 b, float radius, Vector3 dir, ref ProbeHit hit)
    {
        Vector3 ownA = ToOwn(a);
        Vector3 ownDir = Vector3.Transform(-dir, _back);
        var round = new RoundProbe(ownA, ToOwn(b) - ownA, radius);
        var own = new ProbeHit { Distance = hit.Distance };
        bool isHit = false;
        if (Vector3.Clamp(round.Center, -_half, _half) == round.Center)
        {
            own.Distance = 0;
            isHit = true;
        }
        else
        {
            foreach (ref readonly Face face in CubeShape.Faces)
                isHit |= round.Meets(Sized(face), ownDir, false, ref own);
        }

        if (!isHit)
            return false;

        hit = own.Distance == 0
            ? new ProbeHit { Distance = 0, Point = Center, Normal = -dir }
            : new ProbeHit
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

    private bool TryAxes(in Face face, ref Way way)
    {
        if (!way.Try(Vector3.UnitX, _half, face) || !way.Try(Vector3.UnitY, _half, face) || !way.Try(Vector3.UnitZ, _half, face) ||
            !way.Try(face.Cross, _half, face))
            return false;

        return TryEdge(face.B - face.A, face, ref way) && TryEdge(face.C - face.B, face, ref way) && TryEdge(face.A - face.C, face, ref way);
    }

    private bool TryEdge(Vector3 edge, in Face face, ref Way way) =>
        way.Try(new Vector3(0, -edge.Z, edge.Y), _half, face) &&
        way.Try(new Vector3(edge.Z, 0, -edge.X), _half, face) &&
        way.Try(new Vector3(-edge.Y, edge.X, 0), _half, face);

    /// <summary>The middle of the part of a triangle that lies on the moved box.</summary>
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
            // A little room, since the two only just touch.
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
    private struct Way(Vector3 dir, float distance)
    {
        private float _leave = distance;
        private float _leastDepth = float.PositiveInfinity;

        public float Enter = float.NegativeInfinity;

        /// <summary>The axis that meets last, turned against the box.</summary>
        public Vector3 Normal;

        /// <summary>The shortest way out for a box that overlaps from the start.</summary>
        public Vector3 Out;

        /// <summary>False if the two never meet.</summary>
        public bool Try(Vector3 axis, Vector3 half, in Face face)
        {
            float a = Vector3.Dot(axis, face.A);
            float b = Vector3.Dot(axis, face.B);
            float c = Vector3.Dot(axis, face.C);
            float reach = Vector3.Dot(Vector3.Abs(axis), half);
            float toLow = MathF.Min(a, MathF.Min(b, c)) - reach;
            float toHigh = MathF.Max(a, MathF.Max(b, c)) + reach;
            float length = axis.Length();
            float depth = MathF.Min(toHigh, -toLow) / length;
            if (length > 1e-6f && depth < _leastDepth)
            {
                _leastDepth = depth;
                Out = (toHigh < -toLow ? axis : -axis) / length;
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
