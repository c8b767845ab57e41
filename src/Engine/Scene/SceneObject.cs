namespace Vantrel.Engine;

/// <summary>A named thing with a place in the scene. What it is and does comes from its components.</summary>
[LuaApi]
public sealed class SceneObject : EngineObject
{
    /// <summary>The tag of an object that nobody tagged.</summary>
    public const string NoTag = "Untagged";

    private readonly SceneHost _host;

    // An array without room to spare: most objects have one or two components, and a vehicle has hundreds of objects.
    private SceneComponent[] _components = [];
    private CancellationTokenSource? _life;
    private string _tag = NoTag;
    private bool _active = true;

    internal SceneObject(SceneHost host, string name)
    {
        _host = host;
        base.Name = name;
        Transform = new Transform(this);
    }

    /// <summary>The tag by which <see cref="Scene.WithTag"/> finds the object.</summary>
    public string Tag
    {
        get => _tag;
        set
        {
            ThrowIfClosed();
            _host.Retag(this, _tag, value);
            _tag = value;
        }
    }

    /// <summary>0 to 31. Decides which cameras and physics queries see the object, and what it collides with (<see cref="LayerMatrix"/>).</summary>
    public int Layer
    {
        get;
        set
        {
            if (value is < 0 or > 31)
                throw new ArgumentException($"'{Name}' cannot be on layer {value}; there are 32, from 0.");
            if (field == value)
                return;

            // Count only changes within the scene: a copy gets its layer before any code has read it.
            field = value;
            if (InScene)
                _host.LayerChanges++;
        }
    }

    public Transform Transform { get; }

    /// <summary>Whether the object itself is switched on. It takes part in the game only if all objects above it are switched on too.</summary>
    [NotForLua]
    public bool Active
    {
        get => _active;
        set
        {
            ThrowIfClosed();
            if (_active == value)
                return;

            _active = value;
            _host.UpdateActivity(this);
        }
    }

    /// <summary>Whether the object takes part in the game: it is in the scene, and active like all objects above it.</summary>
    public bool ActiveInTree { get; internal set; }

    /// <summary>Cancelled when the object is destroyed. Pass it to every wait on the object's behalf.</summary>
    [NotForLua]
    public CancellationToken Token
    {
        get
        {
            if (IsGone)
                return new CancellationToken(canceled: true);
            return (_life ??= new CancellationTokenSource()).Token;
        }
    }

    /// <summary>Every component, in the order in which they were added.</summary>
    [NotForLua]
    public IReadOnlyList<SceneComponent> Components => _components;

    /// <summary>The components, for loops: one over <see cref="Components"/> allocates an enumerator.</summary>
    internal ReadOnlySpan<SceneComponent> ComponentList => _components;

    /// <summary>False for templates, whose components do not run and which no search finds.</summary>
    public bool InScene { get; internal set; }

    internal SceneHost Host
    {
        get
        {
            _host.CheckThread();
            return _host;
        }
    }

    /// <summary>The object's copy, while its tree is being copied.</summary>
    internal SceneObject? Twin { get; set; }

    /// <summary>Whether the object itself is marked for removal at the end of the frame.</summary>
    [NotForLua]
    public bool IsPendingDestroy { get; internal set; }
    internal bool SurvivesScenes { get; private set; }

    /// <summary>Adds a component. <paramref name="set"/> fills its fields before the first hook runs.</summary>
    [NotForLua]
    public T Add<T>(Action<T>? set = null) where T : SceneComponent, new()
    {
        var component = new T();
        Attach(component);
        set?.Invoke(component);
        Join(component);
        return component;
    }

    /// <summary>Adds a component whose class is only known at run time.</summary>
    [NotForLua]
    public SceneComponent Add(Type type, Action<SceneComponent>? set = null)
    {
        var component = (SceneComponent)Activator.CreateInstance(type)!;
        Attach(component);
        set?.Invoke(component);
        Join(component);
        return component;
    }

