namespace Vantrel.Core;

/// <summary>What the driver of a unit commands.</summary>
[LuaApi]
public sealed class VehicleInput
{
    /// <summary>From -1, full reverse, to 1, full forward.</summary>
    public float accelG { get; set; }

    /// <summary>From -1 to 1.</summary>
    public float steerG { get; set; }

    /// <summary>Additional steering by an aid that turns the hull towards the gun's target.</summary>
    public float extraSteerG { get; set; }

    /// <summary>Whether the driver may control the unit.</summary>
    public bool canControl { get; set; }

    public VehicleAircraftInput aircraftInput { get; set; } = new();

    /// <summary>How hard the engine has to work, from 0 to 1. Turning tracks against each other takes power, turning wheels none.</summary>
    internal float Demand(bool isWheelVehicle) => Math.Clamp(MathF.Max(MathF.Abs(accelG), isWheelVehicle ? 0 : MathF.Abs(steerG + extraSteerG)), 0, 1);

    /// <summary>Releases all controls. <see cref="canControl"/> stays as it is.</summary>
    public void Reset()
    {
        accelG = 0;
        steerG = 0;
        extraSteerG = 0;
        aircraftInput.Reset();
    }
}

public sealed class VehicleAircraftInput
{
    public float yaw { get; set; }
    public float roll { get; set; }
    public float pitch { get; set; }
    public float throttle { get; set; }

    public void Reset()
    {
        yaw = 0;
        roll = 0;
        pitch = 0;
        throttle = 0;
    }
}

/// <summary>What the drive of a unit reports to the rest of the game.</summary>
[LuaApi]
public sealed class VehicleOutput
{
    public bool reversing { get; set; }

    /// <summary>In km/h. Negative backwards, except while afloat.</summary>
    public float currentSpeed { get; set; }

    /// <summary>In percent of the top speed.</summary>
    public float speedPercentage { get; set; }

    /// <summary>Revolutions of the engine per minute.</summary>
    public float rpm { get; set; }

    /// <summary>Counted from 0; displays add 1.</summary>
    public float gear { get; set; }

    /// <summary>The engine speed in percent: 100 is the maximum. It can be negative.</summary>
    public float rpmPercentage { get; set; }

    /// <summary>The clutch, 0 to 1.</summary>
    public float load { get; set; }

    /// <summary>1 while the gear is being changed, else 0.</summary>
    public float loadSwitch { get; set; }
}

[LuaApi]
public sealed class VehicleState
{
    /// <summary>False once the vehicle is destroyed.</summary>
    public bool isEngineRunning { get; set; }

    /// <summary>The body that the drive moves.</summary>
    public RigidBody? rigid { get; set; }
}
