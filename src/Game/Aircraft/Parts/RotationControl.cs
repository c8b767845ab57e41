namespace Vantrel.Core;

/// <summary>
/// Tilts with the stick. A helicopter pitches and rolls by this alone: its
/// engine is a child of one above the centre of mass, so that the thrust tilts.
/// </summary>
public sealed class RotationControl : SceneComponent
{
    /// <summary>The axes about which it rotates for each input, in its own space.</summary>
    public Vector3 rollControl;
    public Vector3 pitchControl;
    public float maxAngle = 5;

    private Quaternion _initQuaternion = Quaternion.Identity;

    public void SetValue(float roll, float pitch) =>
        Transform.LocalRotation = _initQuaternion * Turn.Euler(maxAngle * roll * rollControl) * Turn.Euler(maxAngle * pitch * pitchControl);

    protected override void OnCreated() => _initQuaternion = Transform.LocalRotation;
}
