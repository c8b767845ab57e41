namespace Vantrel.Core;

/// <summary>Creates the participants of battles, and names for bots.</summary>
public sealed partial class BattlePlayerManager : IManager<BattlePlayerManager>
{
    /// <summary>Usual uid of the local player in offline modes.</summary>
    public const int MainPlayerUid = -1;

    /// <summary>Takes a player from the pool of its class. The caller initializes it.</summary>
    public T Get<T>() where T : AbstractBattlePlayer, new() => RecycleClassManager.Get<T>();

    /// <summary>Returns a player to its pool, and removes the player's unit unless it is a wreck.</summary>
    public static void Return(AbstractBattlePlayer player) => RecycleClassManager.Return(player);

    public OfflineMainBattlePlayer CreateOfflineMainPlayer(int uid, object? info)
    {
        OfflineMainBattlePlayer player = Get<OfflineMainBattlePlayer>();
        player.Init(uid, CommonDataManager.Instance.GetNickName(), info);
        return player;
    }

    public OfflineBotBattlePlayer CreateOfflineBotPlayer(int uid, string nickName, object? info)
    {
        OfflineBotBattlePlayer player = Get<OfflineBotBattlePlayer>();
        player.Init(uid, nickName, info);
        return player;
    }

    public OfflineReplayPlayer CreateOfflineReplayPlayer()
    {
        OfflineReplayPlayer player = Get<OfflineReplayPlayer>();
        player.Uid = MainPlayerUid;
        return player;
    }

    /// <summary>Adds a spectator with a free camera, which is removed with the player of this uid.</summary>
    /// <param name="uid">Unique among the players.</param>
    /// <param name="position">Initial position of the camera.</param>
    /// <param name="rotation">Initial rotation of the camera.</param>
    /// <param name="onPreBind">Called before the camera is assembled.</param>
    public FreeCameraInitSystem CreateFreeCameraPlayer(int uid, Vector3 position, Quaternion rotation, Action<FreeCameraInitSystem>? onPreBind)
    {
        OfflineReplayPlayer player = CreateOfflineReplayPlayer();
        player.Uid = uid;
        GameModeManager.Instance.AddBattlePlayer(player);
        return player.CreateReplayCamera(position, rotation, onPreBind);
    }

    /// <summary>A random name for a bot. No other player in the battle has it, as long as unused names are left.</summary>
    public static string GetRandomBotName()
    {
        IReadOnlyList<string> all = GameDataManager.isSupervisedVersion ? supervisedBotName : botName;
        List<string> free = [.. all.Except(GameModeManager.Instance.GetBattlePlayerList().Select(static player => player.NickName))];
        return Rand.Game.Pick(free.Count > 0 ? free : all);
    }
}
