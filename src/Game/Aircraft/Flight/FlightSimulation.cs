namespace Vantrel.Core;

public enum FlapType { None = 0, Combat = 1, Landing = 2, TakeOff = 3 }

/// <summary>Garage for an aircraft in the garage, Causal for any other.</summary>
public enum eFlightAeroType { Causal = 0, Garage = 1 }

public struct FlightSimulationConfig
{
    public FlightInitSystem? flightInitSystem;
    public RigidBody? planeRigid;
    public float maxKnot;
    public FlightTextData? textData;
    public FlightReferenceManager? referenceManager;
    public DynamicReferenceManager? dynamicReferenceManager;
    public eFlightAeroType flightAeroType;
    public bool isEngineRunning;
}

/// <summary>
/// Flight simulation of one aircraft. Its pilot sets the controls; each step
/// applies them to the parts, limits the speed, and adds the aerodynamic forces.
/// </summary>
public sealed partial class FlightSimulation : GameComponent<FlightSimulationConfig>, IFixedUpdatable
{
    /// <summary>Not the exact value of 1.944, since the speed limits of all aircraft were tuned with this one.</summary>
    private const float RoughKnotsPerMetreASecond = 1.9f;

    /// <summary>As fractions: excess over the top speed at which the aircraft is slowed down most, and its loss of speed in a step then.</summary>
    private const float OverspeedBand = 0.05f, OverspeedLoss = 0.01f;

    /// <summary>Deceleration of a hovering helicopter, in metres per second squared.</summary>
    private const float HoverBraking = 5;
    private const float TakeOffThrottle = 70, LandingThrottle = 30;

    /// <summary>Below this speed, with the gear down, flaps are set for take-off.</summary>
    private const float TaxiKnots = 30;

    /// <summary>In percent. Values above 100 give no additional thrust.</summary>
    public float throttle;

    /// <summary>From -1 to 1. Positive turns right, lowers the nose, and lowers the right wing.</summary>
    public float yaw, pitch, roll;
    public bool isBrake;

    private readonly List<WheelCollider> _wheelColliders = [];

    /// <summary>All panels of an aeroplane with wing sections, and those of its wings, without the tail.</summary>
    private readonly List<AeroWingComponent> _aeroWings = [], _carryingWings = [];
    private readonly Collider[] _groundHits = new Collider[1];
    private bool _isVehicleDestroyed;

    /// <summary>Events of the cockpit's switches, as stored in replays.</summary>
    public enum KeyEvent
    {
        FlapNone = 0, Flap_Combat = 1, Flap_Landing = 2, Flap_TakeOff = 3,
        Engine_On = 4, Engine_Off = 5, Gear_On = 6, Gear_Off = 7, Hover_On = 8, Hover_Off = 9
    }

    public PropValue<bool> isEngineRunning { get; } = new(true);
    public PropValue<bool> isGearDown { get; } = new();
    public PropValue<bool> isHovered { get; } = new();
    public PropValue<FlapType> flapType { get; } = new();
    public PropValue<bool> isNearStall { get; } = new();

    /// <summary>Extension of the flaps, from 0 to 1.</summary>
    public float FlapValue { get; private set; }

    /// <summary>The height that is held while <see cref="isHovered"/> is on.</summary>
    internal float HeldHeight { get; set; }

    public override int UpdateOrder => ComponentOrder.Physics;
    public FlightTextData textData => Config.textData!;
    public RigidBody planeRig => Config.planeRigid!;
    public DynamicReferenceManager dynamicReferenceManager => Config.dynamicReferenceManager!;

    /// <summary>
    /// Whether the aircraft uses <see cref="SemiRealisticAeroCompute"/>,
    /// so that the autopilot can compute the effect of the elevator.
    /// </summary>
    public bool IsSemiFighterAero => _aeroWings.Count == 0 && Config.flightAeroType == eFlightAeroType.Causal && textData.causalData.isFighter;

    private float Airspeed => Vector3.Dot(planeRig.Velocity, planeRig.Transform.Forward);

    protected override void OnInit()
    {
        base.OnInit();
        isEngineRunning.Set(Config.isEngineRunning);
        planeRig.Object.Collect(_wheelColliders, inactive: true);

        foreach (AircraftAttachment part in planeRig.Object.Collect<AircraftAttachment>())
        {
            part.SetControllable(true);
            part.Parent = planeRig;
            part.SetInitSystem(Config.flightInitSystem!);
        }

        FindWingSections();
    }

