namespace Vantrel.Core;

/// <summary>The wanted direction of a bot's hull, whichever way it drives.</summary>
/// <param name="facingTarget">The point that the hull faces while it stands; null if that does not matter.</param>
/// <param name="facingOffsetDeg">Offset from that direction, positive to the right: angled armour is thicker.</param>
/// <param name="allowReverse">Lets the vehicle back along a path that leads away from the target, with its front to the enemy.</param>
public readonly record struct MovementIntent(Vector3? facingTarget, float facingOffsetDeg = 0, bool allowReverse = false)
{
    public static MovementIntent Default => default;
}
