namespace Vantrel.Core.AssetSystem;

public enum MemoryPressureLevel { Normal = 0, Elevated = 1, High = 2, Critical = 3 }

public sealed class MemoryPressureLevelChangedEvent : IVtrEvent
{
    public MemoryPressureLevel level;
    public MemoryPressureLevel previous;
}

/// <summary>
/// Monitors the game's use of memory and the system's warnings, in levels with hysteresis. When memory runs short, unused bundles are
/// unloaded sooner, fewer load at a time, and listeners to <see cref="MemoryPressureLevelChangedEvent"/> reduce their caches.
/// </summary>
public sealed class MemoryPressureManager : IManager<MemoryPressureManager>
{
    private const int TicksPerSample = 4;
    private const long Megabyte = 1 << 20;
    private const float ElevatedRatio = 0.35f, HighRatio = 0.5f, CriticalRatio = 0.62f;

    /// <summary>Thresholds for a 32-bit process, which runs out of address space long before the machine runs out of memory.</summary>
    private const long Bit32ElevatedBytes = 700 * Megabyte, Bit32HighBytes = 1000 * Megabyte, Bit32CriticalBytes = 1300 * Megabyte;

    // The level falls only when the value is this far below its threshold.
    private const float RatioHysteresis = 0.05f;
    private const long Bit32Hysteresis = 64 * Megabyte;

    // The operating system warns of low memory, but does not report when there is enough again, so the level of a warning decays step by step.
    private const float OsLevelHoldSeconds = 60, OsLevelDecaySeconds = 30;

    // A collection halts the game for a moment, so requests that arrive in quick succession share one.
    private const float SweepDebounceSeconds = 3, SweepMinIntervalSeconds = 30, ForcedSweepMinIntervalSeconds = 10;

    private MemoryPressureLevel _ratioLevel, _absoluteLevel, _osLevel;
    private double _osLevelExpireTime;
    private double? _sweepRequestTime;
    private bool _isSweepForced;
    private double _lastSweepTime = double.NegativeInfinity;
    private int _ticks;

    public static bool Is32Bit => !Environment.Is64BitProcess;

    public MemoryPressureLevel Level { get; private set; }

    /// <summary>Memory of the process, without graphics memory.</summary>
    public long UsedBytes { get; private set; }

    /// <summary>The part of <see cref="UsedBytes"/> that the garbage collector manages.</summary>
    public long ManagedBytes { get; private set; }
    public float UsedRatio { get; private set; }

    /// <summary>Overrides the measured level, for testing.</summary>
    public MemoryPressureLevel? DebugOverride
    {
        get;
        set
        {
            field = value;
            Reevaluate();
        }
    }

    /// <summary>The fraction of the machine's memory at which a level begins.</summary>
    public static float EntryThreshold(MemoryPressureLevel level) => level switch
    {
        MemoryPressureLevel.Elevated => ElevatedRatio,
        MemoryPressureLevel.High => HighRatio,
        MemoryPressureLevel.Critical => CriticalRatio,
        _ => 0
    };

    /// <summary>The bytes at which a level begins in a 32-bit process.</summary>
    public static long AbsoluteThreshold(MemoryPressureLevel level) => level switch
    {
        MemoryPressureLevel.Elevated => Bit32ElevatedBytes,
        MemoryPressureLevel.High => Bit32HighBytes,
        MemoryPressureLevel.Critical => Bit32CriticalBytes,
        _ => 0
    };

    /// <summary>How many bytes of bundles may stay loaded; 0 for no limit.</summary>
    public static long BundleBudgetFor(MemoryPressureLevel level) => level switch
    {
        MemoryPressureLevel.Elevated => 512 * Megabyte,
        MemoryPressureLevel.High => 256 * Megabyte,
        MemoryPressureLevel.Critical => 128 * Megabyte,
        _ => 0
    };

    /// <summary>Requests the removal of unused assets at the next suitable moment.</summary>
    public void RequestUnusedAssetSweep() => _sweepRequestTime ??= GameTime.RealNow;

    /// <summary>Cancels a pending request, since unused assets have just been removed.</summary>
    public void OnUnusedAssetsSwept() => (_sweepRequestTime, _isSweepForced, _lastSweepTime) = (null, false, GameTime.RealNow);

    /// <summary>The level for a fraction of the machine's memory, with hysteresis from the previous level.</summary>
    internal static MemoryPressureLevel LevelAt(float ratio, MemoryPressureLevel before) =>
        LevelAt(ratio, before, static level => EntryThreshold(level), RatioHysteresis);

