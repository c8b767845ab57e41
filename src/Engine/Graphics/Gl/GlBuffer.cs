using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

/// <summary>A buffer of fixed size.</summary>
internal sealed unsafe class GlBuffer : GpuBuffer
{
    private readonly GL _gl;
    private readonly GlDevice _device;
    private readonly Handle _handle;

    public GlBuffer(GlDevice device, int bytes, string name, bool isMapped = false) : base(bytes)
    {
        (_device, _gl) = (device, device.Gl);
        Number = _gl.GenBuffer();
        _handle = new Handle(device, Number, name);

        BufferStorageMask use = isMapped
            ? BufferStorageMask.MapWriteBit | BufferStorageMask.MapPersistentBit | BufferStorageMask.MapCoherentBit
            : BufferStorageMask.DynamicStorageBit;
        Bind();
        _gl.BufferStorage(BufferStorageTarget.CopyWriteBuffer, (nuint)bytes, null, use);
        device.Label(ObjectIdentifier.Buffer, Number, name);
        if (isMapped)
            Memory = (byte*)_gl.MapBufferRange(BufferTargetARB.CopyWriteBuffer, 0, (nuint)bytes,
                MapBufferAccessMask.WriteBit | MapBufferAccessMask.PersistentBit | MapBufferAccessMask.CoherentBit);
    }

    public uint Number { get; }

    /// <summary>Address of the persistently mapped memory; null for a buffer without it.</summary>
    public byte* Memory { get; }

    public override void Dispose() => _handle.Dispose();

    protected override void WriteBytes(int offset, ReadOnlySpan<byte> data)
    {
        Bind();
        if (!_device.Uploads.IsImmediate && _device.HasRoomFor(data.Length))
        {
            // If the data were written directly, drivers might wait for frames that still read this buffer. Instead, the GPU copies it from
            // the frame's ring buffer when its turn comes.
            data.CopyTo(_device.Allocate<byte>(data.Length, out BufferRange range));
            _gl.BindBuffer(BufferTargetARB.CopyReadBuffer, ((GlBuffer)range.Buffer).Number);
            _gl.CopyBufferSubData(CopyBufferSubDataTarget.CopyReadBuffer, CopyBufferSubDataTarget.CopyWriteBuffer, range.Offset, offset, (nuint)data.Length);
            return;
        }

        fixed (byte* source = data)
            _gl.BufferSubData(BufferTargetARB.CopyWriteBuffer, offset, (nuint)data.Length, source);
    }

    /// <summary>Binds the buffer to a target that no draw call reads.</summary>
    private void Bind() => _gl.BindBuffer(BufferTargetARB.CopyWriteBuffer, Number);

    private sealed class Handle(GlDevice device, uint number, string name) : DeviceResource(device, name)
    {
        protected override void Free() => device.Gl.DeleteBuffer(number);
    }
}
