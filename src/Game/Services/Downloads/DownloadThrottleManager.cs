using System.Globalization;

namespace Vantrel.Core;

/// <summary>
/// Adapts the download rate to the frame time, by multiplicative decrease and increase. In a battle the rate is low. In menus it falls
/// while frames are slow and rises again afterwards, unless frames turn out to be slow for another reason.
/// </summary>
public sealed class DownloadThrottleManager : IManager<DownloadThrottleManager>
{
    public const long Unlimited = ByteRateLimiter.Unlimited;
    private const long KiB = 1024, MiB = 1048576;
    private const long BattleBytesPerSecond = MiB, BattleVerifyBytesPerSecond = 16 * MiB;
    private const int BattleConnections = 1, MenuConnections = DownloadThrottle.DefaultMaxConnections, MenuMinConnections = 2;

    /// <summary>The adapted limit never falls below the first value, and is lifted when it rises to the second.</summary>
    private const long FloorBytesPerSecond = 256 * KiB, ReleaseBytesPerSecond = 16 * MiB;
    private const long FirstCutFallbackBytesPerSecond = 8 * MiB;
    private const double CutFactor = 0.75, RaiseFactor = 1.5;

    /// <summary>
    /// Frames are slow above <see cref="StressRatio"/> times their usual time, unless there are 60 a second. They are healthy below
    /// <see cref="HealthyRatio"/> times that limit.
    /// </summary>
    private const double StressRatio = 1.2, HealthyRatio = 0.9, ComfortFrameMs = 1000.0 / 60;
    private const double StressHoldSec = 0.5, HealthyHoldSec = 1, ReleaseHealthySec = 10, FirstCutGraceSec = 2.5;

    /// <summary>After this time at the floor, the manager checks whether the cuts have helped. If not, downloads are exempt for a while.</summary>
    private const double ProbeHoldSec = 3, ExemptBaseSec = 30, ExemptMaxSec = 300;
    private const double CapBindingRatio = 0.8, FrameAlpha = 0.1, IdleFrameAlpha = 0.02, SampleIntervalSec = 1;
    private const string GmPrefix = "DlLimit", Usage = "[DlLimit] usage: DlLimit [auto|<MB/s>]";

    private double _smoothedFrameMs = ComfortFrameMs, _idleFrameMs = ComfortFrameMs, _frameMsAtFirstCut;

    /// <summary>Times in seconds since the start of the game.</summary>
    private double? _stressSince, _healthySince, _lastRaise, _floorSince, _activeSince;
    private double _now, _exemptUntil, _exemptSec = ExemptBaseSec, _lastSampleTime;
    private long _cap = Unlimited, _lastTransferred, _override = -1;

    public enum Tier { Idle = 0, Menu = 1, Battle = 2 }

    public Tier CurrentTier { get; private set; }
    public double TargetFrameMs { get; private set; } = ComfortFrameMs;
    public long MeasuredBytesPerSecond { get; private set; }
    public long PeakBytesPerSecond { get; private set; }
    public long AppliedBytesPerSecond { get; private set; } = Unlimited;

    private double StressThresholdMs => Math.Max(Math.Max(TargetFrameMs, _idleFrameMs) * StressRatio, ComfortFrameMs);
    private bool IsExempt => _now < _exemptUntil;

    /// <summary>The text for the console command.</summary>
    public string Describe() => string.Create(CultureInfo.InvariantCulture,
        $"[DlLimit] tier={CurrentTier} applied={Fmt(AppliedBytesPerSecond)} binding={(DownloadThrottle.CapBinding ? "yes" : "no")}" +
        $" measured={Fmt(MeasuredBytesPerSecond)} peak={Fmt(PeakBytesPerSecond)} conn={DownloadThrottle.ActiveConnections}/{DownloadThrottle.MaxConnections}" +
        $" frame={_smoothedFrameMs:F1}ms target={TargetFrameMs:F1} idle={_idleFrameMs:F1} stressAt={StressThresholdMs:F1}" +
        $" exempt={(IsExempt ? $"{_exemptUntil - _now:F0}s" : "no")} override={(_override < 0 ? "auto" : Fmt(_override == 0 ? Unlimited : _override))}");

