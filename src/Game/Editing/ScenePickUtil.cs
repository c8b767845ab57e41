namespace Vantrel.Core;

/// <summary>Finds what lies under a click in an editor.</summary>
public static class ScenePickUtil
{
    /// <summary>Fills the buffer with hits, nearest first, and returns their number.</summary>
    /// <param name="owner">Name of the caller, for the log.</param>
    public static int Raycast(in Ray ray, Span<RayHit> hits, float maxDistance, int layerMask, string owner)
    {
        int count = Physics.RaycastAll(ray.Origin, ray.Direction, hits, maxDistance, layerMask);
        if (count == hits.Length)
            GameLog.Error(LogModule.GameMode, $"{owner} scene pick filled its {count}-slot hit buffer");
        hits[..count].Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        return count;
    }
}
