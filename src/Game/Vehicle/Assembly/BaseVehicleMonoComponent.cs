namespace Vantrel.Core;

/// <summary>A component on a model that knows its unit.</summary>
public abstract class BaseVehicleMonoComponent<T> : SceneComponent where T : BaseInitSystem
{
    /// <summary>Null until the unit is assembled.</summary>
    public T? baseInitSystem { get; set; }

    public virtual void SetInitSystem(T system) => baseInitSystem = system;
}
