using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// The GPU, or its stand-in. Textures, meshes, materials and shaders are plain data that can be made on any thread; the device keeps its
/// own copy of what is drawn. Its public methods must be called on the scene's thread.
/// </summary>
public abstract class GraphicsDevice : IDisposable
{
    // The garbage collector does not see GPU memory. After this many bytes of new resources that may be dropped, it is told to look for old
    // ones.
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

    /// <summary>False where textures are never shown, so that their pixels need not be loaded.</summary>
    public virtual bool NeedsPixels => Api != GraphicsApi.None;
    public UploadQueue Uploads { get; }

    /// <summary>Textures that are used for a part of a frame.</summary>
    public TexturePool Temporary { get; } = new();

    /// <summary>Number of textures on the GPU. Unreferenced ones are counted until they are freed.</summary>
    public int TextureCount { get; private set; }

    /// <summary>Number of meshes on the GPU. Unreferenced ones are counted until they are freed.</summary>
    public int MeshCount { get; private set; }

    /// <summary>Whether the names of leaked resources are logged. For development.</summary>
    public bool ReportsLeaks { get; protected init; }

    /// <summary>
    /// Whether items with equal state are drawn by one call (multi-draw indirect). Off if the driver cannot do that, or to measure the gain.
    /// </summary>
    public bool UseMultiDraw { get; set; } = true;

    /// <summary>Draw calls since the frame began.</summary>
    internal int DrawCalls { get; set; }

    /// <summary>Bytes in use for <see cref="Allocate"/> at the end of the last finished frame.</summary>
    internal virtual int FrameBytes => 0;

    /// <summary>Size of the window in pixels.</summary>
    internal Int2 WindowSize { get; set; }
    internal MeshArena Meshes { get; }
    internal MaterialStore Materials { get; }

    /// <summary>Whether the duration of every pass is measured; see <see cref="PassTimes"/>.</summary>
    public virtual bool TimesPasses { get; set; }

    /// <summary>Pass times of a recent frame.</summary>
    public virtual IReadOnlyList<PassTime> PassTimes => [];

    /// <summary>Whether shaded pixels are counted, for <see cref="PixelCounts"/>. Drawing is slow meanwhile.</summary>
    public virtual bool CountsPixels { get; set; }

    /// <summary>What each program has shaded in each pass since <see cref="CountsPixels"/> was switched on.</summary>
    public virtual IReadOnlyList<PixelCount> PixelCounts => [];

    public abstract bool Supports(PixelFormat format, FormatUse use);
    public abstract GpuBuffer CreateBuffer(int bytes, BufferUse use, string name);

    /// <summary>Writes the full source of every program compiled so far, for offline compilers that report its cost.</summary>
    public virtual void WritePrograms(string folder) { }

    /// <summary>Replaces a part of a texture's largest mip level. The bytes are stored row by row, the bottom row first.</summary>
    public abstract void Write(Texture texture, RectInt area, ReadOnlySpan<byte> pixels, int layer = 0);

    /// <summary>Executes a command list at once, outside the order of the frame. Uploads the meshes and textures that it needs first.</summary>
    public void Submit(CommandList commands)
    {
        bool wasImmediate = Uploads.IsImmediate;
        Uploads.IsImmediate = true;
        Uploads.Run();
        Execute(commands);
        Uploads.IsImmediate = wasImmediate;
    }

    /// <summary>
    /// Executes a command list without waiting for uploads, for images that are drawn often. Meshes that are still being uploaded are left
    /// out.
    /// </summary>
    /// <returns>False if a mesh was left out.</returns>
    public bool SubmitReady(CommandList commands)
    {
        IsMeshMissing = false;
        Execute(commands);
        return !IsMeshMissing;
    }

    /// <summary>
    /// Reads back a part of a texture as it is now. The pixels arrive later, so that the caller does not wait for the GPU. Where there is no
    /// image, the result is null, and arrives at once.
    /// </summary>
    public abstract void Read(Texture source, RectInt area, Action<PixelBlock?> done);

    /// <summary>
    /// Memory that the GPU can read in this frame, for data that is written anew each frame. Write it from front to back and do not read
    /// it: the CPU does not cache it.
    /// </summary>
    public Span<T> Allocate<T>(int count, out BufferRange range) where T : unmanaged =>
        MemoryMarshal.Cast<byte, T>(AllocateBytes(count * Unsafe.SizeOf<T>(), out range));

    /// <summary>Compiles the first pass of a material's shader, if that has not been tried yet, and returns whether it works.</summary>
    public bool Compiles(Material material)
    {
        if (Api == GraphicsApi.None)
            return true;

        MaterialBinding binding = Materials.Bind(material);
        binding.Refresh();
        return binding.Pass(0, isSkinned: false)?.Program.Shader == material.Shader;
    }

    /// <summary>Frees all unreferenced resources. This is slow, and the game stands still meanwhile.</summary>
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

    /// <summary>Sets the quality of textures. The number of skipped levels applies to those that are uploaded from now on.</summary>
    /// <param name="anisotropy">For textures seen at a flat angle, 1 to 16.</param>
    /// <param name="skippedLevels">Number of the largest mip levels that are not uploaded; each makes a texture a quarter as large.</param>
    internal virtual void SetTextureQuality(int anisotropy, int skippedLevels) { }

    /// <summary>Sets the mip bias of loaded textures; below 0 they are sharper.</summary>
    internal virtual void SetMipBias(float bias) { }

    /// <summary>Begins a frame: frees forgotten resources, and goes on with uploads.</summary>
    internal virtual void BeginFrame(bool isStepped)
    {
        DrawCalls = 0;
        FreeForgotten();
        Uploads.IsImmediate = isStepped;
        Uploads.Run();
    }

    /// <summary>Ends a frame. Must be called after it was presented.</summary>
    internal virtual void EndFrame()
    {
        Materials.EndFrame();
        Temporary.EndFrame();
    }

    /// <summary>Reads back the window before it is presented.</summary>
    internal abstract void ReadWindow(Action<PixelBlock?> done);

    internal abstract void Execute(CommandList commands);

    /// <summary>Draws the interface over the window.</summary>
    internal abstract void DrawUi(in UiFrame picture);

    /// <summary>Allocates a texture on the GPU, still without content. Null if this device shows nothing.</summary>
    internal abstract TextureResource? Prepare(Texture texture);

    /// <summary>Returns a pass of a shader with some of its keywords on. Compiles it first if necessary.</summary>
    internal abstract ShaderProgram Program(Shader shader, int pass, ulong switches);

    /// <summary>Starts to compile a shader variant, and returns whether it is ready. Each frame has only a few milliseconds for this.</summary>
    internal virtual bool HasProgram(Shader shader, int pass, ulong switches) => true;

    /// <summary>Starts to compile the variants of a material for meshes without bones.</summary>
    internal virtual void PrecompileVariants(Material material) { }

    /// <summary>Starts to compile the variant of a material for one pass.</summary>
    /// <param name="keyword">A keyword that the material does not have yet.</param>
    internal virtual void PrecompileVariant(Material material, bool isSkinned, PassTag tag, string keyword = "") { }

    /// <summary>True once the variants for meshes without bones are ready. A driver that cannot report this compiles them now.</summary>
    internal virtual bool AreVariantsReady(Material material) => true;

    /// <summary>Whether a mesh was not ready, and has not been drawn.</summary>
    protected bool IsMeshMissing { get; set; }

    protected abstract Span<byte> AllocateBytes(int bytes, out BufferRange range);

    /// <summary>Queues a resource that must be freed. It cannot be freed at once, because the finalizer's thread calls this.</summary>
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
