namespace Vantrel.Core;

public enum EWheelRotateType { PhysicalRotation = 0, SimulatedRotation = 1 }

/// <summary>A wheel of the landing gear, beside its <see cref="WheelCollider"/>. It works while the gear is down.</summary>
public abstract class AbstractWheel : SceneComponent
{
    private const float DegreesPerSecondAtOneRpm = 6;

    public SceneObject? visualModel;
    public bool isGearDown;

    /// <summary>Whether the wheel works whatever the position of the gear lever, as on fixed gear.</summary>
    public bool alwaysSyncWheel;

    /// <summary>Whether the model has the rotation of the simulated wheel, or spins according to the next three values.</summary>
    public EWheelRotateType wheelRotateType;
    public float minRpm = 10;
    public Vector3 rotationAxis = Vector3.UnitX;
    public float rotationMultiplier = 1;

    private Vector3 _localPosition;
    private Quaternion _localRotation = Quaternion.Identity;
    private float _currentRotation;

    public WheelCollider? wheel { get; set; }

    protected override void OnCreated()
    {
        wheel = Object.Get<WheelCollider>();
        if (visualModel is not null)
            (_localPosition, _localRotation) = (visualModel.Transform.LocalPosition, visualModel.Transform.LocalRotation);
    }

    protected override void OnFrame(float dt)
    {
        if (wheel is null)
            return;

        wheel.Enabled = isGearDown || alwaysSyncWheel;
        if (visualModel?.Transform is not { } visual)
            return;

        if (wheel.Enabled)
            Follow(wheel, visual, dt);
        else
            visual.SetLocalPose(_localPosition, _localRotation);
    }

    private void Follow(WheelCollider simulated, Transform visual, float dt)
    {
        simulated.GetWorldPose(out Vector3 position, out Quaternion rotation);
        visual.Position = position;
        if (wheelRotateType == EWheelRotateType.PhysicalRotation)
        {
            visual.Rotation = rotation;
        }
        else if (simulated.Rpm > minRpm)
        {
            _currentRotation += simulated.Rpm * DegreesPerSecondAtOneRpm * dt * rotationMultiplier;
            visual.LocalRotation = Turn.Euler(rotationAxis * _currentRotation) * _localRotation;
        }
    }
}

/// <summary>A wheel that steers with the rudder. For a tail wheel, the input is inverted.</summary>
public sealed class SteerableNosewheel : AbstractWheel
{
    public float MaxDeflectionDegrees = 30;
    public InputController Controller = new();

    protected override void OnFrame(float dt)
    {
        base.OnFrame(dt);
        wheel?.SteerAngle = Controller.GetAxisInput() * MaxDeflectionDegrees;
    }
}

public sealed class WheelBrake : AbstractWheel
{
    /// <summary>In newton metres.</summary>
    public float BrakeTorque = 10000;
    public InputController Controller = new();

    protected override void OnFrame(float dt)
    {
        base.OnFrame(dt);
        if (wheel is null)
            return;

        // A minimal torque keeps the body awake, so that it rolls at the lightest push.
        (wheel.BrakeTorque, wheel.MotorTorque) = Controller.GetButton() ? (BrakeTorque, 0) : (0f, 1);
    }
}
