namespace Vantrel.Core;

/// <summary>
/// Sets the point at which a turret aims, for example for the player's
/// camera or a bot. The provider with the lowest priority number wins.
/// </summary>
public interface ITurretTargetProvider
{
    /// <param name="controller">The turret.</param>
    /// <param name="isFireAngleIncluded">Whether the point is raised by the angle of the range setting, where that applies.</param>
    Vector3 GetTargetPosition(TurretController controller, bool isFireAngleIncluded);
    int GetPriority();
    void SetPosition(Vector3 value);
}
