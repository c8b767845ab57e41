namespace Vantrel.Core;

/// <summary>
/// Lowers the graphics once if the machine cannot keep up. Measures only outside of battles, so that the picture
/// never changes in the middle of a fight.
/// </summary>
public sealed class AdaptiveQualityManager : IManager<AdaptiveQualityManager>
{
    private const int SampleWindowSize = 15;
    private const float SampleInterval = 1;
    private const int LowFpsThreshold = 20;

    /// <summary>The graphics are lowered after this many low averages in a row.</summary>
    private const int TriggerSeconds = 10;

    private readonly Queue<float> _fpsSamples = new(SampleWindowSize);
    private int _frames;
    private float _lastSampleTime;
    private int _lowFpsConsecutiveCount;
    private bool _isDegraded;

    protected override void OnFrame(float dt)
    {
        if (_isDegraded)
            return;

        float now = GameTime.RealNow;
        if (GameModeManager.IsValid && !GameModeManager.Instance.IsBattleResulted || IsSlowOnPurpose())
        {
            _frames = 0;
            _lastSampleTime = now;
            return;
        }

        _frames++;
        if (now - _lastSampleTime < SampleInterval)
            return;

        if (_fpsSamples.Count == SampleWindowSize)
            _fpsSamples.Dequeue();
        _fpsSamples.Enqueue(_frames / (now - _lastSampleTime));
        _frames = 0;
        _lastSampleTime = now;
        if (_fpsSamples.Count < SampleWindowSize)
            return;

        _lowFpsConsecutiveCount = _fpsSamples.Average() < LowFpsThreshold ? _lowFpsConsecutiveCount + 1 : 0;
        if (_lowFpsConsecutiveCount >= TriggerSeconds)
            Degrade();
    }

    /// <summary>Whether the low frame rate is intended: in the background the game rests, and players who save power may limit it.</summary>
    private static bool IsSlowOnPurpose() =>
        SceneHost.Current.Service<DisplayService>().Display is { Focused: false } or { Pacing.MaxFps: >= 1 and <= LowFpsThreshold };

    private void Degrade()
    {
        BaseGraphicSetting basics = CommonDataManager.Instance.GetBaseGraphic();

        // Players with custom settings keep them.
        if (basics.graphicLevel == EGraphicLevel.custom)
            return;

        basics.isAdaptiveDegraded = true;
        basics.ApplyGraphic();
        RPNGraphicSetting setting = CommonDataManager.Instance.GetRPNGraphic();
        setting.isAdaptiveDegraded = true;
        setting.ApplyGraphic(basics.graphicLevel);
        _isDegraded = true;
        GameLog.Info(LogModule.System, $"Adaptive quality: degraded from {basics.graphicLevel} preset due to low FPS");
    }
}
