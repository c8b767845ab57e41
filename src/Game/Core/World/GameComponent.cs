namespace Vantrel.Core;

/// <summary>
/// A part of an entity, such as a gun, a camera mode or a screen. It is called regularly if it implements <see cref="IUpdatable"/> or a
/// similar interface. Components are used again after <see cref="OnRecycled"/> has reset them, except those that are
/// <see cref="INotPooled"/>.
/// </summary>
[LuaApi]
public abstract class GameComponent : Listener, IRecyable
{
    private List<GameComponent>? _children;

    [KeepOnRecycle("A tick that runs while the component goes must pass it over.")]
    private bool _enabled = true;

    /// <summary>The entity to which the component belongs; null while the component is not in use.</summary>
    [NotForLua]
    public GameEntity Entity { get; internal set; } = null!;

    /// <summary>The component that added this one as its child.</summary>
    [NotForLua]
    public GameComponent? Parent { get; private set; }

    /// <summary>A label for developer tools.</summary>
    [NotForLua]
    public string? DebugName { get; set; }

    public virtual bool Enabled => _enabled;
    public virtual int UpdateOrder => ComponentOrder.Logic;

    public Transform? transform => Entity?.Root;
    public SceneObject? sceneObject => Entity?.Root?.Object;

    [field: KeepOnRecycle("The world takes it out of its ticks when none runs.")]
    internal bool IsTickRegistered { get; set; }

    [field: KeepOnRecycle("The world takes it out of its ticks when none runs.")]
    internal int QuarterSlot { get; set; } = -1;

    [NotForLua]
    public void SetEnabled(bool enabled)
    {
        if (_enabled == enabled)
            return;

        _enabled = enabled;
        Entity?.OnComponentEnabledChanged(this);
    }

    /// <summary>Adds a component to the same entity. It is removed together with this one.</summary>
    public T AddChild<T>(T child) where T : GameComponent
    {
        child.Parent = this;
        (_children ??= []).Add(child);
        return Entity.Add(child);
    }

    public T AddChild<T>() where T : GameComponent, new() => AddChild(RecycleClassManager.Get<T>());

    /// <summary>Adds a child with this configuration.</summary>
    public T AddChild<T, TConfig>(TConfig config) where T : GameComponent<TConfig>, new() where TConfig : struct
    {
        T child = RecycleClassManager.Get<T>();
        child.Init(config);
        return AddChild(child);
    }

    /// <summary>Removes a child from the entity. Does nothing if the entity is being destroyed, which removes all components.</summary>
    [NotForLua]
    public void RemoveChild(GameComponent child)
    {
        if (Entity.State != EntityState.Destroyed && _children?.Remove(child) == true)
            Entity.Remove(child);
    }

    /// <summary>Removes the children from the entity, the last one first.</summary>
    [NotForLua]
    public void RemoveChildren()
    {
        if (_children is null)
            return;

        for (int i = _children.Count - 1; i >= 0; i--)
            Entity.Remove(_children[i]);
        _children.Clear();
    }

    /// <summary>Called before <see cref="OnActivate"/>: when the entity is activated, for all its components first.</summary>
    [NotForLua]
    public virtual void PreActivate() { }

    /// <summary>Called at activation. Look up other components here, once.</summary>
    [NotForLua]
    public virtual void OnActivate() { }

    /// <summary>
    /// Called after <see cref="OnActivate"/>. When an entity is activated, all components that it had before are activated first.
    /// Subscriptions made with the Listen methods end automatically with the component.
    /// </summary>
    [NotForLua]
    public virtual void AddListeners() { }

    /// <summary>Called before deactivation. End everything that does not end automatically.</summary>
    [NotForLua]
    public virtual void RemoveListeners() { }

    /// <summary>Called at deactivation. Overrides must call the base method.</summary>
    [NotForLua]
    public virtual void OnDeactivate()
    {
        // An entity that is being destroyed returns all its components itself.
        if (Entity.State != EntityState.Destroyed)
            RemoveChildren();
        _children?.Clear();
    }

    /// <summary>Resets the component for its pool. Overrides must call the base method.</summary>
    [NotForLua]
    public virtual void OnRecycled()
    {
        Entity = null!;
        Parent = null;
        DebugName = null;
        _children?.Clear();
    }
}

/// <summary>A component with a record of start values, given by <see cref="Init"/> before it is activated.</summary>
[LuaApi]
public abstract class GameComponent<T> : GameComponent where T : struct
{
    [NotForLua]
    public T Config { get; set; }

    [NotForLua]
    public void Init(T config)
    {
        Config = config;
        OnInit();
    }

    [NotForLua]
    public override void OnRecycled()
    {
        base.OnRecycled();
        Config = default;
    }

    protected virtual void OnInit() { }
}
