namespace Vantrel.Engine;

/// <summary>
/// A resource in GPU memory. Its owner disposes of it on the scene's thread. If nothing refers to it any more, the garbage collector finds
/// it, and the device frees it.
/// </summary>
internal abstract class DeviceResource : IDisposable
{
    private readonly GraphicsDevice _device;

    protected DeviceResource(GraphicsDevice device, string? owner)
    {
        _device = device;
        Owner = owner;
        device.Tally(this, 1);
    }

    ~DeviceResource() => _device.QueueRelease(this);

    /// <summary>Name to report if the resource was never disposed of; null if it may simply be dropped.</summary>
    public string? Owner { get; }

    public bool IsFreed { get; private set; }

    /// <summary>False for resources of an earlier device, as in tests: these are created anew.</summary>
    public bool IsFrom(GraphicsDevice device) => _device == device;

    public void Dispose()
    {
        if (IsFreed)
            return;

        IsFreed = true;
        GC.SuppressFinalize(this);
        _device.Tally(this, -1);
        Free();
    }

    /// <summary>Gives the memory back. Runs on the scene's thread.</summary>
    protected abstract void Free();
}
