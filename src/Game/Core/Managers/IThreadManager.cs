namespace Vantrel.Core;

/// <summary>A manager with one long task on a thread of its own, started at its first frame.</summary>
public abstract class IThreadManager<T> : IManager<T> where T : IThreadManager<T>
{
    private Thread? _thread;

    /// <summary>Whether the task has run to its end. Ask before using what it makes.</summary>
    public bool isThreadComplete => _thread is { IsAlive: false };

    protected override void OnFirstFrame()
    {
        _thread = new Thread(RunTask) { IsBackground = true, Name = GetType().Name };
        _thread.Start();
    }

    /// <summary>The work. It must not touch the scene.</summary>
    protected virtual void ThreadTask() { }

    private void RunTask()
    {
        try
        {
            ThreadTask();
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.System, $"The background task of {GetType().Name} failed: {e}");
        }
    }
}
