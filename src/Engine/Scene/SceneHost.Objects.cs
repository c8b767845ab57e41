using System.Runtime.InteropServices;

namespace Vantrel.Engine;

public sealed partial class SceneHost
{
    private readonly List<SceneObject> _roots = [];
    private readonly Dictionary<string, List<SceneObject>> _tagged = [];
    private readonly List<SceneObject> _pendingDestroy = [];
    private readonly List<(double At, SceneObject Object)> _doomedLater = [];
    private bool _hasGoneRoots;

    /// <summary>Raised after an object of the scene got another parent. Its new place in the tree decides which body carries it.</summary>
    internal event Action<SceneObject>? ParentChanged;

    /// <summary>Counts changes of layers, for code that caches objects by layer.</summary>
    internal int LayerChanges { get; set; }

    /// <summary>The objects on top of their trees, in the order in which they got there.</summary>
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
        return AddToScene(made);
    }

    /// <summary>Creates an object outside the scene: it runs no hooks, and no search finds it.</summary>
    public SceneObject CreateTemplate(string name)
    {
        CheckThread();
        return new SceneObject(this, name);
    }

    /// <summary>Copies a template or a living object. The copy has the same local pose below its parent as the source.</summary>
    public SceneObject Instantiate(SceneObject source, Transform? parent = null) => AddToScene(CopyBelow(source, parent));

    /// <summary>Copies an object to a position in the world. Without a rotation, the copy keeps that of the source.</summary>
    public SceneObject Instantiate(SceneObject source, Vector3 position, Quaternion? rotation = null, Transform? parent = null)
    {
        SceneObject copy = CopyBelow(source, parent);
        copy.Transform.SetPose(position, rotation ?? source.Transform.Rotation);
        return AddToScene(copy);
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
    /// Adds a tree that was built outside the scene. All fields are set by now; the hooks run parent before child, first every <c>OnCreated</c>,
    /// then every <c>OnEnabled</c>.
    /// </summary>
    internal void Enter(SceneObject top)
    {
        try
        {
            SceneBudget.TakeTree(top);
        }
        catch (BudgetExceededException)
        {
            top.Transform.Link(null);
            throw;
        }

        if (top.Transform.Parent is null)
            _roots.Add(top);
        MarkInScene(top);
        UpdateActivity(top);
    }

    /// <summary>Must be called before an object gets another parent. One on top of its tree leaves the list of these.</summary>
    internal void OnParentChanging(Transform mover)
    {
        if (mover.Object.InScene && mover.Parent is null)
            _roots.RemoveAt(_roots.LastIndexOf(mover.Object));
    }

    /// <summary>Must be called after an object got another parent. A template that now lies below an object of the scene joins the scene.</summary>
    internal void OnParentChanged(Transform mover)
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

    internal void DestroyLater(SceneObject thing, float after)
    {
        if (after > 0)
        {
            _doomedLater.Add((Now + after, thing));
        }
        else if (!thing.IsPendingDestroy)
        {
            thing.IsPendingDestroy = true;
            _pendingDestroy.Add(thing);
        }
    }

    /// <summary>Removes a tree: children before parents, the last component first, and every hook before anything is gone.</summary>
    internal void Remove(SceneObject top)
    {
        if (top.ActiveInTree)
            Sleep(top);

        List<SceneComponent> leaving = TakeList();
        CollectAll(top, leaving);
        for (int i = leaving.Count - 1; i >= 0; i--)
            CallRemoved(leaving[i]);
        Return(leaving);

        // Roots leave the list later, all at once: removing hundreds of shells one by one would take longer than all the rest.
        _hasGoneRoots |= top.Transform.Parent is null;
        top.Transform.Leave();
        MarkTreeGone(top);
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

    /// <summary>An object created below a template becomes a part of it; any other joins the scene.</summary>
    private SceneObject AddToScene(SceneObject made)
    {
        if (made.Transform.Parent is not { Object.InScene: false })
            Enter(made);
        return made;
    }

    private void MarkInScene(SceneObject thing)
    {
        thing.InScene = true;
        ListTag(thing, thing.Tag);
        foreach (Transform child in thing.Transform.ChildList)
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

    private static void CollectAll(SceneObject thing, List<SceneComponent> into)
    {
        into.AddRange(thing.Components);
        foreach (Transform child in thing.Transform.ChildList)
            CollectAll(child.Object, into);
    }

    private void MarkTreeGone(SceneObject thing)
    {
        for (int i = thing.Transform.ChildCount - 1; i >= 0; i--)
            MarkTreeGone(thing.Transform.Children[i].Object);

        foreach (SceneComponent component in thing.ComponentList)
            component.MarkGone();
        if (thing is { InScene: true, IsGone: false })
            ForgetTag(thing, thing.Tag);
        thing.MarkGone();
    }

    private void DestroyPending()
    {
        if (_doomedLater.Count > 0)
        {
            foreach ((double at, SceneObject thing) in _doomedLater)
            {
                if (at <= Now)
                    DestroyLater(thing, 0);
            }

            _doomedLater.RemoveAll(d => d.At <= Now || d.Object.IsGone);
        }

        for (int i = 0; i < _pendingDestroy.Count; i++)
        {
            if (!_pendingDestroy[i].IsGone)
                Remove(_pendingDestroy[i]);
        }

        _pendingDestroy.Clear();
        ForgetGoneRoots();
    }
}
