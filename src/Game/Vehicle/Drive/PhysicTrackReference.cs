namespace Vantrel.Core;

/// <summary>Lists the parts of a running gear for the author's tools. The game does not use it.</summary>
public sealed class PhysicTrackReference : SceneComponent
{
    public List<Transform> IdlerWheels = [];
    public List<Transform> SprocketWheels = [];
    public List<Transform> SupportWheels = [];
    public List<Transform> RoadWheels = [];
    public Transform? TrackBeltParent;
}
