namespace Vantrel.Core;

// The physics step of the drive. Torques of wheels are in newton metres, speeds in km/h, except for the hull's velocity in metres per second.
public sealed partial class TrackController
{
    private const float MetresPerSecond = 1 / Conversions.KmhPerMetreASecond;

    /// <summary>
    /// Below each of these speeds, the engine gives at least the multiple of
    /// its torque in the next line. Otherwise heavy vehicles would never start.
    /// </summary>
    private const float StartingSpeed = 5, SlowSpeed = 10;
    private const float StartingShare = 2, SlowShare = 1.5f;

    /// <summary>Maximum torque factor for the wheels on the ground, when others of their side are in the air.</summary>
    private const float MaxPowerPerWheel = 1.25f;

    /// <summary>Damping of a wheel without throttle or in the air.</summary>
    private const float IdleDamping = 100;

    /// <summary>Above this speed, the spheres on the upper wheels stand still, and scraping along a wall slows the hull down.</summary>
    private const float ScrapingSpeed = 7.5f;
    private const float ScrapingShare = 0.4f;

    /// <summary>Number of wheels in the air to either side, itself included, at which the track below a wheel sags fully.</summary>
    private const int SagRange = 5;
    private const float DefaultSagExponent = 0.5f;

    private readonly List<float> _steerAngles = [];
    private float _gasInput, _brakeInput, _steerInput;
    private float _angularVelocity, _angularDampVelocity;
    private int _leftGroundedWheelCount, _rightGroundedWheelCount;
    private bool _isAnyGrounded;

    public override bool CanDrive => base.CanDrive && TrackDamagedBuffedCoff.GetBuffValue(1) > 0;

    /// <summary>Whether any wheel touched the ground in the last step.</summary>
    public bool IsAnyGrounded() => _isAnyGrounded;

    public float GetBrakeTorque() => TrackParam.brakeTorque * TrackParam.wheelScale;
    public float GetMaxSpeed() => MaxSpeedBuffedCoff.GetBuffValue(TrackParam.maxSpeed);
    public float GetMinSpeed() => MinSpeedBuffedCoff.GetBuffValue(TrackParam.minSpeed);

    /// <summary>The current speed as a fraction of the top speed in this direction.</summary>
    public float GetSpeedRatio()
    {
        float speed = vehicleOutput!.currentSpeed;
        return speed < 0 ? MathF.Abs(speed / GetMinSpeed()) : speed / GetMaxSpeed();
    }

    public void FixedUpdate(float step)
    {
        if (!_isInitialized)
            return;

        ReadInput();
        Brake();
        Engine(step);
        engineAction?.OnFixedUpdated();
        if (B_CalculateWheelOrBonePosition && IsSeenCloseBy)
        {
            RefreshSagWeights(_leftWheelInfos, step);
            RefreshSagWeights(_rightWheelInfos, step);
        }

        CountGroundedWheels();
        if (isControllerActive && !_isAnyGrounded && !BaseInitSystem.IsGarage(baseInitSystem!.InstanceNetType))
            LowerNose();
    }

    private bool IsSeenCloseBy => baseInitSystem!.IsLocalPlayer() || BaseInitSystem.IsGarage(baseInitSystem.InstanceNetType);

    private void ResetPhysics()
    {
        _steerAngles.Clear();
        _gasInput = _brakeInput = _steerInput = 0;
        _angularVelocity = _angularDampVelocity = 0;
        _leftGroundedWheelCount = _rightGroundedWheelCount = 0;
        _isAnyGrounded = false;
    }

    private void ReadInput()
    {
        VehicleInput input = vehicleInput!;
        bool isDriven = vehicleState!.isEngineRunning && input.canControl;
        _gasInput = isDriven ? input.accelG : 0;
        _brakeInput = Math.Clamp(-_gasInput, 0, 1);
        _steerInput = isDriven ? Math.Clamp(input.steerG + input.extraSteerG, -1, 1) : 0;
    }

    private void Brake()
    {
        float brake = !CanDrive || IsBraking() ? GetBrakeTorque() : 0;
        foreach (WheelCollider wheel in _allWheelColliders)
            ApplyBrakeTorque(wheel, brake);
    }

