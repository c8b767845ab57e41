namespace Vantrel.Core;

// The vehicle's progress along its path, and the path ahead. All in the horizontal plane.
public sealed partial class BotPathFollower
{
    /// <summary>A vehicle that was pushed along its path rejoins it on a segment that begins within this many metres.</summary>
    private const float RejoinDistance = 15;

    /// <summary>This far off its path, in metres, a vehicle usually asks for a new one.</summary>
    private const float StrayDistance = 8;

    /// <summary>Passing the end of the path within this distance counts as arriving.</summary>
    private const float MissDistance = 5;

    private Vector3[] _waypoints = new Vector3[64];

    /// <summary>Distance along the path to each waypoint, in metres.</summary>
    private float[] _cumulativeDistance = new float[64];
    private int _waypointCount;

    /// <summary>Waypoint at which the present segment begins. Never decreases on one path.</summary>
    private int _currentIndex;

    private static float FlatDistance(Vector3 a, Vector3 b) => VectorMath.Horizontal(b - a).Length();
    private static Vector3 FlatDirection(Vector3 offset) => VectorMath.NormalizeOrZero(VectorMath.Horizontal(offset));

    /// <summary>Projects the vehicle's position onto the path. Segments before the present one are ignored.</summary>
    private Vector3 ProjectOnPath()
    {
        Vector3 nearest = _waypoints[_currentIndex];
        float best = float.PositiveInfinity;
        float begin = _cumulativeDistance[_currentIndex];
        for (int i = _currentIndex; i < _waypointCount - 1 && _cumulativeDistance[i] - begin < RejoinDistance; i++)
        {
            Vector3 from = _waypoints[i], offset = VectorMath.Horizontal(_waypoints[i + 1] - from);
            float length = offset.LengthSquared();
            float fraction = length < 1e-3f ? 0 : Math.Clamp(Vector3.Dot(CurrentPosition - from, offset) / length, 0, 1);
            Vector3 candidate = Vector3.Lerp(from, _waypoints[i + 1], fraction);
            float distance = FlatDistance(CurrentPosition, candidate);
            if (distance >= best)
                continue;

            (nearest, best) = (candidate, distance);
            _currentIndex = fraction < 1 ? i : i + 1;
        }

        return nearest;
    }

    private float RemainingFrom(Vector3 onPath)
    {
        if (_currentIndex >= _waypointCount - 1)
        {
            // A vehicle that passes the end at some distance has to come back.
            float missed = FlatDistance(CurrentPosition, onPath);
            return missed < MissDistance ? 0 : missed;
        }

        return FlatDistance(onPath, _waypoints[_currentIndex + 1]) + _cumulativeDistance[_waypointCount - 1] - _cumulativeDistance[_currentIndex + 1];
    }

    /// <summary>The point this many metres further along the path, or its end.</summary>
    private Vector3 GetPointAhead(Vector3 onPath, float distance)
    {
        Vector3 from = onPath;
        for (int i = _currentIndex + 1; i < _waypointCount; i++)
        {
            float length = FlatDistance(from, _waypoints[i]);
            if (distance <= length && length > 1e-3f)
                return Vector3.Lerp(from, _waypoints[i], distance / length);

            distance -= length;
            from = _waypoints[i];
        }

        return _waypoints[_waypointCount - 1];
    }

    /// <summary>The sharpest bend within this distance, in degrees. With <paramref name="isFading"/>, distant bends count less.</summary>
    private float SharpestTurn(float distance, bool isFading)
    {
        float sharpest = 0, gone = 0;
        Vector3 before = FlatDirection(_waypoints[Math.Min(_currentIndex + 1, _waypointCount - 1)] - CurrentPosition);
        for (int i = _currentIndex; i < _waypointCount - 1 && gone < distance; i++)
        {
            Vector3 offset = VectorMath.Horizontal(_waypoints[i + 1] - _waypoints[i]);
            float length = offset.Length();
            if (length < 1e-2f)
                continue;

            float weight = isFading ? 1 - gone / distance : 1;
            sharpest = MathF.Max(sharpest, Turn.Between(before, offset) * weight);
            before = offset;
            gone += length;
        }

        return sharpest;
    }
}
