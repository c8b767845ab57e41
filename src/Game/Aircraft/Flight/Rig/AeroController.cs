/*
 * Passes the pilot's stick to an AeroSimComponent below this object and reports its flight values.
 * Initialize has to run first: until it finds a rig, CanDrive is false, speed and altitude read 0
 * and no input is copied. Each frame then overwrites the rig's controls, which its physics step
 * turns into wing inputs and engine throttle.
 */
namespace Vantrel.Core;

/// <summary>Makes an <see cref="AeroSimComponent"/> usable as a vehicle's drive, controlled through <see cref="VehicleInput"/>.</summary>
public sealed class AeroController : SceneComponent, IVehicleController, IVehicleEngineModule, IVehicleTransmissionModule, IVehicleTrackModule
{
    public bool isControllerActive { get; set; }
    public VehicleInput? vehicleInput { get; set; }
    public VehicleOutput? vehicleOutput { get; set; }
    public VehicleState? vehicleState { get; set; }
    public AeroSimComponent? aeroSimComponent { get; private set; }

    public BuffProperty EnginePowerBuffedCoff { get; } = new();
    public BuffProperty TransmissionPowerBuffedCoff { get; } = new();
    public BuffProperty TrackDamagedBuffedCoff { get; } = new();

    public bool hasBrake => true;
    public bool CanDrive => aeroSimComponent is not null;

    public void Initialize() => aeroSimComponent = Object.GetBelow<AeroSimComponent>();
    /// <summary>
    /// Length of the whole velocity, so climbing, sinking and sideslip count too.
    /// </summary>
    public float GetAirspeedKnots() => (aeroSimComponent?.rigid?.Velocity.Length() ?? 0) * Conversions.KnotsPerMetreASecond;
    public float GetAltitude() => aeroSimComponent?.rigid?.Position.Y ?? 0;
    public Transform GetTransform() => Transform;

    // Aircraft do not use these.
    public void Stop() { }
    public void OnSpacePressChanged(bool isPressed) { }
    public void OnNitrogenChanged(bool isPressed) { }

    protected override void OnFrame(float dt)
    {
        // Pitch changes sign: a stick at 0.5 gives the rig -0.5. Without stick input the rig keeps
        // its last values.
        if (aeroSimComponent is { } rig && vehicleInput?.aircraftInput is { } stick)
            (rig.yaw, rig.roll, rig.pitch, rig.throttle) = (stick.yaw, stick.roll, -stick.pitch, stick.throttle);
    }
}
