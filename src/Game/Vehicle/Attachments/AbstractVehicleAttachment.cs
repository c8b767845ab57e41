namespace Vantrel.Core;

/// <summary>
/// Additional equipment of a vehicle, such as hatches, lights or active protection.
/// Stored in a slot of a model.
/// </summary>
public abstract class AbstractVehicleAttachment : IDisposable, IEventHandler
{
    [NotStored] public VehicleInitSystem? vehicle;

    /// <summary>The object in the model with the attachment's slot.</summary>
    [NotStored] public SceneObject? sceneNode;

    /// <summary>Id of this kind of attachment, such as "com.Velmora.Hatch".</summary>
    public abstract string GetPackageName();

    /// <summary>Creates what the attachment needs. Overrides must call the base method first.</summary>
    public virtual void Initialize(VehicleInitSystem owner)
    {
        vehicle = owner;
        PreInitialize();
        AddListeners();
    }

    /// <summary>Releases what the attachment has created. Overrides must call the base method last.</summary>
    public virtual void Dispose() => RemoveListeners();

    /// <summary>For authoring tools: creates what the model stores for the attachment.</summary>
    public virtual void Pack() { }
    public virtual void AddListeners() { }
    public virtual void RemoveListeners() { }

    protected virtual void PreInitialize() { }

    /// <summary>Removes a component from the vehicle, unless it was removed with the entity.</summary>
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
