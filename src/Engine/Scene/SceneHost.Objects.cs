using System.Runtime.InteropServices;

namespace Vantrel.Engine;

public sealed partial class SceneHost
{
    private readonly List<SceneObject> _roots = [];
    private readonly Dictionary<string, List<SceneObject>> _tagged = [];
    private readonly HookList _stepHooks = new();
    private readonly HookList _frameHooks = new();
    private readonly HookList _lateHooks = new();
    private readonly List<SceneComponent> _fresh = [];
    private readonly List<SceneObject> _doomed = [];
    private readonly List<(double At, SceneObject Object)> _doomedLater = [];

    /// <summary>The objects on top of their trees, in order of creation.</summary>
    public IReadOnlyList<SceneObject> Roots => _roots;

    public SceneObject Create(string name, Transform? parent = null)
    {
        CheckThread();
        var made = new SceneObject(this, name);
        made.Transform.Link(parent);
        Attach(made);
        return made;
    }

    /// <summary>An object outside the scene: no hooks, no search finds it. The model for copies.</summary>
    public SceneObject CreateTemplate(string name, Transform? parent = null)
    {
        CheckThread();
        if (parent is { Object.InScene: true })
            throw new ArgumentException($"'{name}' cannot be a template below '{parent.Object.Name}', which is in the scene.");

        var made = new SceneObject(this, name);
        made.Transform.Link(parent);
        return made;
    }

    internal IReadOnlyList<SceneObject> WithTag(string tag) => _tagged.TryGetValue(tag, out List<SceneObject>? found) ? found : [];

    internal void Retag(SceneObject thing, string before, string after)
    {
        if (!thing.InScene || before == after)
            return;

        if (before.Length > 0)
            _tagged[before].Remove(thing);
        if (after.Length > 0)
            Tagged(after).Add(thing);
    }

    /// <summary>
    /// Takes a tree that was put together outside the scene into it. All fields are set by now;
    /// the hooks run parent before child, first every <c>OnCreated</c>, then every <c>OnEnabled</c>.
    /// </summary>
    internal void Attach(SceneObject top)
    {
        Transform? parent = top.Transform.Parent;
        if (parent is { Object.InScene: false })
            return;

        if (parent is null)
            _roots.Add(top);
        Enter(top);
        if (parent is null || parent.Object.ActiveInTree)
            ActivityChanged(top, top.Active);
        else
            ActivityChanged(top, false);
    }

    internal void Detach(SceneObject top)
    {
        if (top.Transform.Parent is null)
            _roots.Remove(top);
    }

    /// <summary>The object itself was switched, or hangs now below one that is on or off.</summary>
    internal void ActivityChanged(SceneObject top, bool active)
    {
        if (!active)
        {
            Sleep(top);
            return;
        }

        var woken = new List<SceneComponent>();
        MarkActive(top, woken);
        foreach (SceneComponent component in woken)
            EnsureCreated(component);
        foreach (SceneComponent component in woken)
            EnsureEnabled(component);
    }

    /// <summary>Runs the first hooks of a component that joins a living object.</summary>
    internal void Wake(SceneComponent component)
    {
        EnsureCreated(component);
        EnsureEnabled(component);
    }

    internal void EnabledChanged(SceneComponent component)
    {
        if (component.Enabled)
            EnsureEnabled(component);
        else
            EnsureDisabled(component);
    }

    internal void Doom(SceneObject thing, float after)
    {
        if (after > 0)
            _doomedLater.Add((Now + after, thing));
        else if (!thing.IsDoomed)
        {
            thing.IsDoomed = true;
            _doomed.Add(thing);
        }
    }

    internal void Remove(SceneObject top)
    {
        Detach(top);
        RemoveTree(top);
        top.Transform.Link(null);
    }

    internal void Remove(SceneComponent component)
    {
        EnsureDisabled(component);
        CallRemoved(component);
        component.MarkGone();
        component.Object.Drop(component);
    }

    /// <summary>Removes every object that does not outlive its scene.</summary>
    internal void RemoveScene()
    {
        foreach (SceneObject root in _roots.ToArray())
        {
            if (!root.SurvivesScenes && !root.IsGone)
                Remove(root);
        }
    }

    private void RemoveEverything()
    {
        while (_roots.Count > 0)
            Remove(_roots[^1]);
    }

    private void Enter(SceneObject thing)
    {
        if (!thing.InScene)
        {
            thing.InScene = true;
            if (thing.Tag.Length > 0)
                Tagged(thing.Tag).Add(thing);
        }

        foreach (Transform child in thing.Transform.Children)
            Enter(child.Object);
    }

