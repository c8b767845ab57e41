namespace Vantrel.Core;

// After the player's death, the view stays on the wreck for a while before the mode continues.
public abstract partial class BaseGameMode
{
    private readonly Lifetime _deathFlow = new();

    /// <summary>Waits a while, and then calls <see cref="OnPlayerDeathHoldElapsed"/> unless the battle is decided.</summary>
    public void SchedulePlayerDeathFlow() => HoldViewOnWreck(_deathFlow.Begin()).Forget("The player's death");

    public void CancelPlayerDeathFlow() => _deathFlow.End();

    /// <summary>Asks the player to choose a vehicle, unless the battle is decided.</summary>
    public static void ShowRespawnPickUI()
    {
        if (!GameModeManager.Instance.IsBattleResulted)
            GameModeManager.ShowPickVehicleUI(isForcePick: true);
    }

    /// <summary>Called when the view may leave the wreck.</summary>
    protected virtual void OnPlayerDeathHoldElapsed() { }

    private async Task HoldViewOnWreck(CancellationToken token)
    {
        await Frame.Delay(GetPlayerCameraKeepTime(), token);
        if (!GameModeManager.Instance.IsBattleResulted)
            OnPlayerDeathHoldElapsed();
    }
}