    private bool IsBraking()
    {
        float forwards = Vector3.Dot(Hull.Velocity, transform!.Forward);
        bool isMoving = Hull.Velocity.LengthSquared() > 1;
        if (_brakeInput > 0.1f)
            return isMoving && forwards >= 0;   // it has to stop before it goes astern
        if (_gasInput < 0.1f)
            return MathF.Abs(_steerInput) < 0.1f || TrackParam.isWheelVehicle && !isMoving;   // wheels cannot turn on the spot, but may coast round a bend
        return isMoving && forwards < 0;
    }

    private static void ApplyBrakeTorque(WheelCollider wheel, float brake)
    {
        wheel.BrakeTorque = brake;
        if (brake != 0)
            wheel.MotorTorque = 0;
    }

    private void Engine(float step)
    {
        VehicleOutput output = vehicleOutput!;
        float forwards = Vector3.Dot(Hull.Velocity, transform!.Forward);
        output.reversing = _gasInput < 0 && forwards < 1;
        output.currentSpeed = forwards / MetresPerSecond;
        output.speedPercentage = GetSpeedRatio() * 100;

        float speed = MathF.Abs(output.currentSpeed);
        float torque = speed > GetMaxSpeed() ? 0 : DriveTorque(TrackParam.engineTorque, TrackParam.engineTorqueCurve);
        AnimationCurve reverseCurve = TrackParam.enableReverseEngineTorqueCurve ? TrackParam.reverseEngineTorqueCurve : TrackParam.engineTorqueCurve;
        float reverse = output.reversing && speed > GetMinSpeed() ? 0 : DriveTorque(TrackParam.reversingEngineTorque, reverseCurve);

        DriveSide(_leftWheelInfos, isLeft: true, torque * GroundedWheelPower(_leftGroundedWheelCount, _leftWheelInfos.Length), reverse);
        DriveSide(_rightWheelInfos, isLeft: false, torque * GroundedWheelPower(_rightGroundedWheelCount, _rightWheelInfos.Length), reverse);
        foreach (RoadWheelRuntimeInfo wheel in _steerWheelInfos)
        {
            if (wheel.steerData.isMotor)
                wheel.col.MotorTorque = output.reversing ? -_brakeInput * reverse : Math.Clamp(_gasInput, 0, 1) * torque;
        }

        TurnRollers(_leftRollers, torque * _leftWheelInfos.Length, leftTrackAngularVelocity);
        TurnRollers(_rightRollers, torque * _rightWheelInfos.Length, rightTrackAngularVelocity);
        if (TrackParam.isWheelVehicle)
            SteerWheels(step);
        if (_leftWheelInfos.Length + _rightWheelInfos.Length > 0)
        {
            HoldOnSlope();
            TurnHull(step);
        }
    }

    private float DriveTorque(float torque, AnimationCurve curve)
    {
        float speed = MathF.Abs(vehicleOutput!.currentSpeed);
        float torqueFactor = curve.Evaluate(speed);
        float least = speed < StartingSpeed ? StartingShare : speed < SlowSpeed ? SlowShare : torqueFactor;
        return EnginePowerBuffedCoff.GetBuffValue(torque) * TransmissionPowerBuffedCoff.GetBuffValue(1) *
            TrackDamagedBuffedCoff.GetBuffValue(1) * MathF.Max(torqueFactor, least) * TrackParam.wheelScale;
    }

    private float GroundedWheelPower(int grounded, int wheels)
    {
        if (grounded == 0)
            return 0;
        if (grounded == wheels || MathF.Abs(vehicleOutput!.currentSpeed) > StartingSpeed)
            return 1;
        return MathF.Min(MathF.Sqrt((float)wheels / grounded), MaxPowerPerWheel);
    }

