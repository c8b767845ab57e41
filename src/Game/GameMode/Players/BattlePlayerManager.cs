namespace Vantrel.Core;

/// <summary>Hands out participants for battles, and names for those that the machine plays.</summary>
public sealed partial class BattlePlayerManager : IManager<BattlePlayerManager>
{
    /// <summary>What offline modes call the person at this machine.</summary>
    public const int MainPlayerUid = -1;

    /// <summary>A player from the pool of its class. Whoever takes one this way fills it.</summary>
    public T Get<T>() where T : AbstractBattlePlayer, new() => RecycleClassManager.Get<T>();

    /// <summary>Takes a player back. If a unit of it is still alive, that goes too.</summary>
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

    /// <summary>Takes somebody into the battle who only watches: a camera to fly, which goes when the player of this uid is removed.</summary>
    /// <param name="uid">Unique in the battle.</param>
    /// <param name="position">Where it begins.</param>
    /// <param name="rotation">Which way it looks.</param>
    /// <param name="onPreBind">Called before the camera is put together.</param>
    public FreeCameraInitSystem CreateFreeCameraPlayer(int uid, Vector3 position, Quaternion rotation, Action<FreeCameraInitSystem>? onPreBind)
    {
        OfflineReplayPlayer player = CreateOfflineReplayPlayer();
        player.Uid = uid;
        GameModeManager.Instance.AddBattlePlayer(player);
        return player.CreateReplayCamera(position, rotation, onPreBind);
    }

    /// <summary>One that nobody in the battle has, as long as there is any.</summary>
    public static string GetRandomBotName()
    {
        IReadOnlyList<string> all = GameDataManager.isSupervisedVersion ? supervisedBotName : botName;
        List<string> free = [.. all.Except(GameModeManager.Instance.GetBattlePlayerList().Select(static player => player.NickName))];
        return Rand.Game.Pick(free.Count > 0 ? free : all);
    }
}
