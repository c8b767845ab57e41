/*
 * Holds what the drives share: references to the input, output and state records, plus buffable
 * coefficients for engine, speed, transmission and tracks. Derived drives supply the movement,
 * while other components such as the gearbox simulation read CanDrive and the input and write
 * their results to the output. The second class adds the owning vehicle and its engine sound,
 * which must be set up in that order. Recycling empties everything, so that a reused drive starts
 * without its former vehicle.
 */
namespace Vantrel.Core;

/// <summary>Base of the drives of ground vehicles and ships: their records of input and output, and the coefficients that buffs change.</summary>
public abstract class BaseVehicleController<T> : GameComponent<T>, IVehicleController,
    IVehicleEngineModule, IVehicleSpeedModule, IVehicleTransmissionModule, IVehicleTrackModule where T : struct
{
    public bool isControllerActive { get; set; }
    /// <summary>
    /// The coefficient objects live as long as the drive and are never replaced, so recycling
    /// empties them instead.
    /// </summary>
    public BuffProperty EnginePowerBuffedCoff { get; } = new();
    public BuffProperty MinSpeedBuffedCoff { get; } = new();
    public BuffProperty MaxSpeedBuffedCoff { get; } = new();
    public BuffProperty TransmissionPowerBuffedCoff { get; } = new();
    public BuffProperty TrackDamagedBuffedCoff { get; } = new();
    public VehicleInput? vehicleInput { get; set; }
    public VehicleOutput? vehicleOutput { get; set; }
    public VehicleState? vehicleState { get; set; }
    public bool hasNitrogen { get; set; }
    public bool hasBrake { get; set; }
    /// <summary>
    /// Buffs are applied to a base of 1, so an engine or transmission coefficient brought down to 0
    /// stops the vehicle. State and input must be assigned before this is read, as IsManned
    /// dereferences both.
    /// </summary>
    public virtual bool CanDrive => IsManned && EnginePowerBuffedCoff.GetBuffValue(1) > 0 && TransmissionPowerBuffedCoff.GetBuffValue(1) > 0;

    /// <summary>Whether the vehicle lives, and the battle lets it move.</summary>
    protected bool IsManned => vehicleState!.isEngineRunning && vehicleInput!.canControl;

    /// <summary>
    /// Empty by default, so that only drives with such an action need to override it.
    /// </summary>
    public virtual void OnSpacePressChanged(bool isPressed) { }
    public virtual void OnNitrogenChanged(bool isPressed) { }
    public abstract void Initialize();
    public abstract void Stop();
    public virtual Transform? GetTransform() => transform;

    public override void OnRecycled()
    {
        base.OnRecycled();
        isControllerActive = false;
        hasNitrogen = false;
        hasBrake = false;
        vehicleInput = null;
        vehicleOutput = null;
        vehicleState = null;
        // Buffs left here would change the next vehicle that uses this drive.
        EnginePowerBuffedCoff.RemoveAllBuffs();
        MinSpeedBuffedCoff.RemoveAllBuffs();
        MaxSpeedBuffedCoff.RemoveAllBuffs();
        TransmissionPowerBuffedCoff.RemoveAllBuffs();
        TrackDamagedBuffedCoff.RemoveAllBuffs();
    }
}

/// <summary>Base of the drives with tracks, wheels or propellers. Holds the sound of their engine.</summary>
public abstract class GroundVehicleController<T> : BaseVehicleController<T>, IGroundVehicleController where T : struct
{
    public VehicleInitSystem? baseInitSystem { get; private set; }
    public EngineSndxSoundModule? engineSoundModule { get; private set; }

    public void SetUpEngineSoundModule(VehicleEngineSndxSoundData? soundData)
    {
        if (soundData is null)
            return;

        // The configuration takes the vehicle as it is now, so SetInitSystem has to run before
        // this; a later change does not reach the module's configuration.
        engineSoundModule = Entity.Add<EngineSndxSoundModule, EngineSndxSoundModuleConfig>(new() { vehicle = baseInitSystem, controller = this, soundData = soundData });
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        baseInitSystem = null;
        engineSoundModule = null;
    }

    /// <summary>
    /// The setter is private, so this is how derived drives hand over their vehicle.
    /// </summary>
    protected void SetInitSystem(VehicleInitSystem? initSystem) => baseInitSystem = initSystem;
}
