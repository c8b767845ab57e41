/*
 * Copies pixels from a texture or the window to the processor without waiting in the call that
 * asks. Read and ReadWindow hand their copy command to Fetch, which aims it at a new pixel pack
 * buffer and queues that buffer with a fence in _reads. BeginFrame calls FinishReads, which checks
 * the fences from the oldest on, fetches the bytes and runs the callbacks. Only a source without
 * an OpenGL texture is answered at once, with null.
 */
using Silk.NET.OpenGL;

namespace Vantrel.Engine.Gl;

public sealed unsafe partial class GlDevice
{
    private readonly List<PendingRead> _reads = [];

    public override void Read(Texture source, RectInt area, Action<PixelBlock?> done)
    {
        if (source.DeviceData is not GlTexture texture)
        {
            done(null);
            return;
        }

        // The copy reads the texture itself, so newer samples in a multisampled buffer must be
        // resolved into it first.
        texture.Resolve();
        (SizedInternalFormat _, GLEnum layout, GLEnum type) = GlFormats.Of(source.Info.Format);
        Fetch(area.Size, source.Info.Format, done, bytes =>
            Gl.GetTextureSubImage(texture.Number, 0, area.X, area.Y, 0, (uint)area.Width, (uint)area.Height, 1, layout, type, bytes, null));
    }

    internal override void ReadWindow(Action<PixelBlock?> done)
    {
        Gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, 0);
        Fetch(WindowSize, PixelFormat.Rgba8, done, _ =>
            Gl.ReadPixels(0, 0, (uint)WindowSize.X, (uint)WindowSize.Y, GLEnum.Rgba, GLEnum.UnsignedByte, null));
    }

    /// <summary>Lets the GPU copy pixels into a buffer, with a fence that tells when the copy is done.</summary>
    private void Fetch(Int2 size, PixelFormat format, Action<PixelBlock?> done, Action<uint> copy)
    {
        int bytes = format.RowBytes(size.X) * size.Y;
        uint buffer = Gl.GenBuffer();
        Gl.BindBuffer(BufferTargetARB.PixelPackBuffer, buffer);
        Gl.BufferStorage(BufferStorageTarget.PixelPackBuffer, (nuint)bytes, null, BufferStorageMask.None);
        // While a pack buffer is bound, the null pointer in both callers' commands means offset 0
        // in that buffer.
        copy((uint)bytes);
        // Left bound, it would make later reads into memory, such as the one in TestMultiDraw,
        // treat their pointer as an offset.
        Gl.BindBuffer(BufferTargetARB.PixelPackBuffer, 0);

        nint fence = Gl.FenceSync(SyncCondition.SyncGpuCommandsComplete, SyncBehaviorFlags.None);
        _reads.Add(new PendingRead(buffer, fence, size, format, bytes, done));
    }

    /// <summary>Hands over finished reads, in the order in which they were requested.</summary>
    private void FinishReads(bool isStepped)
    {
        while (_reads.Count > 0)
        {
            PendingRead read = _reads[0];
            // A normal frame only polls, and an unfinished read holds back those behind it. A
            // stepped frame waits for the GPU.
            ulong patience = isStepped ? ulong.MaxValue : 0;
            GLEnum state = Gl.ClientWaitSync(read.Fence, SyncObjectMask.Bit, patience);
            if (state == GLEnum.TimeoutExpired)
                return;

            // Removed before the callback runs, because that may request another read, which this
            // loop then handles too.
            _reads.RemoveAt(0);
            var pixels = new byte[read.Bytes];
            Gl.BindBuffer(BufferTargetARB.CopyReadBuffer, read.Buffer);
            fixed (byte* target = pixels)
                Gl.GetBufferSubData(BufferTargetARB.CopyReadBuffer, 0, (nuint)read.Bytes, target);
            Gl.DeleteSync(read.Fence);
            Gl.DeleteBuffer(read.Buffer);
            SceneHost.Guard("Reading a picture", () => read.Done(new PixelBlock(read.Size, read.Format, pixels)));
        }
    }

    private readonly record struct PendingRead(uint Buffer, nint Fence, Int2 Size, PixelFormat Format, int Bytes, Action<PixelBlock?> Done);
}