    private void DriveSide(RoadWheelRuntimeInfo[] wheels, bool isLeft, float torque, float reverse)
    {
        float idleness = 1 - MathF.Min(MathF.Abs(_gasInput), 1);
        foreach (RoadWheelRuntimeInfo wheel in wheels)
        {
            DriveWheel(wheel.col, isLeft, torque, reverse);
            wheel.col.WheelDampingRate = wheel.col.IsGrounded ? IdleDamping * idleness : IdleDamping;
        }
    }

    private void DriveWheel(WheelCollider wheel, bool isLeft, float torque, float reverse)
    {
        bool isInner = isLeft ? _steerInput < 0 : _steerInput > 0;
        bool isPivoting = CanDrive && MathF.Abs(_steerInput) > 0.5f && MathF.Abs(_gasInput) < 0.5f;
        float throttle = Math.Clamp(MathF.Abs(_steerInput) + _gasInput, 0, 1);
        if (vehicleOutput!.reversing)
        {
            wheel.MotorTorque = -_brakeInput * reverse;
        }
        else if (TrackParam.transmissionFlowType == TransmissionFlowType.Dual)
        {
            float input = Math.Clamp(Math.Clamp(_gasInput, 0, 1) + (isLeft ? _steerInput : -_steerInput), -1, 1);
            wheel.MotorTorque = torque * (!isPivoting ? input : isInner ? -1 : 1);
        }
        else if (isPivoting && isInner && Hull.AngularVelocity.Length() > 0.2f)
        {
            ApplyBrakeTorque(wheel, GetBrakeTorque());
        }
        else
        {
            wheel.MotorTorque = torque * throttle * (isInner ? 1 - MathF.Abs(_steerInput) : 1);
        }
    }

    /// <summary>Turns the spheres on the upper wheels forwards while the hull crawls, no faster than the road wheels.</summary>
    private void TurnRollers(RigidBody[] rollers, float torque, float trackTurn)
    {
        bool isCrawling = MathF.Abs(vehicleOutput!.currentSpeed) <= ScrapingSpeed;
        foreach (RigidBody roller in rollers)
        {
            roller.MaxAngularVelocity = isCrawling ? MathF.Abs(trackTurn) * Turn.ToRadians : 0;
            if (isCrawling)
                roller.AddRelativeTorque(new Vector3(Math.Clamp(_gasInput + MathF.Abs(_steerInput), 0, 1) * torque, 0, 0));
        }
    }

    private void SteerWheels(float step)
    {
        for (int i = 0; i < _steerWheelInfos.Count; i++)
        {
            if (_steerAngles.Count <= i)
                _steerAngles.Add(0);
            if (_steerWheelInfos[i].steerData is not { isSteerable: true } steering)
                continue;

            float most = step * TrackParam.maxAngularVelocity;
            _steerAngles[i] += Math.Clamp(steering.maxSteerAngle * _steerInput - _steerAngles[i], -most, most);
            _steerWheelInfos[i].col.SteerAngle = _steerAngles[i];
        }
    }

    /// <summary>
    /// Keeps a vehicle that turns on the spot from rolling down a hill. With both tracks driven against each other, the hull stays where
    /// it is. Otherwise it turns about the inner track, as on level ground.
    /// </summary>
    private void HoldOnSlope()
    {
        const float leastInput = 0.1f, fastest = 1;
        Vector3 forward = transform!.Forward;
        float speed = Vector3.Dot(Hull.Velocity, forward), grip = TrackParam.transmissionFlowType == TransmissionFlowType.Dual ? 5 : 0;
        bool isPivoting = MathF.Abs(_gasInput) < leastInput && MathF.Abs(_steerInput) >= leastInput;
        if (isPivoting && CanDrive && _isAnyGrounded && MathF.Abs(speed) < fastest)
            Hull.AddForce(forward * -(Vector3.Dot(Physics.Gravity, forward) + speed * grip), ForceMode.Acceleration);
    }

