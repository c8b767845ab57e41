namespace Vantrel.Engine;

/// <summary>How the machine itself is held. It runs only once somebody has asked.</summary>
public sealed class Accelerometer
{
    private const float StandardGravity = 9.80665f;

    /// <summary>Lying flat with its screen up, as every machine without a sensor does.</summary>
    public static readonly Vector3 AtRest = -Vector3.UnitZ;

    /// <summary>A reading in place of the sensor's, for tests and tools.</summary>
    public Vector3? Injected { get; set; }

    /// <summary>Which way gravity pulls, in g: X to the right of the screen, Y to its top, Z out of it.</summary>
    public Vector3 Value => Injected ?? Hardware?.ReadAcceleration() / -StandardGravity ?? AtRest;

    internal IInputHardware? Hardware { get; set; }
}
