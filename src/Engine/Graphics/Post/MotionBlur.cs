namespace Vantrel.Engine;

/// <summary>Smears what moves through the picture along its way.</summary>
public sealed class MotionBlur
{
    public bool Active = true;

    /// <summary>From 0 to 1; at 1 the shutter is open for a twentieth of a second.</summary>
    public float Intensity = 0.1f;
}
