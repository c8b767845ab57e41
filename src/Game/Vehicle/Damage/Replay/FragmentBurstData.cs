namespace Vantrel.Core;

/// <summary>The streaks that a replay shows for one shot, and the time of each.</summary>
public sealed class FragmentBurstData : IRecyable
{
    /// <summary>Speed at which a streak grows, in metres a second, and the minimum seconds that it takes.</summary>
    private const float GROW_SPEED = 2.5f, MIN_GROW_DURATION = 0.2f;

    public readonly List<Segment> segments = [];
    public Vector3 hitPoint;

    /// <summary>Random seed, which is always the same for the same shot.</summary>
    public int seed;

    public static float GrowDurationOf(float length) => MathF.Max(length / GROW_SPEED, MIN_GROW_DURATION);

    /// <param name="damageInfo">The shot.</param>
    /// <param name="scaleFragTimeMs">Duration of the core's whole path in the replay.</param>
    /// <param name="maxDistanceScale">Limits the start of a fragment to this multiple of that duration.</param>
    public static FragmentBurstData CaptureFrom(InternalModuleDamageInfo damageInfo, float scaleFragTimeMs, float maxDistanceScale)
    {
        FragmentBurstData burst = RecycleClassManager.Get<FragmentBurstData>();
        List<(Vector3 Start, Vector3 End)> ways = damageInfo.shellPoints;
        burst.hitPoint = damageInfo.hitPoint;
        burst.seed = unchecked((int)(damageInfo.bulletUid >> 32) ^ (int)damageInfo.bulletUid ^ ways.Count * 374761393 ^ IntMath.Round(burst.hitPoint.X * 97 + burst.hitPoint.Z * 31));

        float longest = ways.Count > 0 ? ways.Max(static segment => Vector3.Distance(segment.Start, segment.End)) : 0;
        for (int i = 0; i < ways.Count; i++)
        {
            float length = Vector3.Distance(ways[i].Start, ways[i].End);
            if (length <= float.Epsilon)
                continue;

            damageInfo.GetKernelPoint(i, out float distance, out EShellPointType type);
            float delay = damageInfo.kernelDistance > 0 ? scaleFragTimeMs / 1000 * Math.Clamp(distance / damageInfo.kernelDistance, 0, maxDistanceScale) : 0;
            burst.segments.Add(new Segment(ways[i].Start, ways[i].End, delay, GrowDurationOf(length), type, MathF.Min(length * 0.8f / longest + 0.2f, 1)));
        }

        return burst;
    }

    public void OnRecycled()
    {
        segments.Clear();
        (hitPoint, seed) = (default, 0);
    }

    /// <summary>Times are in seconds; the energy, from 0 to 1, is the brightness.</summary>
    public readonly record struct Segment(Vector3 start, Vector3 end, float delay, float growDuration, EShellPointType type, float energy);
}
