namespace Vantrel.Core;

/// <summary>Lists the parts of a model that the pilot's controls reach.</summary>
public sealed class DynamicReferenceManager : SceneComponent
{
    public Engine[] Engines = [];

    /// <summary>Surfaces that do not move.</summary>
    public Wing[] Wings = [];

    /// <summary>Flaps, ailerons, elevators and rudders.</summary>
    public ControlSurface[] WingCenterControls = [];
    public ControlSurface[] WingOuterControls = [];
    public ControlSurface[] HStabilatorControls = [];
    public ControlSurface[] VStabilatorControls = [];
    public WheelBrake[] wheelBrakes = [];
    public SteerableNosewheel[] steerableNosewheels = [];
    public RotationControl[] rotationControls = [];
    public TailRotor[] tailRotors = [];
}
