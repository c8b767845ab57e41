namespace Vantrel.Engine;

/// <summary>Position and rotation, such as those of a track link.</summary>
public record struct WorldPose(Vector3 Position, Quaternion Rotation);
