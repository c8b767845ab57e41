namespace Vantrel.Core;

/// <summary>References the parts of a model that the flight simulation uses.</summary>
public sealed class DynamicReferenceManager : SceneComponent
{
    public Engine[] Engines = [];

    /// <summary>Fixed surfaces.</summary>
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
