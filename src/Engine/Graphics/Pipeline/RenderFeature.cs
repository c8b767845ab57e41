namespace Vantrel.Engine;

/// <summary>An optional part of the renderer, such as clouds, water, fog of war or night vision. Adds passes to a camera's frame.</summary>
public abstract class RenderFeature : IDisposable
{
    public bool Active { get; set; } = true;
    public virtual string Name => GetType().Name;

    /// <summary>Layers that the feature needs although no camera may show them.</summary>
    public virtual LayerMask Layers => LayerMask.None;

    /// <summary>Whether the feature has failed and is therefore off.</summary>
    public bool IsBroken { get; private set; }

    protected abstract void Enqueue(CameraContext camera, PassQueue passes);

    /// <summary>Frees the feature's textures and buffers.</summary>
    protected virtual void Release() { }

    /// <summary>Called after a failure, to reset shader values that would look wrong without the feature.</summary>
    protected virtual void OnBroken() { }

    /// <summary>Logs why the feature was switched off.</summary>
    protected virtual void Report(Exception reason) => EngineLog.Error($"The render feature '{Name}' failed and is switched off: {reason.Message}", reason);

    public void Dispose()
    {
        IsBroken = false;
        Release();
    }

    internal void CallEnqueue(CameraContext camera, PassQueue passes) => Enqueue(camera, passes);

    /// <summary>Switches the feature off after a failure. The renderer does so by itself when the feature or one of its passes throws.</summary>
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