    /// <summary>Sets a fixed limit: 0 for none, -1 to return to the automatic one.</summary>
    public void SetOverrideBytesPerSecond(long bytes) => _override = bytes;

    public void ResetAdaptive()
    {
        _cap = Unlimited;
        _stressSince = _healthySince = _lastRaise = _floorSince = null;
    }

    /// <summary>Handles the "GM" commands "DlLimit auto", and "DlLimit 2.5" for a limit in megabytes a second. 0 lifts the limit.</summary>
    public void HandleGmCommand(string command)
    {
        if (!command.StartsWith(GmPrefix, StringComparison.OrdinalIgnoreCase))
            return;

        string argument = command[GmPrefix.Length..].Trim();
        if (argument.Equals("auto", StringComparison.OrdinalIgnoreCase))
        {
            _override = -1;
        }
        else if (argument.Length > 0)
        {
            if (!double.TryParse(argument, NumberStyles.Float, CultureInfo.InvariantCulture, out double megabytes) || !(megabytes >= 0))
            {
                GameLog.Error(Usage);
                return;
            }

            _override = (long)(megabytes * MiB);
        }

        GameLog.Info(Describe());
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        Listen(() => ConsoleCommandManager.OnGmCommandExtension += HandleGmCommand, () => ConsoleCommandManager.OnGmCommandExtension -= HandleGmCommand);
    }

    protected override void OnFrame(float dt) => Tick(GameTime.RealNow, GameTime.RealDelta, GameModeManager.HasActiveBattle);

    internal void Tick(double now, double frameSeconds, bool isInBattle)
    {
        _now = now;
        double frameMs = frameSeconds * 1000;
        bool isSeen = SceneHost.Current.Service<DisplayService>().Display.Focused;   // in the background the game runs slowly, and its frames are long
        if (isSeen && frameMs is > 0 and <= 1000)   // longer frames come from loading a scene
            _smoothedFrameMs += (frameMs - _smoothedFrameMs) * FrameAlpha;
        if (now - _lastSampleTime >= SampleIntervalSec)
            SampleSlow();

        if (DownloadThrottle.ActiveConnections == 0 && MeasuredBytesPerSecond == 0)
        {
            ResetAdaptive();
            CurrentTier = Tier.Idle;
            _activeSince = null;
            _idleFrameMs += (_smoothedFrameMs - _idleFrameMs) * IdleFrameAlpha;
            Apply(Unlimited, MenuConnections, Unlimited);
            return;
        }

        _activeSince ??= now;
        if (isInBattle)
        {
            CurrentTier = Tier.Battle;
            ResetAdaptive();
            Apply(BattleBytesPerSecond, BattleConnections, BattleVerifyBytesPerSecond);
        }
        else
        {
            CurrentTier = Tier.Menu;
            if (isSeen)
                Adapt();
            else
                ResetAdaptive();
            Apply(_cap, ConnectionsFor(_cap), Unlimited);
        }
    }

    private static int ConnectionsFor(long cap) =>
        cap >= 8 * MiB ? MenuConnections : Math.Max(MenuMinConnections, cap >= 2 * MiB ? MenuConnections / 2 : MenuConnections / 4);

    private static string Fmt(long bytesPerSecond) =>
        bytesPerSecond == Unlimited ? "unlimited" : string.Create(CultureInfo.InvariantCulture, $"{(double)bytesPerSecond / MiB:F2}MB/s");

    private static void Log(FormattableString text) => GameLog.Info(LogModule.Network, "[DlLimit] " + text.ToString(CultureInfo.InvariantCulture));

