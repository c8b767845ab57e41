namespace Vantrel.Core;

// The three flight models: wing sections, aeroplanes with a few coefficients, and helicopters.
public sealed partial class FlightSimulation
{
    /// <summary>Minimum speeds, in metres per second, for aerodynamic forces and for a stall.</summary>
    private const float MinAirspeed = 0.1f, MinStallSpeed = 10;

    /// <summary>Drag against a helicopter's sideways and vertical movement, in newtons for each metre per second.</summary>
    private const float RotorDamping = 30 * 0.05f * SemiRealisticAeroCompute.AirDensity;

    /// <summary>The sine of the pitch angle from which the nose is pushed down in a stall.</summary>
    private const float SteepClimb = 0.5f;

    /// <summary>From this bank on, the aircraft slides sideways freely.</summary>
    private const float SlidingBank = 45 * Turn.ToRadians;

    private float _landingTimer;
    private float _landingStartSpeed;

    private void UpdateAero(float step)
    {
        if (_aeroWings.Count == 0 && Config.flightAeroType == eFlightAeroType.Garage)
            return;

        foreach (Engine engine in _isVehicleDestroyed ? [] : dynamicReferenceManager.Engines)
            planeRig.AddForceAtPosition(engine.GetEngineForce(), engine.Transform.Position);
        foreach (AeroWingComponent wing in _aeroWings)
        {
            if (!_isVehicleDestroyed || !_carryingWings.Contains(wing))
                wing.CalculateWingForce(planeRig);
        }

        if (_aeroWings.Count > 0)
            isNearStall.Set(planeRig.Velocity.Length() > MinStallSpeed && GetShareOfStall() > textData.causalData.semiRealisticData.stallWarningRatio);
        if (_aeroWings.Count > 0 || planeRig.Velocity.Length() <= MinAirspeed)
            return;

        if (textData.causalData.isFighter)
            FlyFighter(step);
        else
            FlyHelicopter();
    }

    /// <summary>Mean angle of attack of the wings, as a fraction of the stall angle. Ailerons cancel each other out.</summary>
    private float GetShareOfStall()
    {
        float sum = 0;
        foreach (AeroWingComponent wing in _carryingWings)
            sum += wing.Data.airfoil is { } airfoil ? wing.AngleOfAttack / airfoil.stallAngleHigh : 0;
        return sum / _carryingWings.Count;
    }

    /// <summary>Adds only drag: the engine's thrust carries the helicopter and, when tilted, pitches and rolls it. The tail rotor turns it.</summary>
    private void FlyHelicopter()
    {
        Vector3 nose = planeRig.Transform.Forward, velocity = planeRig.Velocity;
        planeRig.AddForce(-RotorDamping * (velocity - nose * Vector3.Dot(velocity, nose)));
    }

    private void FlyFighter(float step)
    {
        RigidBody body = planeRig;
        SemiRealisticData semi = textData.causalData.semiRealisticData;
        Airflow flow = Airflow.Of(body);
        SemiAeroResult air = SemiRealisticAeroCompute.Compute(semi, body.Mass, flow, pitch, yaw, roll, FlapValue);

        // A wreck has no lift, but its tail still turns it nose first.
        if (_isVehicleDestroyed)
            air.wingLift = 0;
        Vector3 nose = body.Transform.Forward, right = body.Transform.Right, centre = body.WorldCenterOfMass;
        Vector3 direction = body.Velocity / flow.Speed;

        isNearStall.Set(flow.Speed > MinStallSpeed && (air.isNearStall || Vector3.Dot(direction, nose) < 0));
        if (isNearStall.Get() && nose.Y >= SteepClimb)
            body.AddForceAtPosition(VectorMath.NormalizeOrZero(nose with { Y = 0 }) * (air.dynamicPressure * semi.wingArea), centre + nose);

        Vector3 across = Vector3.Cross(direction, right);
        Vector3 lift = across.LengthSquared() > 0.0001f ? Vector3.Normalize(across) : body.Transform.Up;
        body.AddForceAtPosition(air.massRatio * (air.wingLift * lift - air.wingDrag * direction), centre + nose * air.wingAcOffsetFwd);
        body.AddForceAtPosition(air.massRatio * (air.hTailForce * lift - air.vTailForce * right), centre + nose * air.tailOffsetFwd);
        body.AddTorque(nose * (air.massRatio * (air.rollMoment + air.rollDampingMoment)));

        if (_isVehicleDestroyed)
            return;

        // In a bank, the fuselage replaces most of the lift that the wings lose.
        body.AddForce(Vector3.UnitY * ((1 - MathF.Cos(flow.Bank)) * body.Mass * MathF.Abs(Physics.Gravity.Y) * semi.bodySideLift));
        if (flow.Bank < SlidingBank)
        {
            float level = 1 - flow.Bank / SlidingBank;
            body.Velocity -= right * (Vector3.Dot(body.Velocity, right) * (1 - MathF.Exp(-semi.velocityAlignment * level * level * step)));
        }

        if (CanTakeOff())
            body.AddForce(lift * (air.massRatio * air.wingLift * semi.groundEffectLiftBoost));
        AssistLanding(flow.Speed, direction, step);
    }

    /// <summary>Slows the aircraft down after landing, so that it stops within a set time. Needs a low throttle.</summary>
    private void AssistLanding(float speed, Vector3 direction, float step)
    {
        if (!CanLand())
        {
            _landingStartSpeed = _landingTimer = 0;
            return;
        }

        if (_landingStartSpeed == 0)
            _landingStartSpeed = speed;
        _landingTimer += step;
        float allowed = _landingStartSpeed * Math.Clamp(1 - _landingTimer / textData.causalData.landingDuration, 0, 1);
        if (speed > allowed)
            planeRig.Velocity = direction * allowed;
    }
}
