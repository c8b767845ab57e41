namespace Vantrel.Core;

/// <summary>Calls handlers when units come and go, and at regular intervals. A handler that is registered twice is called twice.</summary>
[LuaApi]
public static class GameAPI
{
    // Separate from the events of GameEventManager, since scripts can raise these, too.
    private static readonly VehicleEvent VehicleLoaded = new(), VehicleDestroyed = new(), VehicleSceneNodeDestroyed = new();

    /// <summary>Calls the handler with every unit as soon as it is ready.</summary>
    public static void RegisterOnVehicleLoadedEvent(Action<BaseInitSystem> handler) => VehicleLoaded.AddListener(handler);

    /// <summary>Stops calling the handler.</summary>
    public static void UnRegisterOnVehicleLoadedEvent(Action<BaseInitSystem> handler) => VehicleLoaded.RemoveListener(handler);

    /// <summary>Calls the handler with every unit that dies.</summary>
    public static void RegisterOnVehicleDestroyedEvent(Action<BaseInitSystem> handler) => VehicleDestroyed.AddListener(handler);

    /// <summary>Stops calling the handler.</summary>
    public static void UnRegisterOnVehicleDestroyedEvent(Action<BaseInitSystem> handler) => VehicleDestroyed.RemoveListener(handler);

    /// <summary>Calls the handler with every unit that leaves the scene, alive or as a wreck.</summary>
    public static void RegisterOnVehicleSceneNodeDestroyedEvent(Action<BaseInitSystem> handler) => VehicleSceneNodeDestroyed.AddListener(handler);

    /// <summary>Stops calling the handler.</summary>
    public static void UnRegisterOnVehicleSceneNodeDestroyedEvent(Action<BaseInitSystem> handler) => VehicleSceneNodeDestroyed.RemoveListener(handler);

    /// <summary>Calls the handler in every frame.</summary>
    public static void RegisterTick(Action handler) => TickManager.Instance.Tick.AddListener(handler);

    /// <summary>Stops calling the handler.</summary>
    public static void UnRegisterTick(Action handler) => TickManager.Instance.Tick.RemoveListener(handler);

    /// <summary>Calls the handler in every frame, after all handlers of RegisterTick.</summary>
    public static void RegisterLateTick(Action handler) => TickManager.Instance.LateTick.AddListener(handler);

    /// <summary>Stops calling the handler.</summary>
    public static void UnRegisterLateTick(Action handler) => TickManager.Instance.LateTick.RemoveListener(handler);

    /// <summary>Calls the handler before every step of the physics, 25 times a second of game time.</summary>
    public static void RegisterFixedTick(Action handler) => TickManager.Instance.FixedTick.AddListener(handler);

    /// <summary>Stops calling the handler.</summary>
    public static void UnRegisterFixedTick(Action handler) => TickManager.Instance.FixedTick.RemoveListener(handler);

    /// <summary>Calls the handler four times a second of game time, with 0.25.</summary>
    public static void RegisterQuarterTick(Action<float> handler) => QuarterTickManager.Instance.OnTickEvent.AddListener(handler);

    /// <summary>Stops calling the handler.</summary>
    public static void UnRegisterQuarterTick(Action<float> handler) => QuarterTickManager.Instance.OnTickEvent.RemoveListener(handler);

    /// <summary>The game calls this when a unit is ready.</summary>
    public static void DispatchOnVehicleLoadedEvent(BaseInitSystem unit) => VehicleLoaded.Invoke(unit);

    /// <summary>The game calls this when a unit has died.</summary>
    public static void DispatchOnVehicleDestroyedEvent(BaseInitSystem unit) => VehicleDestroyed.Invoke(unit);

    /// <summary>The game calls this when a unit leaves the scene.</summary>
    public static void DispatchOnVehicleSceneNodeDestroyedEvent(BaseInitSystem unit) => VehicleSceneNodeDestroyed.Invoke(unit);
}
