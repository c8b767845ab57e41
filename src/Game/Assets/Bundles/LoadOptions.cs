namespace Vantrel.Core.AssetSystem;

/// <summary>Loads of <see cref="High"/> and above overtake all others.</summary>
public enum LoadPriority { Low = 0, Normal = 1, High = 2, Critical = 3 }

/// <summary>When a bundle without references is unloaded.</summary>
public enum Retention
{
    /// <summary>The bundle is unloaded at the next change of map, or when memory runs short.</summary>
    Pinned = 0,

    /// <summary>The bundle is unloaded as soon as it has no references.</summary>
    Immediate = 1,

    /// <summary>The bundle stays loaded for a limited time without references.</summary>
    Idle = 2
}

/// <summary>Options for loading an asset. Retention and delay apply only if this load brings the bundle into memory.</summary>
public readonly record struct LoadOptions()
{
    public LoadPriority Priority { get; init; }
    public Retention? RetentionOverride { get; init; }
    public int? IdleSecOverride { get; init; }

    /// <summary>Whether to compile the bundle's shader programs first, so that the game does not stutter at their first use.</summary>
    public bool WarmupShaders { get; init; }

    /// <summary>A label that stays with the handle, to identify the caller.</summary>
    public string? DebugTag { get; init; }

    /// <summary>
    /// Whether to read the bundle again for this caller alone, who may change its assets. This copy is unloaded as soon as it has no
    /// references.
    /// </summary>
    public bool IsExclusive { get; init; }

    /// <summary>
    /// Whether the load fails if reading the file takes too long, since other loads wait behind it. Time in the queue does not count.
    /// </summary>
    public bool HasTimeout { get; init; }

    /// <summary>Whether to ignore the frame budget, for content that the player is waiting for.</summary>
    public bool BypassFrameBudget { get; init; }
}

/// <summary>Settings of the scheduler. They may change while the game runs.</summary>
public sealed class SchedulerOptions
{
    public int MaxConcurrentLoads { get; set; } = 25;
    public Retention DefaultRetention { get; set; } = Retention.Idle;
    public TimeSpan DefaultIdleDelay { get; set; } = TimeSpan.FromSeconds(30);

    /// <summary>Bytes of bundle files that may be loaded before unused ones are unloaded; 0 for no limit.</summary>
    public long ResidentByteBudget { get; set; }
}
