namespace Vantrel.Core;

/// <summary>Aims a turret at an object of the scene, such as the point before the player's camera.</summary>
public sealed class TurretTransformTargetProvider(Transform target, int priority) : ITurretTargetProvider
{
    private Vector3? _held;

    private Vector3 Point => _held ?? target.Position;

    public Vector3 GetTargetPosition(TurretController controller, bool isFireAngleIncluded) =>
        isFireAngleIncluded ? controller.Raise(Point, controller.fireAngle) : Point;

    public int GetPriority() => priority;

    /// <summary>Holds the current position of the object as the target, wherever the object goes.</summary>
    public void Hold() => _held = Point;

    /// <summary>Moves the object to the held position, and follows it again.</summary>
    public void Follow() => (target.Position, _held) = (Point, null);

    public void SetPosition(Vector3 value)
    {
        if (_held is null)
            target.Position = value;
        else
            _held = value;
    }
}
