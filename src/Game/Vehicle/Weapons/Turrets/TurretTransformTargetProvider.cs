namespace Vantrel.Core;

/// <summary>Points a turret at an object of the scene: the point before the player's camera, or a bot's target.</summary>
public sealed class TurretTransformTargetProvider(Transform target, int priority) : ITurretTargetProvider
{
    public Vector3 GetTargetPosition(TurretController controller, bool isFireAngleIncluded)
    {
        if (controller.FireAngleFromTransform is not { } gun)
            return target.Position;

        float raised = isFireAngleIncluded ? Vector3.Distance(target.Position, gun.Position) * MathF.Sin(controller.fireAngle * Turn.ToRadians) : 0;
        return target.Position + Vector3.UnitY * raised;
    }

    public int GetPriority() => priority;

    public void SetPosition(Vector3 value) => target.Position = value;
}
