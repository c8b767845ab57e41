namespace Vantrel.Core;

/// <summary>A unit that takes part in occlusion culling.</summary>
public interface IOcclusionCullTarget
{
    /// <summary>Index among the targets, or -1.</summary>
    int CullingIndex { get; set; }

    /// <summary>Game time of the next regular visibility check. Set it to 0 for a check as soon as possible.</summary>
    float NextCheckTime { get; set; }

    /// <summary>The unit counts as visible if any of these points is.</summary>
    IReadOnlyList<VirtualTransform> ViewPoints { get; }

    /// <summary>Index of the view point that is checked first.</summary>
    int ProbeViewPointIndex { get; }
    Transform? CenterTransform { get; }

    /// <summary>Radius of the whole unit, in metres.</summary>
    float BoundingRadius { get; }

    void ApplyVisibility(bool visible);
}