    public T? Get<T>() where T : class
    {
        foreach (SceneComponent component in _components)
        {
            if (component is T found)
                return found;
        }

        return null;
    }

    /// <summary>Finds a component on this object, or else on the nearest one above it.</summary>
    public T? GetAbove<T>() where T : class
    {
        for (Transform? at = Transform; at is not null; at = at.Parent)
        {
            if (at.Object.Get<T>() is { } found)
                return found;
        }

        return null;
    }

    /// <summary>Finds a component on this object, or else on the ones below it, parents before children.</summary>
    public T? GetBelow<T>(bool inactive = false) where T : class
    {
        if (!inactive && InScene && !ActiveInTree)
            return null;
        if (Get<T>() is { } own)
            return own;

        foreach (Transform child in Transform.ChildList)
        {
            if (child.Object.GetBelow<T>(inactive) is { } found)
                return found;
        }

        return null;
    }

    /// <summary>Adds the matches on this object and below it to the list, parents before children.</summary>
    public void Collect<T>(List<T> into, bool inactive = false) where T : class
    {
        if (!inactive && InScene && !ActiveInTree)
            return;

        foreach (SceneComponent component in _components)
        {
            if (component is T found)
                into.Add(found);
        }

        foreach (Transform child in Transform.ChildList)
            child.Object.Collect(into, inactive);
    }

    /// <summary>
    /// The matches on this object and below it, parents before children. Code that runs each frame should fill a list of its own instead.
    /// </summary>
    public List<T> Collect<T>(bool inactive = false) where T : class
    {
        var found = new List<T>();
        Collect(found, inactive);
        return found;
    }

    /// <summary>Removes the object and all below it at the end of the frame, or <paramref name="after"/> seconds of game time later.</summary>
    [NotForLua]
    public void Destroy(float after = 0)
    {
        if (!IsGone)
            Host.DestroyLater(this, after);
    }

    /// <summary>Removes the object at once. Only for cases in which no other code still needs it in this frame.</summary>
    [NotForLua]
    public void DestroyNow()
    {
        if (!IsGone)
            Host.Remove(this);
    }

    /// <summary>Keeps this object when another scene is loaded. Only for objects on top of their tree.</summary>
    [NotForLua]
    public void KeepAcrossScenes()
    {
        ThrowIfClosed();
        if (Transform.Parent is not null)
            throw new InvalidOperationException($"'{Name}' hangs below '{Transform.Parent.Object.Name}'; only the top of a tree can be kept across scenes.");
        SurvivesScenes = true;
    }

    /// <summary>A copy without components and children, outside the scene.</summary>
    internal static SceneObject CopyOf(SceneObject source, SceneHost host)
    {
        var copy = new SceneObject(host, source.Name) { _tag = source._tag, _active = source._active, Layer = source.Layer };
        copy.Transform.CopyLocal(source.Transform);
        return copy;
    }

    /// <summary>Adds a component without running its hooks.</summary>
    internal void Attach(SceneComponent component)
    {
        ThrowIfClosed();
        component.Object = this;
        _components = [.. _components, component];
    }

    internal void Drop(SceneComponent component) => _components = Array.FindAll(_components, kept => kept != component);

    /// <summary>Guards a change: throws if the object is gone, or if this is not the scene's thread.</summary>
    internal void ThrowIfClosed()
    {
        if (IsGone)
            throw new ObjectGoneException(Name);
        _host.CheckThread();
    }

    /// <summary>Destroyed objects may be read on any thread.</summary>
    internal void CheckThread()
    {
        if (!IsGone)
            _host.CheckThread();
    }

    internal void MarkGone()
    {
        IsGone = true;
        ActiveInTree = false;
        if (_life is { } life)
            SceneHost.Guard($"Ending the work of '{Name}'", life.Cancel);
    }

    private void Join(SceneComponent component)
    {
        if (InScene)
            SceneBudget.Take(component);
        if (ActiveInTree)
            _host.Wake(component);
    }
}
