using System.Collections.Concurrent;

namespace Vantrel.Engine;

/// <summary>
/// Order of a component class within the physics, frame and late phases. The default is 0; equal ones run in order of creation.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class FrameOrderAttribute(int order) : Attribute
{
    public int Order { get; } = order;
}

/// <summary>
/// Gives a scene object its looks or behaviour. The host calls the hooks below; a class pays only for the per-frame hooks that it overrides.
/// </summary>
public abstract class SceneComponent : EngineObject
{
    private static readonly ConcurrentDictionary<Type, ComponentClass> Classes = new();
    private bool _enabled = true;

    protected SceneComponent() => Metadata = Classes.GetOrAdd(GetType(), ComponentClass.Of);

    public SceneObject Object { get; internal set; } = null!;
    public Transform Transform => Object.Transform;

    public override string Name
    {
        get => Object?.Name ?? "";
        set => Object.Name = value;
    }

    /// <summary>A disabled component stays on its object but takes no part in the game.</summary>
    [Stored]
    public bool Enabled
    {
        get => _enabled;
        set
        {
            if (_enabled == value)
                return;

            _enabled = value;
            if (Object is { ActiveInTree: true })
                Object.Host.EnabledChanged(this);
        }
    }

    /// <summary>Whether the component takes part in the game: it is enabled, and its object is active.</summary>
    public bool IsWorking => Has(ComponentState.Enabled);

    internal ComponentClass Metadata { get; }

    /// <summary>The component's cost in a <see cref="SceneBudget"/>.</summary>
    internal virtual long Cost => Metadata.Step || Metadata.Frame || Metadata.Late ? SceneBudget.Watched : 1;

    internal ComponentState State { get; set; }

    /// <summary>The component's copy, while its tree is being copied.</summary>
    internal SceneComponent? Twin { get; set; }

    /// <summary>Removes this component alone, at once.</summary>
    public void Remove()
    {
        if (!IsGone)
            Object.Host.Remove(this);
    }

    /// <summary>Runs once, as soon as the object is active. All components created together have their fields by then.</summary>
    protected virtual void OnCreated() { }

    /// <summary>Runs after <see cref="OnCreated"/>, and each time the component takes part in the game again.</summary>
    protected virtual void OnEnabled() { }

    /// <summary>Runs once, at the start of a frame, before the first of the next three hooks.</summary>
    protected virtual void OnFirstFrame() { }

    protected virtual void OnPhysicsStep(float step) { }
    protected virtual void OnFrame(float dt) { }
    protected virtual void OnLateFrame(float dt) { }
    protected virtual void OnDisabled() { }

    /// <summary>Runs when the component or its object is removed, but only if <see cref="OnCreated"/> ran.</summary>
    protected virtual void OnRemoved() { }

    // Enum.HasFlag would allocate until the compiler has optimised its caller.
    internal bool Has(ComponentState flag) => (State & flag) != 0;

    internal void CallCreated() => OnCreated();
    internal void CallEnabled() => OnEnabled();
    internal void CallFirstFrame() => OnFirstFrame();
    internal void CallPhysicsStep(float step) => OnPhysicsStep(step);
    internal void CallFrame(float dt) => OnFrame(dt);
    internal void CallLateFrame(float dt) => OnLateFrame(dt);
    internal void CallDisabled() => OnDisabled();
    internal void CallRemoved() => OnRemoved();
    internal void MarkGone() => IsGone = true;

    /// <summary>Charges the budget for another mesh. Call it before the component shows or collides with it.</summary>
    private protected void CountMesh(Mesh? mesh)
    {
        if (Has(ComponentState.Counted))
            SceneBudget.Take(mesh);
    }
}

[Flags]
internal enum ComponentState
{
    None = 0,
    Created = 1,
    Enabled = 2,
    /// <summary>The first-frame hook has been called.</summary>
    Started = 4,
    /// <summary>The component is in the host's list and waits for its first frame.</summary>
    Waiting = 8,
    /// <summary>The cost of the component has been counted.</summary>
    Counted = 16
}
