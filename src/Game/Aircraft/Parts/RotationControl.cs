namespace Vantrel.Core;

/// <summary>
/// Leans with the stick. A helicopter steers by this alone: its engine hangs below one that sits above the centre of mass, so
/// that the thrust tilts.
/// </summary>
public sealed class RotationControl : SceneComponent
{
    /// <summary>About which of its own axes it turns for each input.</summary>
    public Vector3 rollControl;
    public Vector3 pitchControl;
    public float maxAngle = 5;

    private Quaternion _initQuaternion = Quaternion.Identity;

    public void SetValue(float roll, float pitch) =>
        Transform.LocalRotation = _initQuaternion * Turn.Euler(maxAngle * roll * rollControl) * Turn.Euler(maxAngle * pitch * pitchControl);

    protected override void OnCreated() => _initQuaternion = Transform.LocalRotation;
}
