namespace Vantrel.Core.AssetSystem;

/// <summary>Loads of <see cref="High"/> and above overtake all others.</summary>
public enum LoadPriority { Low = 0, Normal = 1, High = 2, Critical = 3 }

/// <summary>What happens to a bundle when nobody holds it any more.</summary>
public enum Retention
{
    /// <summary>It stays until the next map, or until memory runs short.</summary>
    Pinned = 0,

    /// <summary>It goes at once.</summary>
    Immediate = 1,

    /// <summary>It goes when nobody has asked for it for a while.</summary>
    Idle = 2
}

/// <summary>How to load something. Retention and delay hold only if this is the load that brings the bundle in.</summary>
public readonly record struct LoadOptions()
{
    public LoadPriority Priority { get; init; }
    public Retention? RetentionOverride { get; init; }
    public int? IdleSecOverride { get; init; }

    /// <summary>Builds the programs of the bundle's materials before it is handed over, so that nothing stutters when they are first seen.</summary>
    public bool WarmupShaders { get; init; }

    /// <summary>Stays with the handle, to tell who asked.</summary>
    public string? DebugTag { get; init; }

    /// <summary>Nobody else gets these assets: for a caller who changes them. The bundle is read anew each time, and goes at once.</summary>
    public bool IsExclusive { get; init; }

    /// <summary>Fails if the file takes too long once it is its turn: others stand behind it.</summary>
    public bool HasTimeout { get; init; }

    /// <summary>Does not wait for a quiet moment. For what the player is looking at.</summary>
    public bool BypassFrameBudget { get; init; }
}

/// <summary>The habits of the scheduler. They may change while the game runs.</summary>
public sealed class SchedulerOptions
{
    public int MaxConcurrentLoads { get; set; } = 25;
    public Retention DefaultRetention { get; set; } = Retention.Idle;
    public TimeSpan DefaultIdleDelay { get; set; } = TimeSpan.FromSeconds(30);

    /// <summary>So many bytes of bundle files may be loaded before unused ones have to go; 0 for any number.</summary>
    public long ResidentByteBudget { get; set; }
}
