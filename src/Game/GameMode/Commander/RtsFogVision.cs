namespace Vantrel.Core;

/// <summary>A circle in which a commander sees through the fog of war.</summary>
public readonly record struct RtsFogVision(Vector3 Position, float Radius);
