namespace Vantrel.Engine;

/// <summary>
/// Something in the graphics card's memory. Its owner disposes of it on the scene's thread. One that nobody refers to any
/// more is freed as well: the collector finds it, and the device frees it with the next frame.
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

    /// <summary>Whose it is, if somebody should have disposed of it; null if it may simply be dropped.</summary>
    public string? Owner { get; }

    public bool IsFreed { get; private set; }

    /// <summary>Things that live longer than a device, as in tests, are brought to the next one anew.</summary>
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
