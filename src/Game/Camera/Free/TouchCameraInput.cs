namespace Vantrel.Core;

/// <summary>Touch input for a <see cref="FreeCamera"/>.</summary>
public sealed class TouchCameraInput
{
    /// <summary>To the right, ahead and upwards.</summary>
    public Vector3 move;

    public bool accelerate;

    /// <summary>To the right and upwards, since the camera last took it.</summary>
    public Vector2 look;

    public void Reset() => (move, accelerate, look) = (Vector3.Zero, false, Vector2.Zero);
}
