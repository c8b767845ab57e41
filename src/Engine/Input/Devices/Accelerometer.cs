namespace Vantrel.Engine;

/// <summary>Orientation of the machine itself. The sensor is started when it is first read.</summary>
public sealed class Accelerometer
{
    private const float StandardGravity = 9.80665f;

    /// <summary>Value of a machine that lies flat with the screen up, and of every machine without a sensor.</summary>
    public static readonly Vector3 AtRest = -Vector3.UnitZ;

    /// <summary>Replaces the sensor's reading, for tests.</summary>
    public Vector3? Injected { get; set; }

    /// <summary>Direction of gravity in g: X to the right of the screen, Y to its top, Z out of it.</summary>
    public Vector3 Value => Injected ?? Hardware?.ReadAcceleration() / -StandardGravity ?? AtRest;

    internal IInputHardware? Hardware { get; set; }
}
