namespace Vantrel.Core;

/// <summary>How a bot wants its hull to lie, whichever way it goes.</summary>
/// <param name="facingTarget">What the hull points at while it stands; null for along its way.</param>
/// <param name="facingOffsetDeg">So far it points past that, to the right: angled armour is thicker.</param>
/// <param name="allowReverse">Where the way leads away from the target, the vehicle backs along it and keeps its front to the enemy.</param>
public readonly record struct MovementIntent(Vector3? facingTarget, float facingOffsetDeg = 0, bool allowReverse = false)
{
    public static MovementIntent Default => default;
}
