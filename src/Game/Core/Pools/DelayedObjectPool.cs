namespace Vantrel.Core;

/// <summary>Object pool with a delay: returned copies of the template stay visible for a while, so that they can fade.</summary>
public sealed class DelayedObjectPool : IDisposable
{
    private readonly SceneObject _template;
    private readonly Queue<SceneObject> _idle = [];
    private readonly List<(SceneObject Obj, float TimeToReturn)> _timedObjects = [];

    /// <param name="template">The object to copy.</param>
    /// <param name="initialSize">Number of copies that are created at once.</param>
    public DelayedObjectPool(SceneObject template, int initialSize)
    {
        _template = template;
        for (int i = 0; i < initialSize; i++)
            Store(Scene.Instantiate(template));
    }

    /// <summary>Returns an idle copy, or a new one if there is none, and activates it.</summary>
    public SceneObject GetObject()
    {
        SceneObject? copy = null;
        while (!copy.Exists())
            copy = _idle.Count > 0 ? _idle.Dequeue() : Scene.Instantiate(_template);
        copy.Active = true;
        return copy;
    }

    /// <param name="obj">A copy from this pool.</param>
    /// <param name="delay">Seconds until the copy is deactivated.</param>
    public void ReturnObject(SceneObject obj, float delay) => _timedObjects.Add((obj, delay));

    public void Tick(float deltaTime)
    {
        for (int i = _timedObjects.Count - 1; i >= 0; i--)
        {
            (SceneObject copy, float left) = _timedObjects[i];
            if (left > deltaTime)
            {
                _timedObjects[i] = (copy, left - deltaTime);
                continue;
            }

            _timedObjects.RemoveAt(i);
            if (copy.Exists())
                Store(copy);
            else
                GameLog.Error(LogModule.System, "Failed to recycle null game object");
        }
    }

    /// <summary>Destroys all copies that are not in use.</summary>
    public void Dispose()
    {
        foreach (SceneObject copy in _idle.Concat(_timedObjects.Select(static entry => entry.Obj)))
            SceneNodeManager.ObjectDestroy(copy);
        _idle.Clear();
        _timedObjects.Clear();
    }

    private void Store(SceneObject copy)
    {
        copy.Active = false;
        _idle.Enqueue(copy);
    }
}
