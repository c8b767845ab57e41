namespace Vantrel.Core;

/// <summary>The time of a battle that has a limit. It begins with a countdown, during which nobody moves or shoots.</summary>
public sealed class BattleClock
{
    private const int CountDownSeconds = 10;

    private readonly List<AbstractBattlePlayer> _countDownPlayerList = [];
    private float? _countDownEnd, _battleStartTime;

    /// <summary>In seconds, from the end of the countdown.</summary>
    public float Duration { get; set; }

    public float SecondsLeft => _battleStartTime is { } start ? MathF.Max(Duration - (GameTime.Now - start), 0) : Duration;
    public bool HasRunOut => _battleStartTime is not null && SecondsLeft <= 0;

    /// <summary>Title and description are text keys.</summary>
    public void CountDown(string title, string description)
    {
        _countDownEnd = GameTime.Now + CountDownSeconds;
        GameModeManager.EnableCountDown(CountDownSeconds, title, description, callback: null);
    }

    /// <summary>Begins the battle when its time has come. What the screen counts may be something else by then: scripts announce things, too.</summary>
    public void Tick()
    {
        if (GameTime.Now >= _countDownEnd)
            Start();
    }

    /// <summary>A unit of this player that appears during the countdown waits for its end.</summary>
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
