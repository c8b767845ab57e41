namespace Vantrel.Core;

/// <summary>A part of the model of an aircraft that has to do with flying. <see cref="FlightSimulation"/> gives it its body.</summary>
public abstract class AircraftAttachment : BaseVehicleMonoComponent<FlightInitSystem>
{
    /// <summary>It obeys its input.</summary>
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

/// <summary>Marks a wing. An <see cref="AeroWingComponent"/> beside it makes it carry.</summary>
public sealed class Wing : AircraftAttachment;

/// <summary>Marks a wing that an authoring tool has mirrored.</summary>
public sealed class MirrorWing : SceneComponent;

/// <summary>Lift, drag and moment by the angle of attack, as older models hold them. What flies is <see cref="AeroAirFoilData"/>.</summary>
public sealed class Aerofoil : SceneComponent
{
    public AnimationCurve CL = new(), CD = new(), CM = new();
}

/// <summary>The aircraft balances about this point. It belongs right below the root of the model.</summary>
public sealed class CenterOfGravity : AircraftAttachment
{
    protected override void OnEnabled() => OnParentChanged();

    protected override void OnParentChanged() => Parent?.CenterOfMass = Transform.LocalPosition;
}
