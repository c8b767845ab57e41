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

        PixelFormat format = source.Info.Format;
        int bytes = format.RowBytes(area.Width) * area.Height;
        uint buffer = Gl.CreateBuffer();
        Gl.NamedBufferStorage(buffer, (nuint)bytes, null, BufferStorageMask.None);
        Gl.BindBuffer(BufferTargetARB.PixelPackBuffer, buffer);
        (SizedInternalFormat _, GLEnum layout, GLEnum type) = GlFormats.Of(format);
        Gl.GetTextureSubImage(texture.Number, 0, area.X, area.Y, 0, (uint)area.Width, (uint)area.Height, 1, layout, type, (uint)bytes, null);
        Gl.BindBuffer(BufferTargetARB.PixelPackBuffer, 0);

        nint fence = Gl.FenceSync(SyncCondition.SyncGpuCommandsComplete, SyncBehaviorFlags.None);
        _reads.Add(new PendingRead(buffer, fence, area.Size, format, bytes, done));
    }

    /// <summary>Hands over what has arrived, in the order in which it was asked for.</summary>
    private void FinishReads(bool isStepped)
    {
        while (_reads.Count > 0)
        {
            PendingRead read = _reads[0];
            ulong patience = isStepped ? ulong.MaxValue : 0;
            GLEnum state = Gl.ClientWaitSync(read.Fence, SyncObjectMask.Bit, patience);
            if (state == GLEnum.TimeoutExpired)
                return;

            _reads.RemoveAt(0);
            var pixels = new byte[read.Bytes];
            fixed (byte* target = pixels)
                Gl.GetNamedBufferSubData(read.Buffer, 0, (nuint)read.Bytes, target);
            Gl.DeleteSync(read.Fence);
            Gl.DeleteBuffer(read.Buffer);
            SceneHost.Guard("Reading a picture", () => read.Done(new PixelBlock(read.Size, read.Format, pixels)));
        }
    }

    private readonly record struct PendingRead(uint Buffer, nint Fence, Int2 Size, PixelFormat Format, int Bytes, Action<PixelBlock?> Done);
}
