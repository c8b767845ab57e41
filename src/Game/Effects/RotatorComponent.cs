namespace Vantrel.Core;

/// <summary>Turns its object about one of its own axes.</summary>
public sealed class RotatorComponent : SceneComponent
{
    public Axis rotateAxis = Axis.Y;

    /// <summary>Degrees a second.</summary>
    public float rotateSpeed = 15;

    public enum Axis { X = 0, Y = 1, Z = 2 }

    protected override void OnFrame(float dt)
    {
        Vector3 axis = rotateAxis switch { Axis.X => Vector3.UnitX, Axis.Y => Vector3.UnitY, _ => Vector3.UnitZ };
        Transform.LocalRotation = Quaternion.Normalize(Transform.LocalRotation * Turn.About(axis, rotateSpeed * dt));
    }
}
