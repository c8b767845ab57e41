namespace Vantrel.Core;

// The three ways to fly: on wing sections, as an aeroplane of a few coefficients, and as a helicopter.
public sealed partial class FlightSimulation
{
    /// <summary>In metres per second. Slower than this there is no air to speak of; slower than the second, no stall.</summary>
    private const float MinAirspeed = 0.1f, MinStallSpeed = 10;

    /// <summary>Newtons for each metre a second that a helicopter moves across its nose.</summary>
    private const float RotorDamping = 30 * 0.05f * SemiRealisticAeroCompute.AirDensity;

    /// <summary>The sine of the climb from which a stalling nose is pulled down.</summary>
    private const float SteepClimb = 0.5f;

    /// <summary>From this bank on it slides sideways freely.</summary>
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

    /// <summary>How near the wings are to their stall angle, at 1. Ailerons cancel each other out.</summary>
    private float GetShareOfStall()
    {
        float sum = 0;
        foreach (AeroWingComponent wing in _carryingWings)
            sum += wing.Data.airfoil is { } airfoil ? wing.AngleOfAttack / airfoil.stallAngleHigh : 0;
        return sum / _carryingWings.Count;
    }

    /// <summary>Its lift is the thrust of its engine, and it has no torque but that of the tail rotor.</summary>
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

        // The tail of a wreck still turns it nose first.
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

        // In a bank the fuselage makes up for most of the lift that the wings lose.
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

    /// <summary>On the ground with the throttle closed it comes to rest in a set time, however short the field is.</summary>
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
