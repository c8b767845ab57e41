namespace Vantrel.Core;

/// <summary>Controls the gamepad's vibration. If effects overlap, the strongest one drives each motor.</summary>
public sealed class GamePadMotorManager : IManager<GamePadMotorManager>
{
    private const float Jitter = 0.01f;

    private readonly List<FeedbackEffect> _activeFeedbacks = [];
    private Gamepad? _running;
    private bool _isPaused;

    /// <summary>Whether the vibration pauses: effects do not expire in a pause, and a gamepad that is not in use must not shake.</summary>
    private static bool ShouldPause => GameTime.Scale == 0 || !SceneHost.Current.Service<DisplayService>().Display.Focused ||
        !SceneHost.Current.Service<InputDevices>().IsGamepadInHand;

    /// <param name="leftMotorIntensity">Intensity of the heavy motor, from 0 to 1.</param>
    /// <param name="rightMotorIntensity">Intensity of the light motor, from 0 to 1.</param>
    /// <param name="duration">Seconds of game time.</param>
    public void AddFeedback(float leftMotorIntensity, float rightMotorIntensity, float duration)
    {
        if (!InputActionManager.Instance.IsGamePadConnected() || !CommonDataManager.Instance.GetControlSetting().GamePadRumble.ToBool())
            return;

        _activeFeedbacks.Add(new FeedbackEffect(leftMotorIntensity, rightMotorIntensity, duration, GameTime.Now));
        ApplyMotorSpeeds();
        Enabled = true;
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        Enabled = false;
    }

    protected override void OnFrame(float dt)
    {
        if (_activeFeedbacks.RemoveAll(static effect => effect.IsExpired(GameTime.Now)) > 0 || _isPaused != ShouldPause)
            ApplyMotorSpeeds();
        Enabled = _activeFeedbacks.Count > 0;
    }

    private void ApplyMotorSpeeds()
    {
        _isPaused = ShouldPause;
        Gamepad? gamepad = SceneHost.Current.Service<InputDevices>().CurrentGamepad;
        if (_running != gamepad)
            _running?.SetRumble(0, 0);
        if ((_running = gamepad) is null)
            return;

        float left = Speed(static effect => effect.leftMotorIntensity), right = Speed(static effect => effect.rightMotorIntensity);
        _running.SetRumble(left, right);
        GameLog.Info(LogModule.Resource, $"Set motor speed: {left} {right}");
    }

    private float Speed(Func<FeedbackEffect, float> motor) =>
        !_isPaused && _activeFeedbacks.Select(motor).DefaultIfEmpty().Max() is > 0 and var speed ? speed + Rand.Cosmetic.Value() * Jitter : 0;

    public readonly record struct FeedbackEffect(float leftMotorIntensity, float rightMotorIntensity, float duration, float startTime)
    {
        public bool IsExpired(float currentTime) => currentTime >= startTime + duration;
    }
}