    private void SampleSlow()
    {
        IDisplay display = SceneHost.Current.Service<DisplayService>().Display;
        double rate = display.Pacing.MaxFps >= 1 ? display.Pacing.MaxFps : display.RefreshRate;
        TargetFrameMs = rate > 0 ? 1000 / rate : ComfortFrameMs;

        long transferred = DownloadThrottle.TransferredBytes;
        if (_lastSampleTime > 0)
        {
            MeasuredBytesPerSecond = (long)((transferred - _lastTransferred) / (_now - _lastSampleTime));
            PeakBytesPerSecond = Math.Max(PeakBytesPerSecond, MeasuredBytesPerSecond);
            DownloadThrottle.CapBinding = AppliedBytesPerSecond != Unlimited && CapBindingRatio * AppliedBytesPerSecond <= MeasuredBytesPerSecond;
        }

        (_lastSampleTime, _lastTransferred) = (_now, transferred);
    }

    private void Adapt()
    {
        bool isStressed = !IsExempt && _smoothedFrameMs > StressThresholdMs;
        bool isHealthy = !IsExempt && _smoothedFrameMs < StressThresholdMs * HealthyRatio;
        if (isStressed)
            (_stressSince, _healthySince) = (_stressSince ?? _now, null);
        else if (isHealthy)
            (_stressSince, _healthySince) = (null, _healthySince ?? _now);

        if (isStressed && (_cap != Unlimited || _now - _activeSince >= FirstCutGraceSec) && _now - _stressSince >= StressHoldSec)
            Cut();
        if (_floorSince is { } floorSince && _now - floorSince >= ProbeHoldSec && IsDownloadIdle())
            return;
        if (isHealthy && _cap != Unlimited)
            IncreaseLimit();
    }

    private void Cut()
    {
        _stressSince = _now;
        double from = _cap;
        if (_cap == Unlimited)
        {
            _frameMsAtFirstCut = _smoothedFrameMs;
            from = MeasuredBytesPerSecond > 0 ? MeasuredBytesPerSecond : FirstCutFallbackBytesPerSecond;
        }

        _cap = Math.Max(FloorBytesPerSecond, (long)(CutFactor * from));
        if (_cap <= FloorBytesPerSecond)
            _floorSince ??= _now;
        Log($"frame {_smoothedFrameMs:F1}ms > {StressThresholdMs:F1}ms (target {TargetFrameMs:F1}, idle {_idleFrameMs:F1}), cap -> {Fmt(_cap)}");
    }

    /// <summary>Checks whether the cuts have made frames faster. If not, exempts downloads for a while, and returns true.</summary>
    private bool IsDownloadIdle()
    {
        _floorSince = null;
        if (_smoothedFrameMs <= 0.9 * _frameMsAtFirstCut)
        {
            _exemptSec = ExemptBaseSec;
            return false;
        }

        _exemptUntil = _now + _exemptSec;
        Log($"frame {_smoothedFrameMs:F1}ms at floor vs {_frameMsAtFirstCut:F1}ms before cut; not the download, released for {_exemptSec:F0}s");
        _exemptSec = Math.Min(ExemptMaxSec, 2 * _exemptSec);
        ResetAdaptive();
        return true;
    }

    private void IncreaseLimit()
    {
        if (_now - _healthySince >= ReleaseHealthySec)
        {
            Log($"frame healthy for {ReleaseHealthySec:F0}s, cap released");
            ResetAdaptive();
        }
        else if (_now - Math.Max(_healthySince!.Value, _lastRaise ?? -1) >= HealthyHoldSec)
        {
            _lastRaise = _now;
            _cap = (long)(RaiseFactor * _cap);
            if (IsCapIdle(_cap))
                _cap = Unlimited;
            Log($"frame healthy, cap -> {Fmt(_cap)}");
        }
    }

    /// <summary>Whether the limit can be lifted: it is high enough, or far above the highest measured throughput.</summary>
    private bool IsCapIdle(long cap) => cap >= ReleaseBytesPerSecond || (PeakBytesPerSecond > 0 && cap >= 2 * PeakBytesPerSecond);

    private void Apply(long transfer, int connections, long verify)
    {
        if (_override >= 0)
        {
            transfer = _override == 0 ? Unlimited : _override;
            (connections, verify) = (ConnectionsFor(transfer), Unlimited);
        }

        AppliedBytesPerSecond = transfer;
        DownloadThrottle.Transfer.Limit = transfer;
        DownloadThrottle.Verify.Limit = verify;
        DownloadThrottle.MaxConnections = connections;
    }
}
