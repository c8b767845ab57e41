namespace Vantrel.Core;

/// <summary>
/// A drive of a unit, such as tracks, legs, propellers or a script. It follows the driver's input; displays and sounds read its output.
/// </summary>
[LuaApi]
public interface IVehicleController
{
    /// <summary>Whether this is the selected drive of a ground vehicle or ship, which uses one at a time.</summary>
    bool isControllerActive { get; set; }
    VehicleInput? vehicleInput { get; set; }
    VehicleOutput? vehicleOutput { get; set; }
    VehicleState? vehicleState { get; set; }
    bool hasBrake { get; }

    /// <summary>Whether the drive can move the unit now.</summary>
    bool CanDrive { get; }

    /// <summary>Sets whether the key of the hand brake is held.</summary>
    void OnSpacePressChanged(bool isPressed);
    void OnNitrogenChanged(bool isPressed);
    void Initialize();
    void Stop();

    /// <summary>The transform with the position and direction of the drive.</summary>
    Transform? GetTransform();
}

/// <summary>A drive of a ground vehicle or ship.</summary>
public interface IGroundVehicleController
{
    VehicleInitSystem? baseInitSystem { get; }

    /// <summary>The sound of the engine; null for a silent drive.</summary>
    EngineSndxSoundModule? engineSoundModule { get; }
    void SetUpEngineSoundModule(VehicleEngineSndxSoundData? soundData);
}
