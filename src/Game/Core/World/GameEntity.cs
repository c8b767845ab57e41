namespace Vantrel.Core;

public enum EntityState { Created = 0, Active = 1, Destroyed = 2 }

/// <summary>An object of the game, made of components and bound to a node of the scene.</summary>
public sealed class GameEntity : IRecyable
{
    private readonly List<GameComponent> _components = [];
    private readonly Dictionary<Type, GameComponent> _typeCache = [];
    private readonly List<Type> _staleKeys = [];

    /// <summary>Number of the entity, unique in its world; 0 while the entity waits in its pool.</summary>
    public long Id { get; private set; }
    public Transform? Root { get; private set; }
    public EntityState State { get; private set; } = EntityState.Destroyed;

    /// <summary>The components, in the order in which they were added.</summary>
    public IReadOnlyList<GameComponent> Components => _components;

    public void Init(long id, Transform? root)
    {
        Root = root;
        Id = id;
        State = EntityState.Created;
    }

    public T Add<T>() where T : GameComponent, new() => Add(RecycleClassManager.Get<T>());

    /// <summary>Adds a component with this configuration.</summary>
    public T Add<T, TConfig>(TConfig config) where T : GameComponent<TConfig>, new() where TConfig : struct
    {
        T component = RecycleClassManager.Get<T>();
        component.Init(config);
        return Add(component);
    }

    /// <summary>Adds a component. If the entity is active, the component is activated at once.</summary>
    public T Add<T>(T component) where T : GameComponent
    {
        component.SetEnabled(true);
        component.Entity = this;
        _components.Add(component);
        _typeCache.TryAdd(typeof(T), component);

        if (State == EntityState.Active)
        {
            GameWorldRunner.World!.RegisterComponent(component);
            InvokeSafely(component, static c =>
            {
                c.PreActivate();
                c.OnActivate();
                c.AddListeners();
            });
        }

        return component;
    }

    /// <summary>
    /// Removes a component. Ignores one that has been removed already, for example with its parent: another entity may be using it.
    /// </summary>
    public void Remove(GameComponent component)
    {
        if (!_components.Contains(component))
            return;

        if (State == EntityState.Active)
        {
            InvokeSafely(component, static c =>
            {
                c.RemoveListeners();
                c.StopAllListening();
                c.OnDeactivate();
            });
        }

        component.SetEnabled(false);
        _components.Remove(component);
        RemoveFromLists(component);
        Release(component);
    }

    /// <summary>Activates the entity and all its present components.</summary>
    public void Activate()
    {
        if (State != EntityState.Created)
        {
            GameLog.Error(LogModule.System, $"GameEntity.Activate() called in wrong state: {State} (expected Created)");
            return;
        }

        State = EntityState.Active;

        // Skip components that are added during activation: Add has activated them already.
        int count = _components.Count;
        for (int i = 0; i < Math.Min(count, _components.Count); i++)
            GameWorldRunner.World!.Reconcile(_components[i]);
        for (int i = 0; i < Math.Min(count, _components.Count); i++)
            _components[i].PreActivate();
        for (int i = 0; i < Math.Min(count, _components.Count); i++)
            InvokeSafely(_components[i], static c => c.OnActivate());
        for (int i = 0; i < Math.Min(count, _components.Count); i++)
            InvokeSafely(_components[i], static c => c.AddListeners());
    }

    /// <summary>Destroys the entity and returns its components to their pools.</summary>
    public void Destroy()
    {
        if (State == EntityState.Destroyed)
            return;

        for (int i = _components.Count - 1; i >= 0; i--)
            _components[i].SetEnabled(false);

        bool wasActive = State == EntityState.Active;
        State = EntityState.Destroyed;
        if (wasActive)
        {
            for (int i = _components.Count - 1; i >= 0; i--)
            {
                InvokeSafely(_components[i], static c => c.RemoveListeners());
                _components[i].StopAllListening();
            }

            for (int i = _components.Count - 1; i >= 0; i--)
                InvokeSafely(_components[i], static c => c.OnDeactivate());
        }

        for (int i = _components.Count - 1; i >= 0; i--)
            Release(_components[i]);
        _components.Clear();
        _typeCache.Clear();
    }

    /// <summary>The component that is a <typeparamref name="T"/>, or null. A component that was found is cached.</summary>
    public T? Get<T>() where T : class
    {
        if (_typeCache.TryGetValue(typeof(T), out GameComponent? known) && known is T cached)
            return cached;

        foreach (GameComponent component in _components)
        {
            if (component is T found)
            {
                _typeCache[typeof(T)] = component;
                return found;
            }
        }

        return null;
    }

    /// <summary>Replaces the contents of the list by every component that is a <typeparamref name="T"/>.</summary>
    public void GetAll<T>(List<T> into) where T : class
    {
        into.Clear();
        foreach (GameComponent component in _components)
        {
            if (component is T found)
                into.Add(found);
        }
    }

    public void OnRecycled()
    {
        Root = null;
        Id = 0;
        State = EntityState.Destroyed;
        _components.Clear();
        _typeCache.Clear();
        _staleKeys.Clear();
    }

    internal void OnComponentEnabledChanged(GameComponent component)
    {
        if (State == EntityState.Active)
            GameWorldRunner.World?.Reconcile(component);
    }

    private void RemoveFromLists(GameComponent component)
    {
        _staleKeys.Clear();
        foreach ((Type type, GameComponent cached) in _typeCache)
        {
            if (cached == component)
                _staleKeys.Add(type);
        }

        foreach (Type type in _staleKeys)
            _typeCache.Remove(type);
    }

    private static void Release(GameComponent component)
    {
        // The component still has subscriptions if it subscribed before its entity was activated, or if its deactivation threw an exception.
        component.StopAllListening();
        RecycleClassManager.Return(component);
        component.Entity = null!;
    }

    private static void InvokeSafely(GameComponent component, Action<GameComponent> call)
    {
        string name = component.GetType().Name;
        try
        {
            call(component);
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.System, $"[GameEntity] {name} error due to", e);
        }
    }
}
