namespace Vantrel.Core.AssetSystem;

public enum MemoryPressureLevel { Normal = 0, Elevated = 1, High = 2, Critical = 3 }

public sealed class MemoryPressureLevelChangedEvent : IVtrEvent
{
    public MemoryPressureLevel level;
    public MemoryPressureLevel previous;
}

/// <summary>
/// Watches how much of the machine's memory the game takes. When it becomes much, unused bundles go sooner, fewer load at a
/// time, and whoever listens to <see cref="MemoryPressureLevelChangedEvent"/> does with less.
/// </summary>
public sealed class MemoryPressureManager : IManager<MemoryPressureManager>
{
    private const int TicksPerSample = 4;
    private const int Megabyte = 1 << 20;
    private const float ElevatedRatio = 0.35f, HighRatio = 0.5f, CriticalRatio = 0.62f;

    /// <summary>The share must fall so far below a level's entry before the level is left.</summary>
    private const float RatioHysteresis = 0.05f;

    // A sweep holds the game up for a moment, so it waits until the requests of one clearing-up are all in.
    private const float SweepDebounceSeconds = 3, SweepMinIntervalSeconds = 30;

    private MemoryPressureLevel _measured;
    private double? _sweepRequestTime;
    private double _lastSweepTime = double.NegativeInfinity;
    private int _ticks;

    public MemoryPressureLevel Level { get; private set; }

    /// <summary>What the process takes, graphics memory left out.</summary>
    public long UsedBytes { get; private set; }
    public float UsedRatio { get; private set; }

    /// <summary>Stands in for the measured level, to see what the game does then.</summary>
    public MemoryPressureLevel? DebugOverride
    {
        get;
        set
        {
            field = value;
            Reevaluate();
        }
    }

    /// <summary>Asks that assets nobody uses any more be removed when there is a quiet moment.</summary>
    public void RequestUnusedAssetSweep() => _sweepRequestTime ??= GameTime.RealNow;

    /// <summary>The level that a share of the machine's memory means, coming from another one.</summary>
    internal static MemoryPressureLevel LevelAt(float ratio, MemoryPressureLevel before)
    {
        MemoryPressureLevel level = ratio switch
        {
            >= CriticalRatio => MemoryPressureLevel.Critical,
            >= HighRatio => MemoryPressureLevel.High,
            >= ElevatedRatio => MemoryPressureLevel.Elevated,
            _ => MemoryPressureLevel.Normal
        };
        return level >= before || ratio < EntryThreshold(before) - RatioHysteresis ? level : before;
    }

    protected override void OnFirstFrame() => QuarterTickManager.Instance.OnTickEvent.AddListener(OnTick);

    protected override void OnRemoved()
    {
        if (QuarterTickManager.IsValid)
            QuarterTickManager.Instance.OnTickEvent.RemoveListener(OnTick);
        base.OnRemoved();
    }

    private static float EntryThreshold(MemoryPressureLevel level) => level switch
    {
        MemoryPressureLevel.Elevated => ElevatedRatio,
        MemoryPressureLevel.High => HighRatio,
        MemoryPressureLevel.Critical => CriticalRatio,
        _ => 0
    };

    private static long BundleBudgetFor(MemoryPressureLevel level) => level switch
    {
        MemoryPressureLevel.Elevated => 512L * Megabyte,
        MemoryPressureLevel.High => 256L * Megabyte,
        MemoryPressureLevel.Critical => 128L * Megabyte,
        _ => 0
    };

    private void OnTick(float interval)
    {
        // The same game must go the same way on a machine with less memory.
        if (SceneHost.Current.IsStepped || ++_ticks % TicksPerSample != 0)
            return;

        UsedBytes = Environment.WorkingSet;
        UsedRatio = (float)UsedBytes / GC.GetGCMemoryInfo().TotalAvailableMemoryBytes;
        _measured = LevelAt(UsedRatio, _measured);
        Reevaluate();
        TryRunSweep();
    }

    private void Reevaluate()
    {
        MemoryPressureLevel previous = Level, level = DebugOverride ?? _measured;
        if (level == previous)
            return;

        Level = level;
        GameLog.Info(LogModule.Resource, $"Memory pressure {previous} -> {level} (used {UsedBytes / Megabyte} MB, {UsedRatio:P0} of RAM)");
        AssetSys.Scheduler?.SetResidentByteBudget(BundleBudgetFor(level));
        if (level >= MemoryPressureLevel.High && level > previous)
            RequestUnusedAssetSweep();
        if (level == MemoryPressureLevel.Critical)
            AssetSys.FlushIdle();

        MemoryPressureLevelChangedEvent change = RecyclableVtrEvent.Get<MemoryPressureLevelChangedEvent>();
        (change.level, change.previous) = (level, previous);
        VtrEventManager.DispatchEvent(change);
    }

    private void TryRunSweep()
    {
        double now = GameTime.RealNow;
        if (_sweepRequestTime is not { } asked || now - asked < SweepDebounceSeconds || now - _lastSweepTime < SweepMinIntervalSeconds)
            return;

        _sweepRequestTime = null;
        _lastSweepTime = now;
        long before = Environment.WorkingSet;
        SceneHost.Current.Service<RenderPipeline>().Device.Collect();
        GameLog.Info(LogModule.Resource, $"UnloadUnusedAssets sweep: {before / Megabyte} MB -> {Environment.WorkingSet / Megabyte} MB (level {Level})");
    }
}
