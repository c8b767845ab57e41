using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// The graphics card, or what stands in for it. Textures, meshes, materials and shaders are plain data that anybody may make
/// on any thread; the device keeps its own copy of what is drawn. Only the scene's thread calls it.
/// </summary>
public abstract class GraphicsDevice : IDisposable
{
    // The collector does not see the card's memory. So many bytes of new droppable objects make it look for old ones.
    private const long BytesPerCollection = 256L << 20;

    private readonly ConcurrentQueue<DeviceResource> _forgotten = new();
    private long _newBytes;
    private volatile bool _isDisposed;

    protected GraphicsDevice()
    {
        Uploads = new UploadQueue(this);
        Meshes = new MeshArena(this);
        Materials = new MaterialStore(this);
    }

    public abstract GraphicsApi Api { get; }
    public abstract DeviceLimits Limits { get; }

    /// <summary>False where nobody sees textures. They are then read without their pixels.</summary>
    public virtual bool NeedsPixels => Api != GraphicsApi.None;
    public UploadQueue Uploads { get; }

    /// <summary>Textures for a part of a frame.</summary>
    public TexturePool Temporary { get; } = new();

    /// <summary>So many lie on the card. Those that nobody refers to any more count until <see cref="Collect"/>.</summary>
    public int TextureCount { get; private set; }

    /// <inheritdoc cref="TextureCount"/>
    public int MeshCount { get; private set; }

    /// <summary>Reports what nobody disposed of, by name. For development.</summary>
    public bool ReportsLeaks { get; protected init; }

    /// <summary>Shapes that look alike are drawn with one call. Off, each has its own: where the driver cannot do it, or to see what it saves.</summary>
    public bool UseMultiDraw { get; set; } = true;

    /// <summary>Draw calls since the frame began.</summary>
    internal int DrawCalls { get; set; }

    /// <summary>Bytes of <see cref="Allocate"/> in the last finished frame.</summary>
    internal virtual int FrameBytes => 0;

    /// <summary>Size of the window's own picture.</summary>
    internal Int2 WindowSize { get; set; }
    internal MeshArena Meshes { get; }
    internal MaterialStore Materials { get; }

    /// <summary>Measures every pass from now on; see <see cref="PassTimes"/>.</summary>
    public virtual bool TimesPasses { get; set; }

    /// <summary>The passes of a frame not long ago.</summary>
    public virtual IReadOnlyList<PassTime> PassTimes => [];

    /// <summary>Counts what is shaded from now on, for <see cref="PixelCounts"/>. Drawing is slow meanwhile.</summary>
    public virtual bool CountsPixels { get; set; }

    /// <summary>What each program has shaded in each pass since <see cref="CountsPixels"/> was switched on.</summary>
    public virtual IReadOnlyList<PixelCount> PixelCounts => [];

    public abstract bool Supports(PixelFormat format, FormatUse use);
    public abstract GpuBuffer CreateBuffer(int bytes, BufferUse use, string name);

    /// <summary>Writes the whole text of every program that was built so far, for compilers that tell what it costs.</summary>
    public virtual void WritePrograms(string folder) { }

    /// <summary>Replaces a part of a texture's finest level. The bytes lie row by row, the bottom row first.</summary>
    public abstract void Write(Texture texture, RectInt area, ReadOnlySpan<byte> pixels, int layer = 0);

    /// <summary>
    /// Carries out a list of drawing orders now, outside the order of the frame. Meshes and textures that it needs are brought
    /// to the card first.
    /// </summary>
    public void Submit(CommandList commands)
    {
        bool wasImmediate = Uploads.IsImmediate;
        Uploads.IsImmediate = true;
        Uploads.Run();
        Execute(commands);
        Uploads.IsImmediate = wasImmediate;
    }

    /// <summary>The same for pictures that are painted often: it holds up no frame. Meshes that are still on their way to the card are left out.</summary>
    /// <returns>Whether everything was there.</returns>
    public bool SubmitReady(CommandList commands)
    {
        IsMeshMissing = false;
        Execute(commands);
        return !IsMeshMissing;
    }

    /// <summary>
    /// Fetches a part of a picture as it is now. It arrives some frames later, so that nobody waits for the card;
    /// null means that there is no picture, as on a machine without one.
    /// </summary>
    public abstract void Read(Texture source, RectInt area, Action<PixelBlock?> done);

    /// <summary>
    /// Memory that the card can read until the frame after next; for whatever is written anew each frame.
    /// Write it from front to back and do not read it: the processor does not cache it.
    /// </summary>
    public Span<T> Allocate<T>(int count, out BufferRange range) where T : unmanaged =>
        MemoryMarshal.Cast<byte, T>(AllocateBytes(count * Unsafe.SizeOf<T>(), out range));

