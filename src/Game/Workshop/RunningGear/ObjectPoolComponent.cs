namespace Vantrel.Core;

/// <summary>Pool of copies of one node. Copies have the same parent as their prototype.</summary>
public sealed class ObjectPoolComponent : IDisposable
{
    private readonly SceneObject _prototype;
    private readonly Queue<SceneObject> _idle = [];

    public ObjectPoolComponent(SceneObject prototype)
    {
        _prototype = prototype;
        prototype.Active = false;
    }

    /// <summary>The copies that are in use, in the order in which they were taken.</summary>
    public List<SceneObject> objectList { get; } = [];

    /// <summary>Takes a copy, and puts it at the position of the prototype.</summary>
    public SceneObject Get()
    {
        if (!_idle.TryDequeue(out SceneObject? copy))
        {
            copy = Scene.Instantiate(_prototype, parent: _prototype.Transform.Parent);
            copy.Name = _prototype.Name;
        }

        copy.Transform.SetLocalPose(_prototype.Transform.LocalPosition, _prototype.Transform.LocalRotation);
        copy.Active = true;
        objectList.Add(copy);
        return copy;
    }

    /// <summary>Returns all copies to the pool.</summary>
    public void Clear()
    {
        foreach (SceneObject copy in objectList)
        {
            if (!copy.Exists())
                continue;
            copy.Active = false;
            _idle.Enqueue(copy);
        }

        objectList.Clear();
    }

    /// <summary>Destroys the copies. The prototype stays.</summary>
    public void Dispose() => Dispose(withPrototype: false);

    public void Dispose(bool withPrototype)
    {
        Clear();
        foreach (SceneObject copy in _idle)
            SceneNodeManager.ObjectDestroy(copy);
        _idle.Clear();
        if (withPrototype)
            SceneNodeManager.ObjectDestroy(_prototype);
    }
}
