namespace Vantrel.Core;

/// <summary>A functional part in the model of an aircraft. <see cref="FlightSimulation"/> sets its body.</summary>
public abstract class AircraftAttachment : BaseVehicleMonoComponent<FlightInitSystem>
{
    /// <summary>Whether a control surface or engine follows its input.</summary>
    public bool Controllable;

    public RigidBody? Parent
    {
        get;
        set
        {
            field = value;
            OnParentChanged();
        }
    }

    public void SetControllable(bool isControllable) => Controllable = isControllable;

    protected virtual void OnParentChanged() { }
}

/// <summary>Marks a surface of a wing or tail. With an <see cref="AeroWingComponent"/> beside it, it produces lift.</summary>
public sealed class Wing : AircraftAttachment;

/// <summary>Marks a wing that an authoring tool has mirrored.</summary>
public sealed class MirrorWing : SceneComponent;

/// <summary>Curves of lift, drag and moment by the angle of attack, in older models. The game uses <see cref="AeroAirFoilData"/>.</summary>
public sealed class Aerofoil : SceneComponent
{
    public AnimationCurve CL = new(), CD = new(), CM = new();
}

/// <summary>Centre of mass of the aircraft. Must be a direct child of the model's root.</summary>
public sealed class CenterOfGravity : AircraftAttachment
{
    protected override void OnEnabled() => OnParentChanged();

    protected override void OnParentChanged() => Parent?.CenterOfMass = Transform.LocalPosition;
}
