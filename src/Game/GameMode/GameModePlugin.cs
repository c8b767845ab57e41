namespace Vantrel.Core;

/// <summary>Something that several modes do alike: who sees whom, who takes zones, what is loaded first.</summary>
public abstract class GameModePlugin : Listener
{
    /// <summary>Starts by itself when the battlefield stands.</summary>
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

    /// <summary>Four times a second, also while the plugin does not run.</summary>
    public virtual void Update(float deltaTime) { }

    /// <summary>At the end of every frame while the plugin runs, also in a pause.</summary>
    public virtual void LateUpdate() { }

    protected abstract void OnStart();

    /// <summary>What the plugin has heard since its start ends by itself after this.</summary>
    protected virtual void OnStop() { }
}
