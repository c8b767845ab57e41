using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>
/// Persistently mapped ring buffer for each frame's data, triple buffered with fences: while the GPU still reads the last two frames,
/// the CPU writes the next one.
/// </summary>
internal sealed unsafe class GlRingBuffer(GlDevice device, int bytesPerPart) : IDisposable
{
    private const int Parts = 3;
    private const ulong NanosecondsEachWait = 5_000_000_000;

    private readonly nint[] _fences = new nint[Parts];
    private readonly List<GlBuffer> _outgrown = [];
    private GlBuffer _buffer = Make(device, bytesPerPart);
    private int _part;
    private int _used;

    /// <summary>Bytes of the buffer that were in use at the end of the last frame.</summary>
    public int LastUse { get; private set; }

    /// <summary>
    /// Whether there is room for data that could also be uploaded in another way. The ring does not grow for it, and half of it stays free
    /// for the frame.
    /// </summary>
    public bool HasRoomFor(int bytes) => _used + (long)bytes <= bytesPerPart / 2;

    public Span<byte> Allocate(int bytes, out BufferRange range)
    {
        int alignment = device.Limits.BufferAlignment;
        if (_used + (long)bytes > bytesPerPart)
            Grow(bytes);

        int offset = _part * bytesPerPart + _used;
        _used += (bytes + alignment - 1) / alignment * alignment;
        range = new BufferRange(_buffer, offset, bytes);
        return new Span<byte>(_buffer.Memory + offset, bytes);
    }

    /// <summary>Ends a frame's part and opens the next one, once the GPU has read it.</summary>
    public void NextPart()
    {
        _fences[_part] = device.Gl.FenceSync(SyncCondition.SyncGpuCommandsComplete, SyncBehaviorFlags.None);
        foreach (GlBuffer buffer in _outgrown)
            buffer.Dispose();
        _outgrown.Clear();

        LastUse = _used;
        _used = 0;
        _part = (_part + 1) % Parts;
        if (_fences[_part] == 0)
            return;

        // A driver that compiles shaders in between may take many seconds. Without waiting, the CPU would overwrite data that the
        // GPU has yet to read.
        while (device.Gl.ClientWaitSync(_fences[_part], SyncObjectMask.Bit, NanosecondsEachWait) == GLEnum.TimeoutExpired)
            EngineLog.Info("The graphics card is still busy with an earlier frame.");
        device.Gl.DeleteSync(_fences[_part]);
        _fences[_part] = 0;
    }

    public void Dispose()
    {
        foreach (nint fence in _fences)
        {
            if (fence != 0)
                device.Gl.DeleteSync(fence);
        }

        _outgrown.ForEach(static buffer => buffer.Dispose());
        _buffer.Dispose();
    }

    /// <summary>Replaces the buffer by a larger one. Data written so far stays in the old one until the frame ends.</summary>
    private void Grow(int bytes)
    {
        long size = bytesPerPart;
        while (size < (long)bytes + device.Limits.BufferAlignment)
            size *= 2;
        size = Math.Max(size, bytesPerPart * 2L);
        if (size * Parts > int.MaxValue)
            throw new InvalidOperationException($"One frame wants more than {bytesPerPart} bytes for its data, and {bytes} more. That cannot be right.");

        bytesPerPart = (int)size;
        _outgrown.Add(_buffer);
        _buffer = Make(device, bytesPerPart);
        _used = 0;
    }

    private static GlBuffer Make(GlDevice device, int bytesPerPart) => new(device, bytesPerPart * Parts, "frame ring", isMapped: true);
}
