namespace Vantrel.Core;

/// <summary>Copies of one engine object, used again and again.</summary>
[LuaApi]
public class GenericObjectPool<T> : IDisposable where T : EngineObject
{
    /// <summary>Limit for the copies that are made in advance. More are made when they are needed.</summary>
    protected const int MaxPrewarmed = 10_000;

    protected HashSet<T> activeObjects = [];
    protected Queue<T> inactiveObjects = new();
    protected T prototype = null!;

    /// <summary>Number of copies in use.</summary>
    public int ActiveCount => activeObjects.Count;
    public int InactiveCount => inactiveObjects.Count;

    public virtual void Init(T prototype, int count)
    {
        this.prototype = prototype;
        activeObjects = [];
        inactiveObjects = new Queue<T>();
        for (int i = 0; i < Math.Min(count, MaxPrewarmed); i++)
            inactiveObjects.Enqueue(Copy(prototype));
    }

    public virtual T InstantiateObject() => InstantiateObject(out _);

    /// <param name="isNewInstance">None was left, so one had to be made.</param>
    public virtual T InstantiateObject(out bool isNewInstance)
    {
        isNewInstance = inactiveObjects.Count == 0;
        if (isNewInstance)
        {
            inactiveObjects.Enqueue(Copy(prototype));
            GameLog.Info(LogModule.Resource, $"Can not instantiate object from pool because the pool is empty now. Instantiate:{prototype.Name}");
        }

        T taken = inactiveObjects.Dequeue();
        activeObjects.Add(taken);
        return taken;
    }

    /// <summary>Takes a copy back.</summary>
    public virtual void DestroyObject(T? o)
    {
        if (o is not null && activeObjects.Remove(o))
            inactiveObjects.Enqueue(o);
    }

    /// <summary>Destroys unused copies, the longest unused ones first, until only this number is left.</summary>
    public void TrimInactive(int keepCount)
    {
        while (inactiveObjects.Count > Math.Max(0, keepCount))
            SceneNodeManager.ObjectDestroy(inactiveObjects.Dequeue());
    }

    public virtual void Dispose()
    {
        foreach (T o in activeObjects)
            SceneNodeManager.ObjectDestroy(o);
        activeObjects.Clear();
        TrimInactive(0);
        GC.SuppressFinalize(this);
    }

    protected static T Copy(T source)
    {
        switch (source)
        {
            case SceneObject node:
                SceneObject copy = Scene.Instantiate(node);
                ScriptObjectQuota.AddCopy(copy, LuaOwner.Current);
                return (T)(EngineObject)copy;
            case RecordAsset record:
                return (T)(EngineObject)record.Copy();
            case Material material:
                return (T)(EngineObject)new Material(material);
            default:
                throw new ArgumentException($"A {source.GetType().Name} cannot be copied.");
        }
    }
}
