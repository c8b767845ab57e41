using System.Diagnostics;

namespace Vantrel.Engine;

/// <summary>Limits on uploads of textures and meshes in a frame of 1/60 s. A longer frame gets more, to catch up.</summary>
public readonly record struct UploadBudget(double Milliseconds, long Bytes)
{
    public static readonly UploadBudget Battle = new(2, 8 << 20);
    public static readonly UploadBudget Unlimited = new(double.MaxValue, long.MaxValue);
}

/// <summary>
/// Uploads textures and meshes to the GPU, a little each frame, so that a vehicle that joins the battle does not delay it. Resources that
/// are drawn are added automatically; other code can add them ahead of time.
/// </summary>
public sealed class UploadQueue
{
    private const double MaxCatchUpFrames = 30;
    private const int FirstBytes = 4 << 10;

    private readonly GraphicsDevice _device;
    private readonly PriorityQueue<UploadJob, (int Priority, int Order)> _jobs = new();
    private int _order;
    private long _lastRun;

    internal UploadQueue(GraphicsDevice device) => _device = device;

    public UploadBudget Budget { get; set; } = UploadBudget.Battle;
    public int PendingCount => _jobs.Count;

    /// <summary>Uploads with a higher priority come earlier. A texture shows its smallest level first and sharpens as more arrive.</summary>
    public void Add(Texture texture, int priority = 0)
    {
        if (texture.IsGone || texture.DeviceData is { } known && known.IsFrom(_device) || _device.Prepare(texture) is not { } resource)
            return;

        texture.DeviceData = resource;
        if (texture.Levels.Length == 0)
            return;

        // Upload the smallest levels at once, or things would lack their colours in the first frame that shows them.
        var upload = new TextureUpload(texture, resource);
        for (int sent = 0; sent < FirstBytes && texture.Levels.Length > 1 && !upload.IsDone;)
            sent += upload.Advance();
        if (!upload.IsDone)
            Add(upload, priority);
    }

    /// <summary>Adds a mesh to the uploads before a frame shows it.</summary>
    public void Add(Mesh mesh)
    {
        // Headless devices need no uploads.
        if (_device.Api != GraphicsApi.None)
            _device.Meshes.Find(mesh);
    }

    /// <summary>
    /// Whether resources are uploaded as soon as they are added. On for images that must be complete, and with a stepped clock, so that
    /// two runs are equal.
    /// </summary>
    internal bool IsImmediate { get; set; }

    /// <summary>Whether an upload was added since the frame began.</summary>
    internal bool HasGrown { get; set; }

    internal void Add(UploadJob job, int priority)
    {
        HasGrown = true;
        if (!IsImmediate)
        {
            _jobs.Enqueue(job, (-priority, _order++));
            return;
        }

        while (!job.IsDone)
            job.Advance();
    }

    /// <summary>Uploads everything in the queue now, and all that the frame still asks for.</summary>
    internal void Flush()
    {
        IsImmediate = true;
        Run();
    }

    internal void Run()
    {
        long start = Stopwatch.GetTimestamp();
        double frames = Math.Clamp(Stopwatch.GetElapsedTime(_lastRun, start).TotalSeconds * 60, 1, MaxCatchUpFrames);
        _lastRun = start;
        UploadBudget budget = IsImmediate ? UploadBudget.Unlimited : new UploadBudget(Budget.Milliseconds * frames, (long)(Budget.Bytes * frames));
        long bytes = 0;
        while (_jobs.TryPeek(out UploadJob? job, out _) && bytes < budget.Bytes && Stopwatch.GetElapsedTime(start).TotalMilliseconds < budget.Milliseconds)
        {
            bytes += job.Advance();
            if (job.IsDone)
                _jobs.Dequeue();
        }
    }
}

/// <summary>An upload to the GPU. Large textures have several pieces, so that they can be spread over several frames.</summary>
internal abstract class UploadJob
{
    public bool IsDone { get; protected set; }

    /// <summary>Uploads the next piece and returns its size.</summary>
    public abstract int Advance();
}
