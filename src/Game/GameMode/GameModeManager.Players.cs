namespace Vantrel.Core;

// Who takes part.
public sealed partial class GameModeManager
{
    private readonly List<AbstractBattlePlayer> _battlePlayers = [];
    private readonly Dictionary<int, AbstractBattlePlayer> _playerIdBattlePlayerMap = [];

    public void AddBattlePlayer(AbstractBattlePlayer player)
    {
        _playerIdBattlePlayerMap.Add(player.Uid, player);
        if (player.IsOnlooker)
            return;

        _battlePlayers.Add(player);
        if (!player.IsLocalPlayer())
            return;

        player.OnVehicleLoaded.AddListener(OnLocalVehicleLoaded);
        player.OnSceneNodeDestroyed.AddListener(OnLocalVehicleGone);
    }

    /// <summary>The player leaves the battle, and a living unit with it.</summary>
    public void RemoveBattlePlayer(int uid)
    {
        if (!_playerIdBattlePlayerMap.Remove(uid, out AbstractBattlePlayer? player))
            return;

        _battlePlayers.Remove(player);
        PointManager.Instance.CancelSpawnRequests(player);
        BattlePlayerManager.Return(player);
    }

    /// <summary>Those who fight, in the order in which they came. The list itself: do not keep it.</summary>
    public List<AbstractBattlePlayer> GetBattlePlayerList() => _battlePlayers;

    /// <summary>A player who is known to take part.</summary>
    public T GetBattlePlayer<T>(int uid) where T : AbstractBattlePlayer => (T)_playerIdBattlePlayerMap[uid];

    public bool TryGetMainPlayer([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out AbstractBattlePlayer? player)
    {
        player = _battlePlayers.Find(static one => one.IsLocalPlayer());
        return player is not null;
    }

    /// <summary>The player gives their vehicle up. In an online battle the server decides about it.</summary>
    public static void AbandonVehicle()
    {
        if (GameDataManager.OfflineMode.Get())
            LocalPlayerController.Instance?.Pawn?.OnDeadActionCalled(EDeadActionType.Abandon);
        else
            VtrEventManager.FastDispatchEvent<NetDestroyVehicleEvent>();
    }

    private void CleanBattlePlayers()
    {
        foreach (AbstractBattlePlayer player in _playerIdBattlePlayerMap.Values)
            BattlePlayerManager.Return(player);
        _battlePlayers.Clear();
        _playerIdBattlePlayerMap.Clear();
    }

    /// <summary>
    /// The player's last life counts too, whether it still lasts or its end has just decided the battle, and so does what he did in
    /// units that bots or friends have. A result that cannot be saved keeps nobody in the battle.
    /// </summary>
    internal void SaveLastResult()
    {
        try
        {
            SaveResults();
        }
        catch (Exception e)
        {
            GameLog.Error(LogModule.GameMode, $"The last result cannot be saved: {e}");
        }
    }

    private void SaveResults()
    {
        if (TryGetMainPlayer(out AbstractBattlePlayer? player) && player.Vehicle is { IsLoaded: true } unit)
            unit.Entity?.Get<IBattleRecorder>()?.TrySaveBattleResult();
        foreach (Identity identity in Identity.GlobalTeamList)
        {
            if (identity.baseInitSystem is not { IsLoaded: true } driven)
                continue;

            driven.Entity?.Get<IBattleRecorder>()?.TrySaveBattleResult();
            driven.SaveLeftBattleResult();
        }
    }

    /// <summary>The wreck of the last vehicle may still hold the lock.</summary>
    private void OnLocalVehicleLoaded()
    {
        if (_baseGameMode?.IsLockPlayerMouseInput() == true && !MouseLockManager.Instance.AsksForLock(this))
            MouseLockManager.Instance.AddLock(this);
    }

    /// <summary>It may be a wreck that goes when the player already drives the next one.</summary>
    private void OnLocalVehicleGone()
    {
        if (_baseGameMode?.IsLockPlayerMouseInput() == true && !(TryGetMainPlayer(out AbstractBattlePlayer? player) && player is { IsAlive: true }))
            MouseLockManager.Instance.RemoveLock(this);
    }
}
