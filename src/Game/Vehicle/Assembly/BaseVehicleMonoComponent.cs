namespace Vantrel.Core;

/// <summary>A component on a model that knows its unit.</summary>
public abstract class BaseVehicleMonoComponent<T> : SceneComponent where T : BaseInitSystem
{
    /// <summary>The unit; null until it is assembled.</summary>
    public T? baseInitSystem { get; set; }

    public virtual void SetInitSystem(T system) => baseInitSystem = system;
}
