namespace Vantrel.Core;

/// <summary>Engine and rudder of a hull. Both follow the helm slowly, and act in proportion to the propellers under water.</summary>
public sealed class ShipSimComponent : SceneComponent
{
    public const float KnotsPerMetreASecond = 1.94384f;

    private readonly List<Transform> _propellerPoints = [];
    private float _rudderAngle;

    // Filled by the drive before it calls Initialize.
    public List<ShipBuoyancyCompartment> compartments { get; } = [];
    public List<ShipInteractPoint> interactPoints { get; } = [];
    public List<InternalModule> bulkModules { get; } = [];

    /// <summary>From -1 to 1. Controls how fast the revolutions change: any value above 0 ends at their maximum.</summary>
    public float thrustInput { get; set; }
    public float steerInput { get; set; }

    /// <summary>Factor for the thrust: damage lowers it, and tuning raises it.</summary>
    public float enginePower { get; set; } = 1;

    /// <summary>Above these speeds, the engine does not accelerate the ship further.</summary>
    public float maxKnots { get; set; }
    public float maxReverseKnots { get; set; }

    /// <summary>Revolutions per minute; negative while the propellers push astern.</summary>
    public float currentRPM { get; private set; }
    public RigidBody? rigid { get; private set; }
    public ShipControllerParameter? shipParameter { get; private set; }

    private SharedShipEngineData Engine => shipParameter!.Engine;

    public void Initialize(VehicleInitSystem vehicle)
    {
        VehicleComponentsReferenceManager parts = vehicle.referenceManager!;
        rigid = vehicle.GetRigidbody()!;
        shipParameter = vehicle.vehicleTextData!.ShipControllerParameter;
        _propellerPoints.AddRange(parts.propellerPoints.Select(static point => point.Transform));
        if (_propellerPoints.Count == 0 && parts.CenterOfGravity is { } center)
            _propellerPoints.Add(center.Transform);

        (maxKnots, maxReverseKnots) = (Engine.maxSpeedInKnots, Engine.reverseMaxSpeedInKnots);
        SharedShipBuoyancyData buoyancy = shipParameter.Buoyancy;
        Object.Add<ShipFloatingObject>(floating =>
        {
            floating.drag = buoyancy.drag;
            floating.angularDrag = buoyancy.angularDrag;
            floating.buoyancyForceStrength = buoyancy.buoyancyForceStrength;
            floating.maximumBuoyancyForce = buoyancy.maximumBuoyancyForce;
            floating.buoyancyTorqueStrength = buoyancy.buoyancyTorqueStrength;
            floating.centerToBottomOffset = buoyancy.buoyancyCenterToBottomOffset;
            floating.useObjectLength = true;
        }).Initialize(compartments, shipParameter, bulkModules, rigid);
    }

    /// <summary>Speed along the hull in knots; negative while the ship moves astern.</summary>
    public float GetKnot() => rigid is null ? 0 : Vector3.Dot(rigid.Velocity, Vector3.Transform(Vector3.UnitZ, rigid.Rotation)) * KnotsPerMetreASecond;

    /// <summary>Fraction of the maximum revolutions, ahead or astern.</summary>
    public float GetRpmRatio() => currentRPM / (currentRPM >= 0 ? Engine.engineMaxRPM : Engine.maxReverseRPM);

    /// <summary>Fraction of the top speed, ahead or astern.</summary>
    public float GetSpeedRatio() => GetKnot() is var knots && knots < 0 ? -knots / maxReverseKnots : knots / maxKnots;

    /// <summary>Effect of the rudder at the current speed.</summary>
    public float GetSteerFactor() => (GetKnot() < 0 ? Engine.steerVsReverseVelocityFactor : Engine.steerVsVelocityFactor).Evaluate(GetSpeedRatio());

    /// <summary>Angle of the rudder; positive to starboard.</summary>
    public float GetRudderAngle() => _rudderAngle;

    /// <summary>Fraction of the propellers that are under water.</summary>
    public float GetUnderSeaRatio()
    {
        int wet = 0;
        foreach (Transform propeller in _propellerPoints)
            wet += OceanManager.Instance.IsUnderSea(propeller.Position) ? 1 : 0;
        return _propellerPoints.Count == 0 ? 1 : (float)wet / _propellerPoints.Count;
    }

    public void Stop() => currentRPM = _rudderAngle = 0;

    protected override void OnPhysicsStep(float step)
    {
        if (rigid is null)
            return;

        TurnEngine(step);
        MoveRudder(step);

        float knots = GetKnot(), wet = GetUnderSeaRatio();
        float thrust = currentRPM switch
        {
            > 0 when knots < maxKnots => Engine.thrustPower,
            < 0 when knots > -maxReverseKnots => -Engine.reverseThrustPower,
            _ => 0
        };
        rigid.AddRelativeForce(Vector3.UnitZ * (thrust * wet * enginePower * GetRpmRatio()), ForceMode.Acceleration);

        float steering = _rudderAngle / Engine.maxRudderAngle * GetSteerFactor() * Engine.steerPower;
        rigid.AddRelativeTorque(new Vector3(0, 1, Engine.turningHeel) * (steering * wet), ForceMode.Acceleration);
    }

    private void TurnEngine(float step)
    {
        float runDown = Engine.engineRpmDecelerationRate * step;
        float change = thrustInput switch
        {
            > 0 => Engine.engineRpmAccelerationRate * thrustInput * step,
            < 0 => runDown * thrustInput,
            _ => -Math.Clamp(currentRPM, -runDown, runDown)
        };
        currentRPM = Math.Clamp(currentRPM + change, Engine.maxReverseRPM, Engine.engineMaxRPM);
    }

    private void MoveRudder(float step)
    {
        float travel = Engine.rudderAngularVelocity * step;
        float change = steerInput == 0 ? -Math.Clamp(_rudderAngle, -travel, travel) : travel * steerInput;
        _rudderAngle = Math.Clamp(_rudderAngle + change, -Engine.maxRudderAngle, Engine.maxRudderAngle);
    }
}
