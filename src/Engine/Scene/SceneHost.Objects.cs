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
    private readonly Stack<List<SceneComponent>> _spareLists = [];
    private bool _hasGoneRoots;

    /// <summary>Raised after an object of the scene was hung below another one. Its new place decides which body carries it.</summary>
    internal event Action<SceneObject>? ParentChanged;

    /// <summary>The objects on top of their trees, in order of creation.</summary>
    public IReadOnlyList<SceneObject> Roots
    {
        get
        {
            ForgetGoneRoots();
            return _roots;
        }
    }

    public SceneObject Create(string name, Transform? parent = null)
    {
        CheckThread();
        parent?.Object.ThrowIfClosed();
        var made = new SceneObject(this, name);
        made.Transform.Link(parent);
        return Settle(made);
    }

    /// <summary>An object outside the scene: no hooks, no search finds it. The model for copies.</summary>
    public SceneObject CreateTemplate(string name)
    {
        CheckThread();
        return new SceneObject(this, name);
    }

    /// <summary>A copy of a template or a living object. It stands below its parent as the source does below its own.</summary>
    public SceneObject Instantiate(SceneObject source, Transform? parent = null) => Settle(CopyBelow(source, parent));

    /// <summary>A copy at a place in the world. Without a rotation it is turned as the source is.</summary>
    public SceneObject Instantiate(SceneObject source, Vector3 position, Quaternion? rotation = null, Transform? parent = null)
    {
        SceneObject copy = CopyBelow(source, parent);
        copy.Transform.SetPose(position, rotation ?? source.Transform.Rotation);
        return Settle(copy);
    }

    internal IReadOnlyList<SceneObject> WithTag(string tag)
    {
        CheckThread();
        return _tagged.TryGetValue(tag, out List<SceneObject>? found) ? found.FindAll(static thing => thing.ActiveInTree) : [];
    }

    internal void Retag(SceneObject thing, string before, string after)
    {
        if (!thing.InScene || before == after)
            return;

        ForgetTag(thing, before);
        ListTag(thing, after);
    }

    /// <summary>
    /// Takes a tree that was put together outside the scene into it. All fields are set by now;
    /// the hooks run parent before child, first every <c>OnCreated</c>, then every <c>OnEnabled</c>.
    /// </summary>
    internal void Enter(SceneObject top)
    {
        if (top.Transform.Parent is null)
            _roots.Add(top);
        MarkInScene(top);
        UpdateActivity(top);
    }

    /// <summary>Before an object gets another parent.</summary>
    internal void Unlist(Transform mover)
    {
        if (mover.Object.InScene && mover.Parent is null)
            _roots.RemoveAt(_roots.LastIndexOf(mover.Object));
    }

    /// <summary>After an object got another parent: a template that now hangs below the scene becomes part of it.</summary>
    internal void Relist(Transform mover)
    {
        if (mover.Object.InScene)
        {
            if (mover.Parent is null)
                _roots.Add(mover.Object);
            UpdateActivity(mover.Object);
            ParentChanged?.Invoke(mover.Object);
        }
        else if (mover.Parent is { Object.InScene: true })
        {
            Enter(mover.Object);
        }
    }

    /// <summary>Wakes the tree or sends it to sleep, after the object was switched or moved to another parent.</summary>
    internal void UpdateActivity(SceneObject top)
    {
        if (!top.InScene)
            return;

        bool isActive = top.Active && (top.Transform.Parent?.Object.ActiveInTree ?? true);
        if (isActive && !top.ActiveInTree)
            Wake(top);
        else if (!isActive && top.ActiveInTree)
            Sleep(top);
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
        {
            _doomedLater.Add((Now + after, thing));
        }
        else if (!thing.IsDoomed)
        {
            thing.IsDoomed = true;
            _doomed.Add(thing);
        }
    }

    /// <summary>The reverse of creation: children before parents, the last component first, and every hook before anything is gone.</summary>
    internal void Remove(SceneObject top)
    {
        if (top.ActiveInTree)
            Sleep(top);

        List<SceneComponent> leaving = TakeList();
        CollectAll(top, leaving);
        for (int i = leaving.Count - 1; i >= 0; i--)
            CallRemoved(leaving[i]);
        Return(leaving);

        // Taking hundreds of shells out of the list one by one would cost more than all the rest.
        _hasGoneRoots |= top.Transform.Parent is null;
        top.Transform.Leave();
        Bury(top);
    }

    internal void Remove(SceneComponent component)
    {
        CallRemoved(component);
        component.MarkGone();
        component.Object.Drop(component);
    }

    /// <summary>Removes every object that does not outlive its scene.</summary>
    internal void RemoveScene()
    {
        SceneObject[] roots = [.. _roots];
        foreach (SceneObject root in roots.Reverse())
        {
            if (!root.SurvivesScenes && !root.IsGone)
                Remove(root);
        }
    }

    private void RemoveEverything()
    {
        while (Roots.Count > 0)
        {
            foreach (SceneObject root in _roots.ToArray().Reverse())
            {
                if (!root.IsGone)
                    Remove(root);
            }
        }
    }

    private void ForgetGoneRoots()
    {
        if (!_hasGoneRoots)
            return;

        _hasGoneRoots = false;
        _roots.RemoveAll(static root => root.IsGone);
    }

    private SceneObject CopyBelow(SceneObject source, Transform? parent)
    {
        source.ThrowIfClosed();
        parent?.Object.ThrowIfClosed();
        SceneObject copy = TreeCopy.Make(this, source);
        copy.Transform.Link(parent);
        return copy;
    }

    /// <summary>What is new below a template becomes a part of it; everything else joins the scene.</summary>
    private SceneObject Settle(SceneObject made)
    {
        if (made.Transform.Parent is not { Object.InScene: false })
            Enter(made);
        return made;
    }

    private void MarkInScene(SceneObject thing)
    {
        thing.InScene = true;
        ListTag(thing, thing.Tag);
        foreach (Transform child in thing.Transform.Children)
            MarkInScene(child.Object);
    }

    private void ListTag(SceneObject thing, string tag)
    {
        if (tag != SceneObject.NoTag)
            (CollectionsMarshal.GetValueRefOrAddDefault(_tagged, tag, out _) ??= []).Add(thing);
    }

    private void ForgetTag(SceneObject thing, string tag)
    {
        if (tag != SceneObject.NoTag)
            _tagged[tag].Remove(thing);
    }

    private void Wake(SceneObject top)
    {
        // Hooks may change the tree, so they run over a list of those that were there.
        List<SceneComponent> woken = TakeList();
        MarkActive(top, woken);
        foreach (SceneComponent component in woken)
            EnsureCreated(component);
        foreach (SceneComponent component in woken)
            EnsureEnabled(component);
        Return(woken);
    }

    private void Sleep(SceneObject top)
    {
        List<SceneComponent> sleepers = TakeList();
        MarkInactive(top, sleepers);
        for (int i = sleepers.Count - 1; i >= 0; i--)
            EnsureDisabled(sleepers[i]);
        Return(sleepers);
    }

    private static void MarkActive(SceneObject thing, List<SceneComponent> woken)
    {
        thing.ActiveInTree = true;
        woken.AddRange(thing.Components);
        foreach (Transform child in thing.Transform.Children)
        {
            if (child.Object.Active)
                MarkActive(child.Object, woken);
        }
    }

    private static void MarkInactive(SceneObject thing, List<SceneComponent> sleepers)
    {
        thing.ActiveInTree = false;
        sleepers.AddRange(thing.Components);
        foreach (Transform child in thing.Transform.Children)
        {
            if (child.Object.ActiveInTree)
                MarkInactive(child.Object, sleepers);
        }
    }

    private static void CollectAll(SceneObject thing, List<SceneComponent> into)
    {
        into.AddRange(thing.Components);
        foreach (Transform child in thing.Transform.Children)
            CollectAll(child.Object, into);
    }

    private void Bury(SceneObject thing)
    {
        for (int i = thing.Transform.ChildCount - 1; i >= 0; i--)
            Bury(thing.Transform.Children[i].Object);

        foreach (SceneComponent component in thing.Components)
            component.MarkGone();
        if (thing is { InScene: true, IsGone: false })
            ForgetTag(thing, thing.Tag);
        thing.MarkGone();
    }

    private static void EnsureCreated(SceneComponent component)
    {
        if (component.Has(ComponentState.Created) || component.IsGone || !component.Object.ActiveInTree)
            return;

        component.State |= ComponentState.Created;
        Call(component, static c => c.CallCreated());
    }

    private void EnsureEnabled(SceneComponent component)
    {
        bool isReady = component.Has(ComponentState.Created) && component.Object.ActiveInTree;
        if (component.IsWorking || !component.Enabled || !isReady)
            return;

        component.State |= ComponentState.Enabled;
        Call(component, static c => c.CallEnabled());
        if (!component.IsWorking)
            return;   // its own hook has switched it off again

        if (component.Has(ComponentState.Started))
        {
            Join(component);
        }
        else if (!component.Has(ComponentState.Waiting))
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
        ForgetGoneRoots();
    }

    private void CallRemoved(SceneComponent component)
    {
        EnsureDisabled(component);
        if (!component.Has(ComponentState.Created))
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

    private List<SceneComponent> TakeList() => _spareLists.TryPop(out List<SceneComponent>? list) ? list : [];

    private void Return(List<SceneComponent> list)
    {
        list.Clear();
        _spareLists.Push(list);
    }
}
