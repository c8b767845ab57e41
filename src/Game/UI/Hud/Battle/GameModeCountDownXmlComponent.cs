namespace Vantrel.Core;

/// <summary>Counts the seconds down to something that the mode has announced.</summary>
public sealed class GameModeCountDownXmlComponent : GameModeXmlComponent, IQuarterTickable
{
    private float _countDown;
    private bool _isCountDown;
    private Action? _callback;
    private int _appliedCountDown = int.MinValue;

    public override void AddListeners()
    {
        base.AddListeners();
        Hear<ModeCountDownEvent>(OnCountDown);
    }

    public void QuarterTick(float interval)
    {
        if (_countDown > 0)
        {
            _countDown -= interval;
            ShowSeconds((int)MathF.Round(_countDown));
            return;
        }

        if (!_isCountDown)
            return;

        _isCountDown = false;
        view.CountdownOverlay.IsVisible = false;
        _callback?.Invoke();
    }

    /// <summary>One that still runs gives way, and never comes to its end.</summary>
    private void OnCountDown(ModeCountDownEvent start)
    {
        view.CountdownOverlay.IsVisible = true;
        ShowSeconds(start.CountDown);
        view.CountdownTitleLabel.Text = LocalizationManager.Get(start.CountDownTitle);
        view.CountdownDescLabel.Text = LocalizationManager.Get(start.CountDownDescription);
        _countDown = start.CountDown;
        _callback = start.Callback;
        _isCountDown = true;
    }

    private void ShowSeconds(int seconds)
    {
        if (seconds == _appliedCountDown)
            return;

        _appliedCountDown = seconds;
        view.CountdownTimerLabel.Text = StringManager.Instance.GetString(seconds);
    }
}
