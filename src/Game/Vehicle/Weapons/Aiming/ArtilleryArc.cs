namespace Vantrel.Core;

/// <summary>A shell's trajectory, resampled to pieces of equal length, with its first hit on the environment.</summary>
public sealed class ArtilleryArc
{
    public const int TrajectorySegmentCount = 20;

    /// <summary>A hit beyond this fraction of the arc counts as the landing, not as an obstacle.</summary>
    private const float LandingShare = 0.9f;

    private readonly Vector3[] _points = new Vector3[TrajectorySegmentCount + 1];
    private readonly Vector3[] _timed = new Vector3[TrajectorySegmentCount + 1];
    private readonly float[] _lengths = new float[TrajectorySegmentCount + 1];
    private int _count;

    /// <summary>From the muzzle to the landing. A blocked arc continues behind the obstacle.</summary>
    public ReadOnlySpan<Vector3> Points => _points.AsSpan(0, _count);
    /// <summary>Where the shell is expected to burst.</summary>
    public Vector3 Impact { get; private set; }
    /// <summary>The fraction of the arc before the obstacle; 1 if there is none.</summary>
    public float ClearFraction { get; private set; } = 1;

    public void Predict(Vector3 muzzle, Vector3 velocity, float gravity, float drag, float seconds)
    {
        for (int i = 0; i <= TrajectorySegmentCount; i++)
        {
            _timed[i] = muzzle + BallisticSolver.Position(seconds * i / TrajectorySegmentCount, gravity, velocity, drag);
            _lengths[i] = i == 0 ? 0 : _lengths[i - 1] + Vector3.Distance(_timed[i - 1], _timed[i]);
        }

        ResampleByArcLength();
        FindImpact();
    }

    private void ResampleByArcLength()
    {
        for (int i = 0, piece = 1; i <= TrajectorySegmentCount; i++)
        {
            float length = _lengths[^1] * i / TrajectorySegmentCount;
            while (piece < TrajectorySegmentCount && _lengths[piece] < length)
                piece++;
            float fraction = (length - _lengths[piece - 1]) / MathF.Max(_lengths[piece] - _lengths[piece - 1], 1e-4f);
            _points[i] = Vector3.Lerp(_timed[piece - 1], _timed[piece], Math.Clamp(fraction, 0, 1));
        }
    }

    private void FindImpact()
    {
        (_count, Impact, ClearFraction) = (_points.Length, _points[^1], 1);
        for (int n = 1; n <= TrajectorySegmentCount; n++)
        {
            Vector3 offset = _points[n] - _points[n - 1];
            float length = offset.Length();
            if (length < 0.001f || !Physics.Raycast(_points[n - 1], offset / length, out RayHit hit, length, SceneLayers.EnvironmentMasks))
                continue;

            Impact = hit.Point;
            float fraction = (n - 1 + hit.Distance / length) / TrajectorySegmentCount;
            if (fraction < LandingShare)
                ClearFraction = fraction;
            else
                (_points[n], _count) = (hit.Point, n + 1);
            return;
        }
    }
}
