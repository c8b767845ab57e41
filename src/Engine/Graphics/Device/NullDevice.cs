namespace Vantrel.Engine;

/// <summary>
/// Graphics device without a GPU, for games without a window, as in tests. Textures and meshes keep their sizes, bounds and readable
/// copies; nothing is drawn and no graphics library is loaded.
/// </summary>
/// <param name="keepsPixels">Keeps the pixels of textures, for images of the interface, which also shows textures.</param>
public sealed class NullDevice(bool keepsPixels = false) : GraphicsDevice
{
    public override GraphicsApi Api => GraphicsApi.None;
    public override DeviceLimits Limits { get; } = new("none", "none");
    public override bool NeedsPixels => keepsPixels;

    public override bool Supports(PixelFormat format, FormatUse use) => true;
    public override GpuBuffer CreateBuffer(int bytes, BufferUse use, string name) => new NullBuffer(bytes);
    public override void Write(Texture texture, RectInt area, ReadOnlySpan<byte> pixels, int layer = 0) { }
    public override void Read(Texture source, RectInt area, Action<PixelBlock?> done) => done(null);

    internal override TextureResource? Prepare(Texture texture) => null;

    internal override void Execute(CommandList commands) { }
    internal override void ReadWindow(Action<PixelBlock?> done) => done(null);
    internal override void DrawUi(in UiFrame picture) { }
    internal override ShaderProgram Program(Shader shader, int pass, ulong switches) => throw NothingIsDrawn();

    protected override Span<byte> AllocateBytes(int bytes, out BufferRange range) =>
        throw NothingIsDrawn();

    private static InvalidOperationException NothingIsDrawn() =>
        new("Nothing is drawn here. Ask GraphicsDevice.Api before filling buffers for a picture.");

    private sealed class NullBuffer(int bytes) : GpuBuffer(bytes)
    {
        public override void Dispose() { }
        protected override void WriteBytes(int offset, ReadOnlySpan<byte> data) { }
    }
}
