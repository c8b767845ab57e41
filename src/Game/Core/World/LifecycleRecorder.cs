namespace Vantrel.Core;

public enum LifecycleEvent : byte
{
    EntityCreated = 0, EntityActivated = 1, EntityDestroyed = 2, ComponentAdded = 3, ComponentPreActivate = 4, ComponentOnActivate = 5,
    ComponentAddListeners = 6, ComponentRemoveListeners = 7, ComponentOnDeactivate = 8, ComponentRemoved = 9
}

/// <param name="Timestamp">In seconds.</param>
/// <param name="ComponentType">Null if the event concerns the whole entity.</param>
public readonly record struct LifecycleEntry(float Timestamp, long EntityId, string EntityName, string? ComponentType, LifecycleEvent Event);

/// <summary>
/// Timeline of entities and components for the debug server. The game records none: the list is always empty, and recording cannot be
/// enabled.
/// </summary>
public static class LifecycleRecorder
{
    public static bool Enabled
    {
        get => false;
        set { }
    }

    public static int Count => 0;

    public static void RecordEntity(long entityId, string entityName, LifecycleEvent lifecycleEvent) { }
    public static void RecordComponent(GameEntity entity, GameComponent component, LifecycleEvent lifecycleEvent) { }

    /// <returns>Number of entries written.</returns>
    public static int GetEntries(LifecycleEntry[] destination, long? entityId = null, LifecycleEvent? lifecycleEvent = null) => 0;

    public static void Clear() { }
}
