namespace Vantrel.Engine;

/// <summary>
/// Something that takes part in drawing and can be switched off: clouds, water, fog of war, night vision. For each camera
/// it adds the passes that it wants.
/// </summary>
public abstract class RenderFeature : IDisposable
{
    public bool Active { get; set; } = true;
    public virtual string Name => GetType().Name;

    /// <summary>Layers that it looks for although the cameras do not show them.</summary>
    public virtual LayerMask Layers => LayerMask.None;

    /// <summary>It failed and stays out until it is added again.</summary>
    public bool IsBroken { get; private set; }

    protected abstract void Enqueue(CameraContext camera, PassQueue passes);

    /// <summary>Frees its textures and buffers.</summary>
    protected virtual void Release() { }

    /// <summary>Its chance to switch off what would look wrong without it.</summary>
    protected virtual void OnBroken() { }

    /// <summary>Tells the log why it was switched off.</summary>
    protected virtual void Report(Exception reason) => EngineLog.Error($"The render feature '{Name}' failed and is switched off: {reason.Message}", reason);

    public void Dispose()
    {
        IsBroken = false;
        Release();
    }

    internal void CallEnqueue(CameraContext camera, PassQueue passes) => Enqueue(camera, passes);

    /// <summary>Switches it off for a failure. The renderer does so by itself when the feature or one of its passes throws.</summary>
    public void Break(Exception reason)
    {
        if (IsBroken)
            return;

        IsBroken = true;
        Report(reason);
        SceneHost.Guard(Name, OnBroken);
    }

    internal void ClearFailure() => IsBroken = false;
}
