namespace Vantrel.Engine;

/// <summary>Position and rotation in the world.</summary>
public record struct WorldPose(Vector3 Position, Quaternion Rotation);
