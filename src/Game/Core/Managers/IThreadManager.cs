namespace Vantrel.Core;

/// <summary>A manager with one long task in the background, started at its first frame.</summary>
public abstract class IThreadManager<T> : IManager<T> where T : IThreadManager<T>
{
    private Task? _task;

    /// <summary>Whether the task has completed. Check it before using the results.</summary>
    public bool isThreadComplete => _task is { IsCompleted: true };

    protected override void OnFirstFrame()
    {
        _task = Work.Run(ThreadTask, GetType().Name);
        _task.Forget($"The background task of {GetType().Name}");
    }

    /// <summary>The background task. It must not access the scene.</summary>
    protected virtual void ThreadTask() { }
}
