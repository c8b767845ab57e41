namespace Vantrel.Core;

// Turns a corridor of triangles into waypoints.
internal sealed partial class PathSearch
{
    /// <summary>A passage with less room than this beside the vehicle is taken right through its middle.</summary>
    private const float MinClearance = 0.5f;

    /// <summary>Largest bend of a segment: a fraction of its length, up to a maximum in metres.</summary>
    private const float BendShare = 0.15f, MaxBend = 10;

    /// <summary>The distance to the shore is checked about every this many metres along a path; less often for ships.</summary>
    private const float ShoreStep = 6;

    private readonly List<(Vector3 Left, Vector3 Right)> _portals = [];
    private readonly List<Vector3> _corners = [];
    private int _bends;

    private void LayWaypoints()
    {
        int last = _corridorEdges.Count == 0 ? _request.StartTriangle : _graph.Neighbors[_corridorEdges[^1]];
        Vector3 end = _graph.ClosestPointInTriangle(last, _request.End);
        end = OffShore(end);
        _bends = 0;
        Waypoints.Add(_request.Start);
        if (_corridorEdges.Count == 0)
        {
            Waypoints.Add(end);
            return;
        }

        OpenPortals();
        Funnel.PullTight(_request.Start, _portals, end, _corners);
        for (int i = 1; i < _corners.Count - 1; i++)
            AddCorner(_corners[i - 1], _corners[i], _corners[i + 1]);
        AddStretch(end);
        KeepOffBorders();
        KeepOffShore();
    }

    /// <summary>Computes the part of each edge that the vehicle's centre may cross.</summary>
    private void OpenPortals()
    {
        float radius = _request.Profile.vehicleRadius;
        _portals.Clear();
        foreach (int edge in _corridorEdges)
        {
            (Vector3 left, Vector3 right) = _graph.GetPortal(edge);
            float width = Vector2.Distance(Flat(left), Flat(right));
            float fraction = width < 2 * radius + MinClearance ? 0.5f : radius / width;
            _portals.Add((Vector3.Lerp(left, right, fraction), Vector3.Lerp(right, left, fraction)));
        }
    }

    /// <summary>Rounds a corner by a quadratic Bézier curve, as far as the neighbouring segments leave room.</summary>
    private void AddCorner(Vector3 before, Vector3 corner, Vector3 after)
    {
        const float maxSegmentFraction = 0.4f, minRadius = 0.1f;
        Vector3 back = before - corner, on = after - corner;
        float radius = MathF.Min(_request.Profile.cornerRadius, maxSegmentFraction * MathF.Min(back.Length(), on.Length()));
        if (radius < minRadius)
        {
            AddStretch(corner);
            return;
        }

        Vector3 begin = corner + Vector3.Normalize(back) * radius, end = corner + Vector3.Normalize(on) * radius;
        AddStretch(begin);
        Waypoints.Add((begin + 2 * corner + end) / 4);
        Waypoints.Add(end);
    }

    /// <summary>Adds a segment to a point. Long ones are bent a little where there is room, as no driver keeps an exactly straight line.</summary>
    private void AddStretch(Vector3 to)
    {
        Vector3 from = Waypoints[^1], offset = to - from;
        float length = Flat(offset).Length();
        int parts = (int)(length / _request.Profile.maxSegmentLength) + 1;
        if (parts > 1)
        {
            var lateral = new Vector3(-offset.Z / length, 0, offset.X / length);
            float bend = MathF.Min(BendShare * length, MaxBend) * (Noise(_request.Seed, _bends++) * 2 - 1);
            for (int i = 1; i < parts; i++)
            {
                float fraction = (float)i / parts;
                Vector3 position = from + offset * fraction;
                float radius = _request.Profile.vehicleRadius;
                float clearance = MathF.Max(0, _graph.FindBorder(position, MaxBend + radius, out _, _request.AreaMask) - radius);
                Waypoints.Add(position + lateral * Math.Clamp(bend * MathF.Sin(MathF.PI * fraction), -clearance, clearance));
            }
        }

        Waypoints.Add(to);
    }

    /// <summary>Moves waypoints away from borders that they are too close to, since the rounding cuts corners.</summary>
    private void KeepOffBorders()
    {
        float radius = _request.Profile.vehicleRadius;
        for (int i = 1; i < Waypoints.Count - 1; i++)
        {
            Vector3 position = Waypoints[i];
            float distance = _graph.FindBorder(position, radius, out Vector3 border, _request.AreaMask);
            Vector3 away = (position - border) with { Y = 0 };
            if (distance >= radius || away.LengthSquared() < 1e-3f)
                continue;

            // In a narrow passage, the moved point may be in the opposite wall. Then the old one stays.
            Vector3 moved = position + Vector3.Normalize(away) * (radius - distance);
            if (_graph.IsOnMesh(moved, _request.AreaMask))
                Waypoints[i] = moved;
        }
    }

    /// <summary>Leads the path farther from the shore, with more points, where it comes too close.</summary>
    private void KeepOffShore()
    {
        if (float.IsNegativeInfinity(_graph.WaterLevel))
            return;

        _corners.Clear();
        _corners.AddRange(Waypoints);
        Waypoints.RemoveRange(1, Waypoints.Count - 1);
        float step = MathF.Max(ShoreStep, _request.Profile.shoreClearance * 0.75f);
        for (int i = 1; i < _corners.Count; i++)
        {
            int parts = (int)(Vector3.Distance(_corners[i - 1], _corners[i]) / step) + 1;
            bool wasMoved = false;
            for (int part = 1; part <= parts; part++)
            {
                Vector3 position = Vector3.Lerp(_corners[i - 1], _corners[i], (float)part / parts), moved = OffShore(position);
                if (moved != position && !wasMoved && part > 1)
                    AddAhead(Vector3.Lerp(_corners[i - 1], _corners[i], (part - 1f) / parts));
                if (moved != position || wasMoved || part == parts)
                    AddAhead(moved);
                wasMoved = moved != position;
            }
        }

        if (Waypoints[^1] != _corners[^1])
            Waypoints.Add(_corners[^1]);

        // Skip points that are too close to the last one: they would make a zigzag.
        void AddAhead(Vector3 point)
        {
            if (Vector3.Distance(point, Waypoints[^1]) > step / 2)
                Waypoints.Add(point);
        }
    }

    /// <summary>Moves a point away from the shore by hill climbing, in steps, so that in a narrow ford it ends in the middle.</summary>
    private Vector3 OffShore(Vector3 position)
    {
        const int directions = 8, maxSteps = 12;
        float wanted = _request.Profile.shoreClearance, step = wanted / 6;
        if (_graph.FindShore(position, wanted, out _, _request.AreaMask) > wanted - step)
            return position;

        float clearance = RoomAt(position);
        for (int i = 0; i < maxSteps && clearance < wanted; i++)
        {
            Vector3 from = position;
            for (int direction = 0; direction < directions; direction++)
            {
                (float sin, float cos) = MathF.SinCos(direction * MathF.Tau / directions);
                Vector3 next = from + new Vector3(cos, 0, sin) * step;
                if (RoomAt(next) is var more && more > clearance + step / 4)
                    (position, clearance) = (next, more);
            }

            if (position == from)
                break;
        }

        return position;

        // Distance to the shore; negative where the vehicle cannot drive.
        float RoomAt(Vector3 point) =>
            _graph.FindShore(point, 2 * wanted, out _, _request.AreaMask) * (_graph.IsOnMesh(point, _request.AreaMask) ? 1 : -1);
    }

    private static Vector2 Flat(Vector3 point) => new(point.X, point.Z);
}
