namespace Vantrel.Core;

/// <summary>Copies of a template that stay in the scene for a while after their user is done with them, so that they can fade.</summary>
public sealed class DelayedObjectPool : IDisposable
{
    private readonly SceneObject _template;
    private readonly Queue<SceneObject> _idle = [];
    private readonly List<(SceneObject Obj, float TimeToReturn)> _timedObjects = [];

    /// <param name="template">What to copy.</param>
    /// <param name="initialSize">So many copies are made at once.</param>
    public DelayedObjectPool(SceneObject template, int initialSize)
    {
        _template = template;
        for (int i = 0; i < initialSize; i++)
            Store(Scene.Instantiate(template));
    }

    /// <summary>An active copy.</summary>
    public SceneObject GetObject()
    {
        SceneObject? copy = null;
        while (!copy.Exists())
            copy = _idle.Count > 0 ? _idle.Dequeue() : Scene.Instantiate(_template);
        copy.Active = true;
        return copy;
    }

    /// <param name="obj">A copy from this pool.</param>
    /// <param name="delay">Seconds for which it stays as it is.</param>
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

    /// <summary>Destroys all copies that nobody holds.</summary>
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
