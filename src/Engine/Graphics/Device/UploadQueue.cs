using System.Diagnostics;

namespace Vantrel.Engine;

/// <summary>
/// How much time and data a frame may spend on bringing textures and meshes to the graphics card. It holds for a sixtieth of a
/// second; after a longer frame there is more to catch up with.
/// </summary>
public readonly record struct UploadBudget(double Milliseconds, long Bytes)
{
    public static readonly UploadBudget Battle = new(2, 8 << 20);
    public static readonly UploadBudget Unlimited = new(double.MaxValue, long.MaxValue);
}

/// <summary>
/// Brings textures and meshes to the graphics card, a little each frame, so that a vehicle that joins the battle
/// does not hold it up. Whatever is drawn comes here by itself; loading screens add things ahead of time.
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

    /// <summary>A higher priority comes earlier. A texture shows its smallest level first and sharpens as more arrives.</summary>
    public void Add(Texture texture, int priority = 0)
    {
        if (texture.IsGone || texture.DeviceData is { } known && known.IsFrom(_device) || _device.Prepare(texture) is not { } resource)
            return;

        texture.DeviceData = resource;
        if (texture.Levels.Length == 0)
            return;

        // The smallest levels come at once, or things would be white in the first picture that shows them.
        var upload = new TextureUpload(texture, resource);
        for (int sent = 0; sent < FirstBytes && texture.Levels.Length > 1 && !upload.IsDone;)
            sent += upload.Advance();
        if (!upload.IsDone)
            Add(upload, priority);
    }

    /// <summary>For a mesh that has to be there in the first picture that shows it.</summary>
    public void Add(Mesh mesh)
    {
        // Where nothing is drawn, no frame would ever take it out of the queue again.
        if (_device.Api != GraphicsApi.None)
            _device.Meshes.Find(mesh);
    }

    /// <summary>
    /// Nothing waits: what is added arrives at once. So it is with a stepped clock, or two runs would differ, and for pictures
    /// that are needed now.
    /// </summary>
    internal bool IsImmediate { get; set; }

    /// <summary>Something has come since the picture was begun.</summary>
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

    /// <summary>What waits arrives now, and so does all that the picture still asks for.</summary>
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

/// <summary>One thing on its way to the graphics card, in pieces small enough for a frame's budget.</summary>
internal abstract class UploadJob
{
    public bool IsDone { get; protected set; }

    /// <summary>Sends the next piece and returns its size.</summary>
    public abstract int Advance();
}