    /// <summary>Builds the first pass of a material's shader, if that has not been tried yet, and tells whether it can be drawn with.</summary>
    public bool Compiles(Material material)
    {
        if (Api == GraphicsApi.None)
            return true;

        MaterialBinding binding = Materials.Bind(material);
        binding.Refresh();
        return binding.Pass(0, isSkinned: false)?.Program.Shader == material.Shader;
    }

    /// <summary>Frees everything that nobody refers to any more. It takes a while: for loading screens.</summary>
    public int Collect()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
        int count = FreeForgotten();
        NativeHeap.Trim();
        return count;
    }

    public virtual void Dispose()
    {
        FreeForgotten();
        Temporary.Clear();
        Meshes.Dispose();
        _isDisposed = true;
        GC.SuppressFinalize(this);
    }

    /// <summary>How sharp textures are. The number of left out levels holds for those that come from now on.</summary>
    /// <param name="anisotropy">For textures seen at a flat angle, 1 to 16.</param>
    /// <param name="skippedLevels">So many of the largest levels stay away; each makes a texture a quarter as large.</param>
    internal virtual void SetTextureQuality(int anisotropy, int skippedLevels) { }

    /// <summary>Shifts the level that is read of every painted texture; below 0 they are sharper.</summary>
    internal virtual void SetMipBias(float bias) { }

    /// <summary>Once a frame, before anything is drawn.</summary>
    internal virtual void BeginFrame(bool isStepped)
    {
        DrawCalls = 0;
        FreeForgotten();
        Uploads.IsImmediate = isStepped;
        Uploads.Run();
    }

    /// <summary>Once a frame, after the picture was shown.</summary>
    internal virtual void EndFrame()
    {
        Materials.EndFrame();
        Temporary.EndFrame();
    }

    /// <summary>The same for the window's own picture, before it is shown.</summary>
    internal abstract void ReadWindow(Action<PixelBlock?> done);

    internal abstract void Execute(CommandList commands);

    /// <summary>Lays the picture of the interface over the window.</summary>
    internal abstract void DrawUi(in UiFrame picture);

    /// <summary>Gives a texture its place on the card, still without a picture. Null if this device shows nothing.</summary>
    internal abstract TextureResource? Prepare(Texture texture);

    /// <summary>A pass of a shader with some of its switches on; built when it is first asked for.</summary>
    internal abstract ShaderProgram Program(Shader shader, int pass, ulong switches);

    /// <summary>Starts to build it, and tells whether it is there. A frame gives this only a few milliseconds.</summary>
    internal virtual bool HasProgram(Shader shader, int pass, ulong switches) => true;

    /// <summary>Starts to build what a material will need.</summary>
    internal virtual void PrecompileVariants(Material material) { }

    /// <summary>Starts to build what a stage needs of a material that something wears.</summary>
    /// <param name="keyword">One that the material does not have yet, but will.</param>
    internal virtual void PrecompileVariant(Material material, bool isSkinned, PassTag tag, string keyword = "") { }

    /// <summary>True once all of it is there. A driver that cannot tell works on it now.</summary>
    internal virtual bool AreVariantsReady(Material material) => true;

    /// <summary>Something could not be drawn yet.</summary>
    protected bool IsMeshMissing { get; set; }

    protected abstract Span<byte> AllocateBytes(int bytes, out BufferRange range);

    /// <summary>Called by the collector's thread, so it only takes a note.</summary>
    internal void QueueRelease(DeviceResource resource)
    {
        if (!_isDisposed)
            _forgotten.Enqueue(resource);
    }

    internal void Tally(DeviceResource resource, int change)
    {
        TextureCount += resource is TextureResource ? change : 0;
        MeshCount += resource is MeshResource ? change : 0;
    }

    internal void AddMemoryPressure(long bytes)
    {
        _newBytes += bytes;
        if (_newBytes < BytesPerCollection)
            return;

        _newBytes = 0;
        GC.Collect(2, GCCollectionMode.Forced, blocking: false);
    }

    private int FreeForgotten()
    {
        int count = 0;
        while (_forgotten.TryDequeue(out DeviceResource? resource))
        {
            resource.Dispose();
            count++;
            if (ReportsLeaks && resource.Owner is { } owner)
                EngineLog.Warning($"Nobody disposed of '{owner}'. Its graphics memory was freed when the collector found it.");
        }

        return count;
    }
}
