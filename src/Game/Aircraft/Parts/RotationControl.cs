namespace Vantrel.Core;

/// <summary>
/// Tilts its object with the stick. This alone makes a helicopter pitch and roll: its engine
/// is a child of such an object above the centre of mass, so the thrust tilts with it.
/// </summary>
public sealed class RotationControl : SceneComponent
{
    /// <summary>The axes about which the object rotates for each input, in its own space.</summary>
    public Vector3 rollControl;
    public Vector3 pitchControl;
    public float maxAngle = 5;

    private Quaternion _initQuaternion = Quaternion.Identity;

    public void SetValue(float roll, float pitch) =>
        Transform.LocalRotation = _initQuaternion * Turn.Euler(maxAngle * roll * rollControl) * Turn.Euler(maxAngle * pitch * pitchControl);

    protected override void OnCreated() => _initQuaternion = Transform.LocalRotation;
}
