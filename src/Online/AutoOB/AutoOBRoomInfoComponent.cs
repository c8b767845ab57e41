namespace Frontend.Runtime.Impl.GameImpl.AutoOB;

/// <summary>Shows the current room, and the number of players in the lobby, in the observer's overlay.</summary>
public sealed class AutoOBRoomInfoComponent : OBUIComponent, IQuarterTickable
{
    /// <summary>In seconds.</summary>
    private const float RefreshInterval = 3;

    private float _timer;

    private static string RoomTitle => BattleService.OneRoom?.RoomInfo?.RoomName is { Length: > 0 } name ? $"{name} (#{BattleService.RoomUid})" : $"Room #{BattleService.RoomUid}";

    public void QuarterTick(float interval)
    {
        _timer -= interval;
        if (_timer > 0)
            return;

        _timer = RefreshInterval;
        view.RoomInfoLabel.Text = $"{RoomTitle}\nOnline: {LobbyService.LobbyPlayerNumber}";
    }
}
