using System.Diagnostics.CodeAnalysis;
using GServerSharedLibs.Interface;
using GServerSharedLibs.Logger;
using Network.Battle;
using Network.Common;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>The participants of an online battle, including the local player and the logic host, which has authority over damage.</summary>
public sealed class BattlePlayerClientEntityManager
{
    private readonly List<ClientBattlePlayerEntity> _playerEntities = [];
    private readonly Dictionary<uint, ClientBattlePlayerEntity> _playerIdEntityMap = [];
    private uint _selfPlayerId;
    private uint _logicHostPlayerId = BattleSnapshot.NoLogicHost;
    private string _selfUserToken = "";

    private static LogService Log => IService<LogService>.Instance;

    /// <summary>The participants in the order of their arrival. This is the live list: do not keep it.</summary>
    public IReadOnlyList<ClientBattlePlayerEntity> GetPlayerEntities() => _playerEntities;
    public uint GetLogicHostPlayer() => _logicHostPlayerId;
    public string GetUserToken() => _selfUserToken;
    public bool IsSelf(uint playerId) => playerId == _selfPlayerId;

    /// <summary>Whether this client has authority over damage.</summary>
    public bool IsLogicHostPlayer() => _logicHostPlayerId == _selfPlayerId;

    public bool TryGetPlayerEntity(uint playerId, [NotNullWhen(true)] out ClientBattlePlayerEntity? entity) => _playerIdEntityMap.TryGetValue(playerId, out entity);

    /// <summary>Sets the ID of the local player. Call it before adding players, or the local player is not recognised.</summary>
    public void SetSelfPlayerId(uint playerId)
    {
        _selfPlayerId = playerId;
        Log.Info($"SetSelfPlayerId {playerId}");
    }

    public void SetUserToken(string token)
    {
        _selfUserToken = token;
        Log.Info("SetUserToken");
    }

    public void SetLogicHostPlayerId(uint playerId)
    {
        _logicHostPlayerId = playerId;
        Log.Info($"SetLogicHostPlayerId {playerId}");
        if (IsLogicHostPlayer())
            Log.Info("Good! I am the logic host player!");
        GameDataManager.IsOnlineLogicHostPlayer = IsLogicHostPlayer();
    }

    public void AddPlayer(BattlePlayerState state)
    {
        var entity = new ClientBattlePlayerEntity(state);
        if (!_playerIdEntityMap.TryAdd(state.PlayerId, entity))
        {
            Log.Info($"The new player {state.PlayerId} has been added already");
            return;
        }

        _playerEntities.Add(entity);
        NetBattlePlayer player = BattlePlayerManager.Instance.Get<NetBattlePlayer>();
        player.Init((int)state.PlayerId, entity.GetNickName(), entity);
        player.AvatarInfo = ToClient(entity.GetAvatar());
        GameModeManager.Instance.AddBattlePlayer(player);
        if (entity.IsSelf())
            GameDataManager.PlayerTeam = entity.GetClientTeam();
        Log.Info($"Add new player {state.PlayerId}");
    }

    public void SetScore(PlayerScore score) => _playerIdEntityMap.GetValueOrDefault(score.PlayerId)?.SetScore(score);

    public void RemovePlayer(uint playerId)
    {
        if (_playerIdEntityMap.Remove(playerId, out ClientBattlePlayerEntity? entity))
            _playerEntities.Remove(entity);
        GameModeManager.Instance.RemoveBattlePlayer((int)playerId);
        Log.Info($"Remove player {playerId}");
    }

    private static ClientAvatarInfo ToClient(AvatarInfo avatar) => new()
    {
        avatar = avatar.Avatar,
        avatarSkinIndex = avatar.AvatarSkinIndex,
        avatarFrame = avatar.AvatarFrame,
        avatarBackground = avatar.AvatarBackground,
        avatarTitle = avatar.AvatarTitle,
        motto = avatar.Motto,
        nationFlag = avatar.NationFlag
    };
}
