namespace Vantrel.Engine;

/// <summary>Blurs things along their path in the image.</summary>
public sealed class MotionBlur
{
    public bool Active = true;

    /// <summary>From 0 to 1; at 1 the shutter is open for a twentieth of a second.</summary>
    public float Intensity = 0.1f;
}
