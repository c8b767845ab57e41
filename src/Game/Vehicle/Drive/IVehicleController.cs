namespace Vantrel.Core;

/// <summary>Any drive of a unit: tracks, legs, propellers, a script. Input reaches it, displays and sounds read it.</summary>
[LuaApi]
public interface IVehicleController
{
    /// <summary>Of several drives one is at work.</summary>
    bool isControllerActive { get; set; }
    VehicleInput? vehicleInput { get; set; }
    VehicleOutput? vehicleOutput { get; set; }
    VehicleState? vehicleState { get; set; }
    bool hasBrake { get; }

    /// <summary>The engine runs, nothing holds the vehicle where it is, and no part that it needs to move is broken.</summary>
    bool CanDrive { get; }

    /// <summary>The hand brake.</summary>
    void OnSpacePressChanged(bool isPressed);
    void OnNitrogenChanged(bool isPressed);
    void Initialize();
    void Stop();

    /// <summary>Stands for the drive's place and heading.</summary>
    Transform? GetTransform();
}

/// <summary>A drive of a ground vehicle or ship.</summary>
public interface IGroundVehicleController
{
    VehicleInitSystem? baseInitSystem { get; }

    /// <summary>Null for a silent drive.</summary>
    EngineSndxSoundModule? engineSoundModule { get; }
    void SetUpEngineSoundModule(VehicleEngineSndxSoundData? soundData);
}
