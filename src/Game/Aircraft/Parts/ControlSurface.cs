namespace Vantrel.Core;

/// <summary>A flap, aileron, elevator or rudder. Moves its model, and the wing section beside it if there is one.</summary>
public sealed class ControlSurface : AircraftAttachment
{
    /// <summary>Smoothing rate (1/s).</summary>
    private const float FollowRate = 5;

    public float MaxDeflectionDegrees = 30;
    public SceneObject? Model;

    /// <summary>Axis of the hinge, in the space of <see cref="Model"/>.</summary>
    public Vector3 ModelRotationAxis = -Vector3.UnitX;

    /// <summary>Maps the size of the input to a fraction of the maximum deflection. If the curve is empty, the surface does not move.</summary>
    public AnimationCurve InputCurve = new();
    public InputController Controller = new();

    private Quaternion _initialModelRotation = Quaternion.Identity;
    private AeroWingControlComponent? _aeroWingControl;

    /// <summary>In degrees.</summary>
    public float CurrentDeflection { get; private set; }

    protected override void OnFirstFrame()
    {
        _initialModelRotation = Model?.Transform.LocalRotation ?? Quaternion.Identity;
        _aeroWingControl = Object.Get<AeroWingControlComponent>();
    }

    protected override void OnPhysicsStep(float step)
    {
        if (Controllable)
        {
            float input = Controller.GetAxisInput();
            float target = (input < 0 ? -1 : 1) * InputCurve.Evaluate(MathF.Abs(input)) * MaxDeflectionDegrees;
            CurrentDeflection = float.Lerp(CurrentDeflection, target, MathF.Min(FollowRate * step, 1));
        }

        Model?.Transform.LocalRotation = _initialModelRotation * Turn.About(ModelRotationAxis, CurrentDeflection);
        _aeroWingControl?.SetDeflectionAngle(CurrentDeflection);
    }
}
