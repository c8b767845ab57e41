namespace Vantrel.Core;

/// <summary>A manager with one long task in the background, started at its first frame.</summary>
public abstract class IThreadManager<T> : IManager<T> where T : IThreadManager<T>
{
    private Task? _task;

    /// <summary>Whether the task has run to its end. Ask before using what it makes.</summary>
    public bool isThreadComplete => _task is { IsCompleted: true };

    protected override void OnFirstFrame()
    {
        _task = Work.Run(ThreadTask, GetType().Name);
        _task.Forget($"The background task of {GetType().Name}");
    }

    /// <summary>The work. It must not touch the scene.</summary>
    protected virtual void ThreadTask() { }
}