    public override void OnActivate()
    {
        base.OnActivate();
        SetEngineState(isEngineRunning.Get() ? Engine.eEngineState.Running : Engine.eEngineState.Off);
        if (isGearDown.Get())
            MoveGear(false, true);
        LockHeight(false, isHovered.Get());
        UpdateComponents(0);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(isEngineRunning, SwitchEngines);
        Listen(isGearDown, MoveGear);
        Listen(isHovered, LockHeight);
    }

    public void FixedUpdate(float step)
    {
        if (planeRig.IsKinematic)
            return;

        Vector3 velocity = LimitClimb(LimitSpeed(planeRig.Velocity), step);
        if (velocity != planeRig.Velocity)
            planeRig.Velocity = velocity;
        UpdateComponents(step);
        UpdateAero(step);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        isEngineRunning.Reset();
        isGearDown.Reset();
        isHovered.Reset();
        flapType.Reset();
        isNearStall.Reset();
        throttle = yaw = pitch = roll = FlapValue = HeldHeight = _landingTimer = _landingStartSpeed = 0;
        isBrake = _isVehicleDestroyed = false;
        _wheelColliders.Clear();
        _aeroWings.Clear();
        _carryingWings.Clear();
        Array.Clear(_groundHits);
    }

    public void ToggleEngine() => isEngineRunning.Set(!isEngineRunning.Get());
    public void ToggleGear() => isGearDown.Set(!isGearDown.Get());

    /// <summary>Switches height hold on or off.</summary>
    public void ToggleHover() => isHovered.Set(!isHovered.Get());

    /// <summary>
    /// Retracts the flaps, or extends them to the setting for the current phase of
    /// flight. An aeroplane without wing sections has flaps even if its model has none.
    /// </summary>
    public void ToggleFlap() => flapType.Set(
        dynamicReferenceManager.WingCenterControls.Length == 0 && !IsSemiFighterAero || flapType.Get() != FlapType.None ? FlapType.None :
        !isGearDown.Get() ? FlapType.Combat :
        GetAirspeedKnots() < TaxiKnots ? FlapType.TakeOff : FlapType.Landing);

    public void ApplyEvent(KeyEvent key)
    {
        switch (key)
        {
            case >= KeyEvent.FlapNone and <= KeyEvent.Flap_TakeOff:
                flapType.Set((FlapType)key);
                break;
            case KeyEvent.Engine_On or KeyEvent.Engine_Off:
                isEngineRunning.Set(key == KeyEvent.Engine_On);
                break;
            case KeyEvent.Gear_On or KeyEvent.Gear_Off:
                isGearDown.Set(key == KeyEvent.Gear_On);
                break;
            case KeyEvent.Hover_On or KeyEvent.Hover_Off:
                isHovered.Set(key == KeyEvent.Hover_On);
                break;
        }
    }

    public void SetEngineState(Engine.eEngineState state)
    {
        foreach (Engine engine in dynamicReferenceManager.Engines)
        {
            engine.CurrentEngineState.Set(state);
            if (state != Engine.eEngineState.Running)
                engine.EngineStartController.ManualButtonPressed = state == Engine.eEngineState.Starting;
        }
    }

    /// <summary>For replays, once a frame: applies the controls to the parts, but no forces to the aircraft.</summary>
    public void UpdatePlaybackPresentation() => UpdateComponents(GameTime.Delta);

    /// <summary>Stops the engines and the height hold.</summary>
    public void OnDestroyVehicle()
    {
        _isVehicleDestroyed = true;
        isHovered.Set(false);
        yaw = pitch = roll = 0;
        SetEngineState(Engine.eEngineState.Off);
    }

    public float GetAirspeedKnots() => Airspeed * Conversions.KnotsPerMetreASecond;
    public float GetAirspeedKmh() => Airspeed * Conversions.KmhPerMetreASecond;
    public float GetAltitude() => planeRig.Transform.Position.Y;
    public float GetThrottle() => throttle;
    public bool CanTakeOff() => throttle >= TakeOffThrottle && IsAnyColliderOnGround();
    public bool CanLand() => throttle <= LandingThrottle && IsAnyColliderOnGround();

