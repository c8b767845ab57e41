namespace Vantrel.Core;

/// <summary>A unit that is not drawn while ground or houses hide it from the camera.</summary>
public interface IOcclusionCullTarget
{
    /// <summary>Its place among the targets; -1 while it is none. The plugin sets it.</summary>
    int CullingIndex { get; set; }

    /// <summary>Not looked at before this game time. Set it to 0 to be looked at next.</summary>
    float NextCheckTime { get; set; }

    /// <summary>The unit counts as seen if any of these is.</summary>
    IReadOnlyList<VirtualTransform> ViewPoints { get; }

    /// <summary>The one that is tried first.</summary>
    int ProbeViewPointIndex { get; }
    Transform? CenterTransform { get; }

    /// <summary>Of the whole unit, in metres.</summary>
    float BoundingRadius { get; }

    void ApplyVisibility(bool visible);
}
