namespace Vantrel.Core;

/// <summary>A uniform Catmull–Rom spline through some points, in Hermite form.</summary>
public sealed class SplinePath
{
    public List<Vector3> knots = [];

    /// <summary>Samples each span between two knots, and ends with the last knot.</summary>
    public IEnumerable<Vector3> Sample(int perSpan)
    {
        for (int span = 0; span < knots.Count - 1; span++)
        {
            Vector3 from = knots[span], to = knots[span + 1];
            Vector3 leaving = (to - knots[Math.Max(span - 1, 0)]) / 2, arriving = (knots[Math.Min(span + 2, knots.Count - 1)] - from) / 2;
            for (int i = 0; i < perSpan; i++)
            {
                float t = (float)i / perSpan, rest = 1 - t;
                yield return (from * (1 + 2 * t) + leaving * t) * (rest * rest) + (to * (1 + 2 * rest) - arriving * rest) * (t * t);
            }
        }

        if (knots.Count > 0)
            yield return knots[^1];
    }
}

/// <summary>Moves a drone along its path, once. At the end it hovers.</summary>
public sealed class WeaponSupportSplineFollower
{
    private const int PointsPerSpan = 24;

    private Vector3[] _points = [];
    /// <summary>Arc length at each point.</summary>
    private float[] _lengths = [];
    private float _distance;

    public void Begin(WeaponSupportMonoComponent drone)
    {
        _points = drone.moveType == EWeaponSupportMoveType.FollowSpine ? [.. drone.followSpline.Sample(PointsPerSpan)] : [];
        _lengths = new float[_points.Length];
        for (int i = 1; i < _points.Length; i++)
            _lengths[i] = _lengths[i - 1] + Vector3.Distance(_points[i - 1], _points[i]);
        _distance = 0;
        Step(drone);
    }

    public void Step(WeaponSupportMonoComponent drone)
    {
        if (_lengths is not [.., > 0 and float total] || drone.visualModel is not { } model)
            return;

        float speed = drone.followSplineVelocity * drone.followSplineVelocityCurve.Evaluate(_distance / total);
        _distance = Math.Clamp(_distance + speed * GameTime.Delta, 0, total);

        // Takes the heading from a longer part of the path, not from one segment: the gunner would see every jerk.
        const float Ahead = 3;
        model.Transform.SetLocalPose(At(_distance), Turn.Look((At(_distance + Ahead) - At(_distance - Ahead)) with { Y = 0 }));
    }

    private Vector3 At(float distance)
    {
        int found = Array.BinarySearch(_lengths, distance);
        int next = Math.Clamp(found < 0 ? ~found : found, 1, _points.Length - 1);
        float fraction = (distance - _lengths[next - 1]) / MathF.Max(_lengths[next] - _lengths[next - 1], 1e-4f);
        return Vector3.Lerp(_points[next - 1], _points[next], Math.Clamp(fraction, 0, 1));
    }
}
