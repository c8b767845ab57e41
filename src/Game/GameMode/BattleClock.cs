namespace Vantrel.Core;

/// <summary>Clock of a battle with a time limit. It begins with a countdown, during which nobody can move or shoot.</summary>
public sealed class BattleClock
{
    private const int CountDownSeconds = 10;

    private readonly List<AbstractBattlePlayer> _countDownPlayerList = [];
    private float? _countDownEnd, _battleStartTime;

    /// <summary>In seconds, from the end of the countdown.</summary>
    public float Duration { get; set; }

    public float SecondsLeft => _battleStartTime is { } start ? MathF.Max(Duration - (GameTime.Now - start), 0) : Duration;
    public bool HasRunOut => _battleStartTime is not null && SecondsLeft <= 0;

    /// <summary>Starts the countdown. Title and description are text keys.</summary>
    public void CountDown(string title, string description)
    {
        _countDownEnd = GameTime.Now + CountDownSeconds;
        GameModeManager.EnableCountDown(CountDownSeconds, title, description, callback: null);
    }

    /// <summary>
    /// Starts the battle when the countdown is over. It does not rely on the countdown on screen, which a script may have replaced.
    /// </summary>
    public void Tick()
    {
        if (GameTime.Now >= _countDownEnd)
            Start();
    }

    /// <summary>Locks each unit of this player that appears during the countdown until its end.</summary>
    public void HoldUntilStart(AbstractBattlePlayer player) => player.OnVehicleLoaded.AddListener(() =>
    {
        if (_countDownEnd is null)
            return;

        GameModeManager.Instance.ToggleVehicleLockState(isLock: true, player.Vehicle);
        _countDownPlayerList.Add(player);
    });

    private void Start()
    {
        _countDownEnd = null;
        _battleStartTime = GameTime.Now;
        foreach (AbstractBattlePlayer player in _countDownPlayerList.Where(static player => player.IsAlive))
            GameModeManager.Instance.ToggleVehicleLockState(isLock: false, player.Vehicle);
        _countDownPlayerList.Clear();
    }
}
