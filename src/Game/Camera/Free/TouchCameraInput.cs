namespace Vantrel.Core;

/// <summary>Touch input for a <see cref="FreeCamera"/>.</summary>
public sealed class TouchCameraInput
{
    /// <summary>Movement to the right, ahead and upwards.</summary>
    public Vector3 move;

    public bool accelerate;

    /// <summary>Drag to the right and upwards since the camera last read this value.</summary>
    public Vector2 look;

    public void Reset() => (move, accelerate, look) = (Vector3.Zero, false, Vector2.Zero);
}
