namespace Vantrel.Core;

/// <summary>
/// Something a vehicle may have beyond what all have: hatches, lights, active protection. It is stored with the model, in a
/// slot, and comes to life when the vehicle is put together.
/// </summary>
public abstract class AbstractVehicleAttachment : IDisposable, IEventHandler
{
    [NotStored] public VehicleInitSystem? vehicle;

    /// <summary>The part of the model that carries it.</summary>
    [NotStored] public SceneObject? sceneNode;

    /// <summary>The kind's id, as in "com.Velmora.Hatch".</summary>
    public abstract string GetPackageName();

    /// <summary>Creates what the attachment needs in a battle. Overrides call this one first.</summary>
    public virtual void Initialize(VehicleInitSystem owner)
    {
        vehicle = owner;
        PreInitialize();
        AddListeners();
    }

    /// <summary>Releases it again. Overrides call this one last.</summary>
    public virtual void Dispose() => RemoveListeners();

    /// <summary>Prepares the attachment while its model is made into a package.</summary>
    public virtual void Pack() { }
    public virtual void AddListeners() { }
    public virtual void RemoveListeners() { }

    protected virtual void PreInitialize() { }

    /// <summary>Takes a component away from the vehicle, unless it has gone with the entity.</summary>
    protected void RemoveComponent<T>(ref T? component) where T : GameComponent
    {
        if (component is not null && vehicle?.Entity is { State: not EntityState.Destroyed } entity)
            entity.Remove(component);
        component = null;
    }
}

/// <summary>An attachment that has a slot class of its own.</summary>
public abstract class SpecificVehicleAttachment : AbstractVehicleAttachment;

/// <summary>An attachment that fits into the common slot.</summary>
public abstract class UniversalVehicleAttachment : AbstractVehicleAttachment;
