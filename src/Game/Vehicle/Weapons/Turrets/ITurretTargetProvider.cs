namespace Vantrel.Core;

/// <summary>Says where a turret points: the player's camera, a bot, a script. Of several the one with the lowest number wins.</summary>
public interface ITurretTargetProvider
{
    /// <param name="controller">The turret.</param>
    /// <param name="isFireAngleIncluded">The point is raised by the angle that the range setting asks for.</param>
    Vector3 GetTargetPosition(TurretController controller, bool isFireAngleIncluded);
    int GetPriority();
    void SetPosition(Vector3 value);
}
