namespace Vantrel.Core;

/// <summary>Holds a turret at fixed angles to its vehicle. Overrides the aim of the player or bot.</summary>
/// <param name="traverseAngle">To the right, in degrees.</param>
/// <param name="elevationAngle">Upwards, in degrees.</param>
public sealed class TurretSpecificAngleTargetProvider(float traverseAngle, float elevationAngle) : ITurretTargetProvider
{
    private const float Distance = 100;

    public float traverseAngle { get; set; } = traverseAngle;
    public float elevationAngle { get; set; } = elevationAngle;

    public Vector3 GetTargetPosition(TurretController controller, bool isFireAngleIncluded)
    {
        VirtualTransform rest = controller.InitialTrans;
        return rest.position + Vector3.Transform(Vector3.UnitZ * Distance, rest.rotation * Turn.Euler(-elevationAngle, traverseAngle, 0));
    }

    /// <summary>Takes the traverse that the turret would have without this provider.</summary>
    public void FollowAim(TurretController controller)
    {
        if (controller.GetTargetProvider<TurretTransformTargetProvider>() is not { } aim)
            return;

        VirtualTransform rest = controller.InitialTrans;
        Vector3 offset = aim.GetTargetPosition(controller, isFireAngleIncluded: true) - rest.position;
        traverseAngle = Turn.Signed(rest.forward, offset - rest.up * Vector3.Dot(offset, rest.up), rest.up);
    }

    public int GetPriority() => -1;
    public void SetPosition(Vector3 value) { }
}