    /// <summary>Tracks alone turn a heavy hull too slowly: adds a steering torque up to the maximum turn rate.</summary>
    private void TurnHull(float step)
    {
        float limit = EnginePowerBuffedCoff.GetBuffValue(TrackParam.maxAngularVelocity) * Turn.ToRadians;
        _angularVelocity = Smoothing.SmoothDamp(_angularVelocity, MathF.Abs(_steerInput), ref _angularDampVelocity, TrackParam.angularVelocitySmoothTime / 5, step);
        if (MathF.Abs(Hull.AngularVelocity.Y) >= limit || !_isAnyGrounded)
            return;

        float direction = vehicleOutput!.reversing ? -_steerInput : _steerInput;
        Hull.AddRelativeTorque(new Vector3(0, direction * TrackParam.steerTorque * _angularVelocity, 0), ForceMode.Acceleration);
    }

    private void RefreshSagWeights(RoadWheelRuntimeInfo[] wheels, float step)
    {
        float power = vehicleTrackData is { isCustomSag: true } data ? data.sagExponentialPower : DefaultSagExponent;
        for (int i = 0; i < wheels.Length; i++)
        {
            int depth = Math.Min(CountHanging(wheels, i, 1), CountHanging(wheels, i, -1));
            wheels[i].sagTotalTime = depth > 0 ? wheels[i].sagTotalTime + step : 0;
            wheels[i].sagWeight = depth > 0 ? MathF.Pow((float)depth / SagRange, power) : 0;
        }
    }

    /// <summary>Counts the wheels in the air, starting from one wheel. The track never sags at the first and last wheels.</summary>
    private static int CountHanging(RoadWheelRuntimeInfo[] wheels, int from, int direction)
    {
        int count = 0;
        for (int i = from; count < SagRange && i > 0 && i < wheels.Length - 1 && !wheels[i].col.IsGrounded; i += direction)
            count++;
        return count;
    }

    private void CountGroundedWheels()
    {
        _leftGroundedWheelCount = CountGrounded(_leftWheelInfos);
        _rightGroundedWheelCount = CountGrounded(_rightWheelInfos);
        _isAnyGrounded = _leftGroundedWheelCount + _rightGroundedWheelCount + CountGrounded(_steerWheelInfos) > 0;
    }

    private static int CountGrounded(IReadOnlyList<RoadWheelRuntimeInfo> wheels)
    {
        int count = 0;
        for (int i = 0; i < wheels.Count; i++)
        {
            if (wheels[i].col.IsGrounded)
                count++;
        }

        return count;
    }

    /// <summary>Tips a hull in the air forwards, so that it lands level after a jump.</summary>
    private void LowerNose()
    {
        const float push = 1.5f, lever = 1.5f;
        Vector3 nose = Hull.Position + Vector3.Transform(Vector3.UnitZ, Hull.Rotation) * lever;
        Hull.AddForceAtPosition(-Vector3.UnitY * push, nose, ForceMode.Acceleration);
    }

    private void HandleCollisionStay(Collision collision)
    {
        if (collision.Collider is not { } other)
            return;

        // Terrain and fixed buildings slow the hull down, but loose objects give way.
        if (other.Object.Layer is SceneLayers.TerrainLayer or SceneLayers.BuildingLayer && collision.Body is null)
        {
            if (MathF.Abs(vehicleOutput!.currentSpeed) > ScrapingSpeed)
                Hull.AddForce(Hull.Velocity * -ScrapingShare, ForceMode.Acceleration);
        }
        else if (other.Object.Layer == SceneLayers.VehicleRig && collision.Body is { } body)
        {
            YieldTo(body, collision);
        }
    }

    /// <summary>Pushes this vehicle gently away from another one in contact. The lighter of the two gives way more.</summary>
    private void YieldTo(RigidBody other, Collision collision)
    {
        const float push = 3, leastSpeed = 0.5f;
        float massRatio = Hull.Mass / (Hull.Mass + other.Mass);
        Hull.AngularVelocity *= massRatio;
        if (Hull.Velocity.Y > leastSpeed)
            Hull.Velocity = Hull.Velocity with { Y = Hull.Velocity.Y * massRatio };

        Vector3 normal = collision.Contacts[0].Normal;
        float approach = -Vector3.Dot(Hull.Velocity, normal);
        if (approach > leastSpeed)
            Hull.AddForce(normal * ((1 - massRatio) * approach * push), ForceMode.Acceleration);
    }
}
