namespace Vantrel.Core;

// The players of the battle.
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

    /// <summary>Removes a player from the battle, and also the player's unit unless it is a wreck.</summary>
    public void RemoveBattlePlayer(int uid)
    {
        if (!_playerIdBattlePlayerMap.Remove(uid, out AbstractBattlePlayer? player))
            return;

        _battlePlayers.Remove(player);
        PointManager.Instance.CancelSpawnRequests(player);
        BattlePlayerManager.Return(player);
    }

    /// <summary>All players who fight, in the order in which they joined. The list is not a copy and will change, so do not store it.</summary>
    public List<AbstractBattlePlayer> GetBattlePlayerList() => _battlePlayers;

    /// <summary>The player with this uid. Throws if there is none.</summary>
    public T GetBattlePlayer<T>(int uid) where T : AbstractBattlePlayer => (T)_playerIdBattlePlayerMap[uid];

    public bool TryGetMainPlayer([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out AbstractBattlePlayer? player)
    {
        player = _battlePlayers.Find(static one => one.IsLocalPlayer());
        return player is not null;
    }

    /// <summary>Gives up the player's vehicle. In an online battle the server decides about it.</summary>
    public static void AbandonVehicle()
    {
        if (!GameDataManager.OfflineMode.Get())
        {
            VtrEventManager.FastDispatchEvent<NetDestroyVehicleEvent>();
            return;
        }

        // In the sandbox nothing is lost, so the crew has no last words.
        if (Instance.GetGameMode()?.GetPlugin<BotSpawnPlugin>() is not null)
            CrewVoiceManager.Instance.Dismiss();
        LocalPlayerController.Instance?.Pawn?.OnDeadActionCalled(EDeadActionType.Abandon);
    }

    private void CleanBattlePlayers()
    {
        foreach (AbstractBattlePlayer player in _playerIdBattlePlayerMap.Values)
            BattlePlayerManager.Return(player);
        _battlePlayers.Clear();
        _playerIdBattlePlayerMap.Clear();
    }

    /// <summary>
    /// Saves the results of the player's present or last life, and of units that he took over from bots or
    /// friends. An error while saving is only logged, since the player must be able to leave the battle.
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

    /// <summary>Locks the mouse, unless the wreck of the last vehicle still holds the lock.</summary>
    private void OnLocalVehicleLoaded()
    {
        if (_baseGameMode?.IsLockPlayerMouseInput() == true && !MouseLockManager.Instance.AsksForLock(this))
            MouseLockManager.Instance.AddLock(this);
    }

    /// <summary>Unlocks the mouse, unless this was an old wreck and the player already drives the next vehicle.</summary>
    private void OnLocalVehicleGone()
    {
        if (_baseGameMode?.IsLockPlayerMouseInput() == true && !(TryGetMainPlayer(out AbstractBattlePlayer? player) && player is { IsAlive: true }))
            MouseLockManager.Instance.RemoveLock(this);
    }
}
