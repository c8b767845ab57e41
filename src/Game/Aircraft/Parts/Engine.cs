/*
 * Simulates one engine from its controls to its thrust, propeller and sound. Each frame
 * FollowControls advances the engine state and sets the wanted speed, CurrentRPM glides towards
 * it, and the propeller shows the result. GetEngineForce turns CurrentRPM into a force for its
 * caller and does not change the speed. Without a Parent body the engine neither advances nor
 * pushes. SetInitSystem needs the aircraft's data and entity, so it must come after both exist.
 */
namespace Vantrel.Core;

/// <summary>A propeller, jet or rotor. It pushes along its own forward axis.</summary>
public sealed class Engine : AircraftAttachment, IVehicleEngineModule
{
    public Transform? AnimatedPropellerPivot;
    public Vector3 AnimatedPropellerPivotRotateAxis = Vector3.UnitZ;

    /// <summary>The blades, and the disc that is shown at high speed.</summary>
    public SceneObject? SlowPropeller;
    public SceneObject? FastPropeller;
    /// <summary>
    /// With the default values the engine passes this speed before it reaches idle at 400, so the
    /// fast propeller is already in use at idle.
    /// </summary>
    public float RPMToUseFastProp = 300;
    public bool isShowSlowPropellerInFastRpm;

    /// <summary>The thrust rises from 0 at idle to the maximum force, in newtons.</summary>
    public float IdleRPM = 400;
    /// <summary>
    /// Must be greater than IdleRPM; otherwise GetEngineForce yields no thrust.
    /// </summary>
    public float MaxRPM = 2800;
    public float ForceAtMaxRPM = 4000;

    /// <summary>Maps the speed in knots to a factor for the thrust. It is no percentage: 1 is full thrust.</summary>
    public AnimationCurve PercentageForceAppliedVSAirspeedKTS = new();

    /// <summary>Smoothing rate of the engine speed (1/s).</summary>
    public float RPMLerpSpeed = 1.5f;
    public FlightSndxSoundData? engineSoundData;
    public FlightSndxSoundData? rotorSoundData;
    public InputController ThrottleController = new();
    public InputController EngineStartController = new();

    /// <summary>Identifies the engine for modules.</summary>
    public string moduleGuid = "";

    // Stored in files, but not used by the game.
    public float RPMToAddPerKTOfSpeed = 10;
    public float maxEngineVolumn = 1;

    private Propeller? _propeller;
    /// <summary>
    /// Set by FollowControls: 0 when off, IdleRPM when starting, and from IdleRPM upwards by
    /// throttle when running.
    /// </summary>
    private float _desiredRPM;

    /// <summary>
    /// Off leads to Starting, and Starting to Running or back to Off on the next frame, depending
    /// on the start button.
    /// </summary>
    public enum eEngineState { Off = 0, Starting = 1, Running = 2 }

    /// <summary>
    /// Scales the thrust. If buffs bring a value of 1 down to 0 or less, the engine also runs down.
    /// </summary>
    public BuffProperty EnginePowerBuffedCoff { get; } = new();
    public PropValue<eEngineState> CurrentEngineState { get; } = new();
    public float CurrentRPM { get; private set; }

    /// <summary>The last result of <see cref="GetEngineForce"/>.</summary>
    public Vector3 Thrust { get; private set; }

    /// <summary>
    /// Sounds stored in the model win if they are valid; otherwise the defaults for the kind of
    /// aircraft are used. Fighters get no default rotor sound, so they have one only if the model
    /// brings it.
    /// </summary>
    public override void SetInitSystem(FlightInitSystem system)
    {
        base.SetInitSystem(system);
        FlightCausalData kind = system.flightTextData!.causalData;
        if (engineSoundData?.IsAllEventReferenceValid() != true)
            engineSoundData = SndxCompatibleManager.Instance.GetFlightEngineSound(kind.flightCausualType);
        if (!kind.isFighter && rotorSoundData?.IsAllEventReferenceValid() != true)
            rotorSoundData = SndxCompatibleManager.Instance.GetRotorSound();

        AddSound(system, engineSoundData);
        AddSound(system, rotorSoundData);
    }

