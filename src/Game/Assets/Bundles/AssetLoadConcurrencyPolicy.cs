namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Sets how many assets load at once: many while loading matters more than the frame rate, otherwise few. Code that needs fast loading
/// registers for that time, with any object as its token.
/// </summary>
public sealed class AssetLoadConcurrencyPolicy : IManager<AssetLoadConcurrencyPolicy>
{
    private const int HighConcurrency = 25, LowConcurrency = 6;

    private readonly List<object> _highSpeedTasks = [];

    /// <summary>
    /// Allows many parallel loads. Each call must be followed by one call of <see cref="RemoveHighSpeedTask"/> with the same token.
    /// </summary>
    public void AddHighSpeedTask(object token)
    {
        _highSpeedTasks.Add(token);
        Apply();
    }

    public void RemoveHighSpeedTask(object token)
    {
        _highSpeedTasks.Remove(token);
        Apply();
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        Listen<MemoryPressureLevelChangedEvent>(_ => Apply());
    }

    protected override void OnRemoved()
    {
        FrameBudget.Enabled = true;
        base.OnRemoved();
    }

    /// <summary>Reduces the number of parallel loads when memory runs short: fewer loads need less memory.</summary>
    internal static int Narrow(int lane, MemoryPressureLevel level) => level switch
    {
        MemoryPressureLevel.Elevated => Math.Max(4, lane / 2),
        MemoryPressureLevel.High => Math.Max(3, lane / 3),
        MemoryPressureLevel.Critical => Math.Max(2, lane / 4),
        _ => lane
    };

    private void Apply()
    {
        bool isFast = _highSpeedTasks.Count > 0;
        MemoryPressureLevel level = MemoryPressureManager.IsValid ? MemoryPressureManager.Instance.Level : MemoryPressureLevel.Normal;
        AssetSys.Scheduler?.SetMaxConcurrentLoads(Narrow(isFast ? HighConcurrency : LowConcurrency, level));
        FrameBudget.Enabled = !isFast;
    }
}