    /// <summary>The level for the memory of a 32-bit process, in bytes, with hysteresis from the previous level.</summary>
    internal static MemoryPressureLevel LevelAtBytes(long bytes, MemoryPressureLevel before) =>
        LevelAt(bytes, before, static level => AbsoluteThreshold(level), Bit32Hysteresis);

    protected override void OnFirstFrame()
    {
        Listen(QuarterTickManager.Instance.OnRealTickEvent, OnTick);
        IDisplay display = SceneHost.Current.Service<DisplayService>().Display;
        Listen(() => display.LowMemory += OnLowMemory, () => display.LowMemory -= OnLowMemory);
    }

    private static MemoryPressureLevel LevelAt(double measure, MemoryPressureLevel before, Func<MemoryPressureLevel, double> entryOf, double hysteresis)
    {
        MemoryPressureLevel level = MemoryPressureLevel.Critical;
        while (level > MemoryPressureLevel.Normal && measure < entryOf(level))
            level--;
        return level >= before || measure < entryOf(before) - hysteresis ? level : before;
    }

    private void OnTick(float interval)
    {
        if (++_ticks % TicksPerSample != 0)
            return;

        // Do not measure in a stepped game: it must be deterministic, also on a machine with less memory.
        if (!SceneHost.Current.IsStepped)
            Sample();
        if (_osLevel > MemoryPressureLevel.Normal && GameTime.RealNow >= _osLevelExpireTime)
            (_osLevel, _osLevelExpireTime) = (_osLevel - 1, GameTime.RealNow + OsLevelDecaySeconds);
        Reevaluate();
        TryRunSweep();
    }

    private void Sample()
    {
        long machine = GC.GetGCMemoryInfo().TotalAvailableMemoryBytes;
        UsedBytes = Environment.WorkingSet;
        ManagedBytes = GC.GetTotalMemory(forceFullCollection: false);
        UsedRatio = machine > 0 ? (float)UsedBytes / machine : 0;
        _ratioLevel = LevelAt(UsedRatio, _ratioLevel);
        if (Is32Bit)
            _absoluteLevel = LevelAtBytes(UsedBytes, _absoluteLevel);
    }

    private void OnLowMemory()
    {
        GameLog.Info(LogModule.System, "Receive low memory warning. It may crash soon.");
        (_osLevel, _osLevelExpireTime) = (MemoryPressureLevel.Critical, GameTime.RealNow + OsLevelHoldSeconds);
        Reevaluate();
        _isSweepForced = true;
        RequestUnusedAssetSweep();
        TryRunSweep();
    }

    private void Reevaluate()
    {
        MemoryPressureLevel previous = Level, level = DebugOverride ?? (MemoryPressureLevel)Math.Max((int)_ratioLevel, Math.Max((int)_osLevel, (int)_absoluteLevel));
        if (level == previous)
            return;

        Level = level;
        ResourceLog.Log($"Memory pressure {previous} -> {level} (used {UsedBytes / Megabyte} MB + managed {ManagedBytes / Megabyte} MB, " +
            $"{UsedRatio:P0} of RAM, os {_osLevel}, abs {_absoluteLevel})");
        AssetSys.Scheduler?.SetResidentByteBudget(BundleBudgetFor(level));
        if (level >= MemoryPressureLevel.High && level > previous)
            RequestUnusedAssetSweep();
        if (level == MemoryPressureLevel.Critical)
            AssetSys.Scheduler?.RequestPressureFlush();

        VtrEventManager.DispatchEvent(new MemoryPressureLevelChangedEvent { level = level, previous = previous });
    }

    private void TryRunSweep()
    {
        if (_sweepRequestTime is not { } asked || GameRoot.IsQuitting || AssetBundleManager.IsLoadingScene)
            return;

        double now = GameTime.RealNow;
        bool isDue = _isSweepForced
            ? now - _lastSweepTime >= ForcedSweepMinIntervalSeconds
            : now - asked >= SweepDebounceSeconds && now - _lastSweepTime >= SweepMinIntervalSeconds && !LocalPlayerController.HasPossessedPawn;
        if (!isDue)
            return;

        long before = Environment.WorkingSet;
        SceneHost.Current.Service<RenderPipeline>().Device.Collect();
        OnUnusedAssetsSwept();
        ResourceLog.Log($"UnloadUnusedAssets sweep: {before / Megabyte} MB -> {Environment.WorkingSet / Megabyte} MB (level {Level})");
    }
}