    private List<SceneObject> Tagged(string tag) => CollectionsMarshal.GetValueRefOrAddDefault(_tagged, tag, out _) ??= [];

    private static void MarkActive(SceneObject thing, List<SceneComponent> woken)
    {
        if (!thing.Active)
            return;

        thing.ActiveInTree = true;
        woken.AddRange(thing.Components);
        foreach (Transform child in thing.Transform.Children)
            MarkActive(child.Object, woken);
    }

    private void Sleep(SceneObject thing)
    {
        if (!thing.ActiveInTree)
            return;

        for (int i = thing.Transform.ChildCount - 1; i >= 0; i--)
            Sleep(thing.Transform.Children[i].Object);

        thing.ActiveInTree = false;
        for (int i = thing.Components.Count - 1; i >= 0; i--)
            EnsureDisabled(thing.Components[i]);
    }

    private static void EnsureCreated(SceneComponent component)
    {
        if (component.State.HasFlag(ComponentState.Created) || component.IsGone || !component.Object.ActiveInTree)
            return;

        component.State |= ComponentState.Created;
        Call(component, static c => c.CallCreated());
    }

    private void EnsureEnabled(SceneComponent component)
    {
        if (component.IsWorking || !component.Enabled || component.IsGone || !component.Object.ActiveInTree)
            return;

        component.State |= ComponentState.Enabled;
        Call(component, static c => c.CallEnabled());
        if (!component.IsWorking)
            return;   // its own hook has switched it off again

        if (component.State.HasFlag(ComponentState.Started))
        {
            Join(component);
        }
        else if (!component.State.HasFlag(ComponentState.Waiting))
        {
            component.State |= ComponentState.Waiting;
            _fresh.Add(component);
        }
    }

    private void EnsureDisabled(SceneComponent component)
    {
        if (!component.IsWorking)
            return;

        component.State &= ~ComponentState.Enabled;
        if (component.Use.Step)
            _stepHooks.Leave();
        if (component.Use.Frame)
            _frameHooks.Leave();
        if (component.Use.Late)
            _lateHooks.Leave();
        Call(component, static c => c.CallDisabled());
    }

    private void Join(SceneComponent component)
    {
        if (component.Use.Step)
            _stepHooks.Add(component);
        if (component.Use.Frame)
            _frameHooks.Add(component);
        if (component.Use.Late)
            _lateHooks.Add(component);
    }

    private void StartFresh()
    {
        // The list may grow meanwhile: what a first frame creates has its own first frame right after it.
        for (int i = 0; i < _fresh.Count; i++)
        {
            SceneComponent component = _fresh[i];
            component.State &= ~ComponentState.Waiting;
            if (!component.IsWorking)
                continue;

            component.State |= ComponentState.Started;
            Call(component, static c => c.CallFirstFrame());
            if (component.IsWorking)
                Join(component);
        }

        _fresh.Clear();
    }

    private void RemoveDoomed()
    {
        if (_doomedLater.Count > 0)
        {
            foreach ((double at, SceneObject thing) in _doomedLater)
            {
                if (at <= Now)
                    Doom(thing, 0);
            }

            _doomedLater.RemoveAll(d => d.At <= Now || d.Object.IsGone);
        }

        for (int i = 0; i < _doomed.Count; i++)
        {
            if (!_doomed[i].IsGone)
                Remove(_doomed[i]);
        }

        _doomed.Clear();
    }

    /// <summary>The reverse of creation: children before parents, the last component first.</summary>
    private void RemoveTree(SceneObject thing)
    {
        if (thing.IsGone)
            return;

        for (int i = thing.Transform.ChildCount - 1; i >= 0; i--)
            RemoveTree(thing.Transform.Children[Math.Min(i, thing.Transform.ChildCount - 1)].Object);

        for (int i = thing.Components.Count - 1; i >= 0; i--)
            EnsureDisabled(thing.Components[i]);
        for (int i = thing.Components.Count - 1; i >= 0; i--)
        {
            CallRemoved(thing.Components[i]);
            thing.Components[i].MarkGone();
        }

        if (thing.InScene && thing.Tag.Length > 0)
            _tagged[thing.Tag].Remove(thing);
        thing.MarkGone();
    }

    private static void CallRemoved(SceneComponent component)
    {
        if (!component.State.HasFlag(ComponentState.Created))
            return;

        component.State = ComponentState.None;
        Call(component, static c => c.CallRemoved());
    }

    private static void Call(SceneComponent component, Action<SceneComponent> hook)
    {
        try
        {
            hook(component);
        }
        catch (Exception e)
        {
            ReportHook(component, e);
        }
    }
}
