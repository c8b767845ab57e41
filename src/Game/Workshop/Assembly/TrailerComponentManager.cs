namespace Vantrel.Core;

/// <summary>Knows where a trailer can be hitched to a vehicle, or to another trailer.</summary>
public sealed class TrailerComponentManager : IManager<TrailerComponentManager>
{
    private readonly Dictionary<RigidBody, Transform> _anchors = [];

    /// <summary>The working trailers of the scene, whether attached or not.</summary>
    public List<DIYTrailerComponent> trailers { get; } = [];

    public void SetAnchor(RigidBody body, Transform anchor) => _anchors[body] = anchor;

    /// <summary>The point at which trailers are hitched to this body; null if there is none.</summary>
    public Transform? GetAnchor(RigidBody body) => _anchors.GetValueOrDefault(body) is { } anchor && anchor.Object.Exists() ? anchor : null;

    public void Clear()
    {
        trailers.Clear();
        _anchors.Clear();
    }
}
