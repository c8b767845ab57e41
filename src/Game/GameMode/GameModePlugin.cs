namespace Vantrel.Core;

/// <summary>Base class for features that are added to game modes, such as vision and capture zones.</summary>
public abstract class GameModePlugin : Listener
{
    /// <summary>Whether the plugin starts automatically when the battlefield is loaded.</summary>
    public bool AutoStart { get; init; } = true;

    public bool IsRunning { get; private set; }

    public void Start()
    {
        if (IsRunning)
            return;

        IsRunning = true;
        OnStart();
    }

    public void Stop()
    {
        if (!IsRunning)
            return;

        IsRunning = false;
        OnStop();
        StopAllListening();
    }

    /// <summary>Called four times a second, also while the plugin does not run.</summary>
    public virtual void Update(float deltaTime) { }

    /// <summary>Called at the end of every frame while the plugin runs, also in a pause.</summary>
    public virtual void LateUpdate() { }

    protected abstract void OnStart();

    /// <summary>Called when the plugin stops. Its event listeners are removed afterwards.</summary>
    protected virtual void OnStop() { }
}
