namespace Vantrel.Core;

/// <summary>Notes the parts of a running gear for the tools of its author. The game itself has no use for it.</summary>
public sealed class PhysicTrackReference : SceneComponent
{
    public List<Transform> IdlerWheels = [];
    public List<Transform> SprocketWheels = [];
    public List<Transform> SupportWheels = [];
    public List<Transform> RoadWheels = [];
    public Transform? TrackBeltParent;
}
