namespace Vantrel.Core.Replay;

/// <summary>Points a turret where it pointed in the battle. Takes precedence over the unit's bot.</summary>
public sealed class ReplayTurretAimProvider : ITurretTargetProvider
{
    private Vector3 _target;

    public Vector3 GetTargetPosition(TurretController controller, bool isFireAngleIncluded) => _target;
    public int GetPriority() => -2;
    public void SetPosition(Vector3 value) => _target = value;
}
