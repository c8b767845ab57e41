namespace Vantrel.Core;

public struct GearControllerConfig
{
    public IVehicleController? Vehicle;
    public IReadOnlyList<WheelCollider>? AllWheelColliders;
    public GearParameter? GearParam;

    /// <summary>Size of the wheels relative to those that the gearbox was made for. Larger wheels turn more slowly.</summary>
    public float WheelScale;
    public bool IsWheelVehicle;
}

/// <summary>Simulates an automatic gearbox for sounds, smoke and displays: engine speed, gear and load. Does not affect driving.</summary>
public sealed class GearController : GameComponent<GearControllerConfig>, IFixedUpdatable
{
    /// <summary>Rate at which the clutch follows its target (1/s).</summary>
    private const float ClutchRate = 20;

    /// <summary>
    /// Vehicle speed for shifting down, as a fraction of that for shifting up: hysteresis,
    /// so that the gears do not alternate. The engine speed cannot decide this: at full
    /// throttle it stays high, even if the vehicle is too slow for its gear.
    /// </summary>
    private const float ShiftDownShare = 0.85f;

    private int _currentGear, _targetGear;
    private bool _changingGear;
    private float _gearChangeTimer;

    /// <summary>1 lets the engine turn freely, 0 locks it to the wheels.</summary>
    private float _clutchInput;
    private float _engineRPM;

    public override int UpdateOrder => ComponentOrder.Physics;

    private GearParameter Box => Config.GearParam!;

    public void FixedUpdate(float step)
    {
        VehicleOutput output = Config.Vehicle!.vehicleOutput!;
        FinishChange(step);
        Shift(output.currentSpeed);
        MoveClutch(output.currentSpeed, step);
        if (Box.gears.Length > 0)
            TurnEngine(step);

        output.rpm = Math.Clamp(_engineRPM, Box.minEngineRPM, Box.maxEngineRPM);
        output.gear = _currentGear;
        output.rpmPercentage = (_engineRPM - Box.minEngineRPM) / (Box.maxEngineRPM - Box.minEngineRPM) * 100;
        output.load = _clutchInput;
        output.loadSwitch = _changingGear ? 1 : 0;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _currentGear = _targetGear = 0;
        _changingGear = false;
        _gearChangeTimer = _clutchInput = _engineRPM = 0;
    }

    private void FinishChange(float step)
    {
        if (!_changingGear || (_gearChangeTimer -= step) > 0)
            return;

        _currentGear = _targetGear;
        _changingGear = false;
    }

    private void Shift(float speed)
    {
        GearParameter.Gear[] gears = Box.gears;
        if (_changingGear)
            return;

        if (_currentGear < gears.Length - 1 && speed >= gears[_currentGear].targetSpeedForNextGear && _engineRPM >= Box.gearShiftUpRPM)
            StartGearChange(_currentGear + 1);
        else if (_currentGear >= 1 && speed < gears[_currentGear - 1].targetSpeedForNextGear * ShiftDownShare)
            StartGearChange(_currentGear - 1);
    }

    private void StartGearChange(int gear)
    {
        _changingGear = true;
        _targetGear = gear;
        _gearChangeTimer = Box.gearShiftingDelay;
    }

    private void MoveClutch(float speed, float step)
    {
        // In the first gear, the clutch engages only once the vehicle rolls.
        float target = _currentGear > 0 ? (_changingGear ? 1 : 0) : speed > 0 ? MathF.Min(1, 1 / speed) : speed < 0 ? 0 : 1;
        _clutchInput += (target - _clutchInput) * Math.Clamp(ClutchRate * step, 0, 1);
    }

    private void TurnEngine(float step)
    {
        float wheelRpm = 0;
        for (int i = 0; i < Config.AllWheelColliders!.Count; i++)
            wheelRpm += Config.AllWheelColliders[i].Rpm;

        float throttle = Config.Vehicle!.CanDrive ? Config.Vehicle.vehicleInput!.Demand(Config.IsWheelVehicle) : 0;
        float fromWheels = Box.finalRatio * Config.WheelScale * MathF.Abs(wheelRpm / Math.Max(Config.AllWheelColliders.Count, 1)) * Box.gears[_currentGear].maxRatio;
        float free = Box.minEngineRPM + (Box.maxEngineRPM - Box.minEngineRPM) * Math.Clamp(throttle * _clutchInput, 0, 1);
        float target = throttle * (free + (1 - _clutchInput) * fromWheels);

        float jolt = 0;
        _engineRPM = Math.Clamp(Smoothing.SmoothDamp(_engineRPM, target, ref jolt, Box.engineInertia, step), 0, Box.maxEngineRPM);
    }
}
