using System.Diagnostics;

namespace Vantrel.Engine;

/// <summary>How much time and data a frame may spend on bringing textures and meshes to the graphics card.</summary>
public readonly record struct UploadBudget(double Milliseconds, long Bytes)
{
    public static readonly UploadBudget Battle = new(2, 8 << 20);
    public static readonly UploadBudget Loading = new(12, 256 << 20);
    public static readonly UploadBudget Unlimited = new(double.MaxValue, long.MaxValue);
}

/// <summary>
/// Brings textures and meshes to the graphics card, a little each frame, so that a vehicle that joins the battle
/// does not hold it up. Whatever is drawn comes here by itself; loading screens add things ahead of time.
/// </summary>
public sealed class UploadQueue
{
    private readonly GraphicsDevice _device;
    private readonly PriorityQueue<UploadJob, (int Priority, int Order)> _jobs = new();
    private int _order;

    internal UploadQueue(GraphicsDevice device) => _device = device;

    public UploadBudget Budget { get; set; } = UploadBudget.Battle;
    public int Waiting => _jobs.Count;

    /// <summary>A higher priority comes earlier. A texture shows its smallest level first and sharpens as more arrives.</summary>
    public void Add(Texture texture, int priority = 0)
    {
        if (texture.IsGone || texture.DeviceData is { } known && known.IsFrom(_device) || _device.Prepare(texture) is not { } resource)
            return;

        texture.DeviceData = resource;
        if (texture.Levels.Length > 0)
            Add(new TextureUpload(texture, resource), priority);
    }

    /// <summary>
    /// Nothing waits: what is added arrives at once. So it is with a stepped clock, or two runs would differ, and for pictures
    /// that are needed now.
    /// </summary>
    internal bool IsImmediate { get; set; }

    internal void Add(UploadJob job, int priority)
    {
        if (!IsImmediate)
        {
            _jobs.Enqueue(job, (-priority, _order++));
            return;
        }

        while (!job.IsDone)
            job.Advance();
    }

    internal void Run()
    {
        if (_jobs.Count == 0)
            return;

        UploadBudget budget = IsImmediate ? UploadBudget.Unlimited : Budget;
        long start = Stopwatch.GetTimestamp();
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