    public bool SoundsLike(FlightSndxSoundData sound) => engineSoundData?.runningEvent == sound.runningEvent || rotorSoundData?.runningEvent == sound.runningEvent;

    public Vector3 GetEngineForce()
    {
        if (Parent is null)
            return Vector3.Zero;

        // Uses the magnitude of the velocity, so the direction of flight relative to the engine
        // does not matter.
        float bySpeed = PercentageForceAppliedVSAirspeedKTS.Evaluate(Parent.Velocity.Length() * Conversions.KnotsPerMetreASecond);
        // The share of the way from idle to maximum speed: by default 1600 RPM gives (1600 - 400)
        // / 2400 = 0.5, so 2000 of the 4000 newtons before curve and buffs. The comparison avoids
        // a division by zero when both limits are equal.
        float power = MaxRPM > IdleRPM ? Math.Clamp((CurrentRPM - IdleRPM) / (MaxRPM - IdleRPM), 0, 1) : 0;
        return Thrust = Transform.Forward * (power * ForceAtMaxRPM * EnginePowerBuffedCoff.GetBuffValue(bySpeed));
    }

    protected override void OnFirstFrame() =>
        _propeller = new Propeller(AnimatedPropellerPivot, AnimatedPropellerPivotRotateAxis, SlowPropeller, FastPropeller);

    protected override void OnFrame(float dt)
    {
        if (Parent is null)
            return;

        // Must come first, as it sets the _desiredRPM used below.
        FollowControls();
        // An engine without power runs down but keeps its state, so it speeds up again by itself
        // when the power returns.
        float wanted = EnginePowerBuffedCoff.GetBuffValue(1) > 0 ? _desiredRPM : 0;
        // Covers a share of the gap in each frame: 1.5 / 60 = 0.025 at 60 frames a second. The
        // limit of 1 keeps a long frame from overshooting the target.
        CurrentRPM = float.Lerp(CurrentRPM, wanted, MathF.Min(RPMLerpSpeed * dt, 1));
        _propeller!.Show(CurrentRPM, CurrentRPM > RPMToUseFastProp, isShowSlowPropellerInFastRpm, dt);
    }

    private void FollowControls()
    {
        switch (CurrentEngineState.Get())
        {
            case eEngineState.Off:
                _desiredRPM = 0;
                if (Controllable && EngineStartController.GetButton())
                    CurrentEngineState.Set(eEngineState.Starting);
                break;
            // Lasts a single frame: the button must still be held in the frame after the one that
            // left Off, or the engine goes off again.
            case eEngineState.Starting:
                _desiredRPM = IdleRPM;
                CurrentEngineState.Set(Controllable && EngineStartController.GetButton() ? eEngineState.Running : eEngineState.Off);
                break;
            // A running engine that is not controllable matches no case, so it keeps its last
            // wanted speed and cannot be switched off here.
            case eEngineState.Running when Controllable:
                // Negative input counts as 0 and gives idle speed; an input of 0.5 gives 1600 RPM
                // with the default limits.
                _desiredRPM = float.Lerp(IdleRPM, MaxRPM, MathF.Max(ThrottleController.GetAxisInput(), 0));
                if (EngineStartController.GetButtonPressed())
                    CurrentEngineState.Set(eEngineState.Off);
                break;
        }
    }

    /// <summary>
    /// Adds one sound module for each sound present, so an engine can have two, one or none. Each
    /// module keeps a reference to this engine.
    /// </summary>
    private void AddSound(FlightInitSystem system, FlightSndxSoundData? soundData)
    {
        if (soundData is null)
            return;

        system.Entity!.Add<FlightEngineSndxSoundModule, FlightEngineSndxSoundModuleConfig>(new() { initSystem = system, soundData = soundData, engine = this });
    }
}
