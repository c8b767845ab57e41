namespace Vantrel.Core;

/// <summary>
/// Lowers the graphics once if the machine cannot keep up. It measures outside of battles only: nobody wants the picture to change
/// in the middle of a fight.
/// </summary>
public sealed class AdaptiveQualityManager : IManager<AdaptiveQualityManager>
{
    private const int SampleWindowSize = 15;
    private const float SampleInterval = 1;
    private const int LowFpsThreshold = 20;

    /// <summary>So many low averages in a row.</summary>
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

    /// <summary>Behind other windows the game rests, and who saves power may have asked for few frames.</summary>
    private static bool IsSlowOnPurpose() =>
        SceneHost.Current.Service<DisplayService>().Display is { Focused: false } or { Pacing.MaxFps: >= 1 and <= LowFpsThreshold };

    private void Degrade()
    {
        BaseGraphicSetting basics = CommonDataManager.Instance.GetBaseGraphic();

        // Who has chosen everything by hand wants it so.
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
