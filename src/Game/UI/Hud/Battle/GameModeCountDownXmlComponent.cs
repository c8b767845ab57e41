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
        VtrEventManager.AddListener<ModeCountDownEvent>(OnCountDown);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        VtrEventManager.RemoveListener<ModeCountDownEvent>(OnCountDown);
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

    public override void OnRecycled()
    {
        base.OnRecycled();
        _countDown = 0;
        _isCountDown = false;
        _callback = null;
        _appliedCountDown = int.MinValue;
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