    /// <summary>Whether a wheel touches the ground or, with the gear down, is close to it.</summary>
    public bool IsAnyColliderOnGround()
    {
        foreach (WheelCollider wheel in _wheelColliders)
        {
            if (!wheel.IsWorking)
                continue;

            float rayLength = 2 * wheel.Radius + textData.causalData.landingGearExtraRadius;
            if (wheel.IsGrounded || isGearDown.Get() && Physics.OverlapSphere(wheel.Transform.Position, rayLength, _groundHits, SceneLayers.NonWaterEnvironmentMasks) > 0)
                return true;
        }

        return false;
    }

    private static void Steer(ControlSurface[] surfaces, float input)
    {
        foreach (ControlSurface surface in surfaces)
            surface?.Controller.SetManualInputMinusOneToOne(input);
    }

    private static float Towards(float value, float target, float max) => value + Math.Clamp(target - value, -max, max);

    private void FindWingSections()
    {
        DynamicReferenceManager parts = dynamicReferenceManager;
        _carryingWings.AddRange(SectionsOf([.. parts.WingCenterControls, .. parts.WingOuterControls, .. parts.Wings]));
        _aeroWings.AddRange(_carryingWings.Union(SectionsOf([.. parts.HStabilatorControls, .. parts.VStabilatorControls])));
        if (_aeroWings.Count > 0)
            planeRig.Object.GetBelow<AeroCenterOfGravityComponent>()?.Apply(planeRig);

        static IEnumerable<AeroWingComponent> SectionsOf(AircraftAttachment?[] surfaces) =>
            surfaces.Select(static surface => surface?.Object.Get<AeroWingComponent>()).OfType<AeroWingComponent>().Distinct();
    }

    private Vector3 LimitSpeed(Vector3 velocity)
    {
        float excess = velocity.Length() * RoughKnotsPerMetreASecond - Config.maxKnot;
        return excess > 0 ? velocity * (1 - OverspeedLoss * MathF.Min(excess / (Config.maxKnot * OverspeedBand), 1)) : velocity;
    }

    private Vector3 LimitClimb(Vector3 velocity, float step)
    {
        if (textData.climbRateLimit <= 0)
            return velocity;
        if (!isHovered.Get() || textData.causalData.isFighter)
            return velocity with { Y = MathF.Min(velocity.Y, textData.climbRateLimit) };

        return new Vector3(
            Towards(velocity.X, 0, HoverBraking * step),
            planeRig.Position.Y > HeldHeight ? MathF.Min(velocity.Y, 0) : velocity.Y,
            Towards(velocity.Z, 0, HoverBraking * step));
    }

    /// <summary>Applies the controls to the parts.</summary>
    private void UpdateComponents(float dt)
    {
        float flapTarget = flapType.Get() switch
        {
            FlapType.Combat => textData.combatFlap,
            FlapType.Landing => textData.landingFlap,
            FlapType.TakeOff => textData.takeOffFlap,
            _ => 0
        };
        FlapValue = Towards(FlapValue, flapTarget, textData.flapMoveSpeed * dt);

        DynamicReferenceManager parts = dynamicReferenceManager;
        Steer(parts.WingCenterControls, FlapValue);
        Steer(parts.WingOuterControls, roll);
        Steer(parts.HStabilatorControls, pitch);
        Steer(parts.VStabilatorControls, yaw);
        foreach (RotationControl control in parts.rotationControls)
            control.SetValue(roll, pitch);
        foreach (Engine engine in parts.Engines)
            engine.ThrottleController.SetManualInputMinusOneToOne(throttle / 100);
        foreach (TailRotor rotor in parts.tailRotors)
            rotor.Controller.SetManualInputMinusOneToOne(isEngineRunning.Get() ? throttle / 100 * yaw : 0);
        foreach (SteerableNosewheel wheel in parts.steerableNosewheels)
        {
            wheel.Controller.SetManualInputMinusOneToOne(yaw);
            wheel.isGearDown = isGearDown.Get();
        }

        foreach (WheelBrake wheel in parts.wheelBrakes)
        {
            wheel.Controller.SetManualInputButtonPressed(isBrake);
            wheel.isGearDown = isGearDown.Get();
        }
    }

    private void SwitchEngines(bool wasOn, bool isOn) => SetEngineState(isOn ? Engine.eEngineState.Starting : Engine.eEngineState.Off);

    private void MoveGear(bool wasDown, bool isDown) => Config.referenceManager!.landingAnimator?.SetTrigger(AnimatorProperty.Id(isDown ? "GearDown" : "GearUp"));

    private void LockHeight(bool wasHovering, bool isHovering)
    {
        if (isHovering)
            HeldHeight = planeRig.Position.Y;
    }
}
