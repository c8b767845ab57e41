namespace Vantrel.Core;

/// <summary>The time of a battle that has a limit. It begins with a countdown, during which nobody moves or shoots.</summary>
public sealed class BattleClock
{
    private const int CountDownSeconds = 10;

    private readonly List<AbstractBattlePlayer> _countDownPlayerList = [];
    private bool _isCountDown;
    private float? _battleStartTime;

    /// <summary>In seconds, from the end of the countdown.</summary>
    public float Duration { get; set; }

    public float SecondsLeft => _battleStartTime is { } start ? MathF.Max(Duration - (GameTime.Now - start), 0) : Duration;
    public bool HasRunOut => _battleStartTime is not null && SecondsLeft <= 0;

    /// <summary>Title and description are text keys.</summary>
    public void CountDown(string title, string description)
    {
        _isCountDown = true;
        GameModeManager.EnableCountDown(CountDownSeconds, title, description, Start);
    }

    /// <summary>A unit of this player that appears during the countdown waits for its end.</summary>
    public void HoldUntilStart(AbstractBattlePlayer player) => player.OnVehicleLoaded.AddListener(() =>
    {
        if (!_isCountDown)
            return;

        GameModeManager.Instance.ToggleVehicleLockState(isLock: true, player.Vehicle);
        _countDownPlayerList.Add(player);
    });

    private void Start()
    {
        _isCountDown = false;
        _battleStartTime = GameTime.Now;
        foreach (AbstractBattlePlayer player in _countDownPlayerList.Where(static player => player.IsAlive))
            GameModeManager.Instance.ToggleVehicleLockState(isLock: false, player.Vehicle);
        _countDownPlayerList.Clear();
    }
}
