namespace Vantrel.Engine;

/// <summary>Where something stands in the world.</summary>
public record struct WorldPose(Vector3 Position, Quaternion Rotation);
