namespace Vantrel.Core;

/// <summary>Participants of the battle.</summary>
public static class BattlePlayerAPI
{
    /// <summary>A camera to fly, which goes when the player of this uid is removed. It stands ready at its OnVehicleLoaded.</summary>
    /// <param name="onPreBind">Called before the camera is put together.</param>
    public static FreeCameraInitSystem CreateFreeCameraPlayer(int uid, Vector3 position, Quaternion rotation, Action<FreeCameraInitSystem>? onPreBind)
    {
        OfflineReplayPlayer player = BattlePlayerManager.Instance.CreateOfflineReplayPlayer();
        player.Uid = uid;
        GameModeManager.Instance.AddBattlePlayer(player);
        return player.CreateReplayCamera(position, rotation, onPreBind);
    }
}
