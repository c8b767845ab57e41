using Network.Common;

namespace Network.Battle;

/// <summary>A participant in a battle. Wraps the participant's record, which is changed in place and never replaced.</summary>
public class AbstractBattlePlayerEntity
{
    private readonly BattlePlayerState _battlePlayerState;

    public AbstractBattlePlayerEntity(BattlePlayerState battlePlayerState)
    {
        _battlePlayerState = battlePlayerState;
        battlePlayerState.Avatar ??= new AvatarInfo();
    }

    public bool IsBot => _battlePlayerState.IsBot;
    public ETeam GetTeam() => _battlePlayerState.Team;
    public uint GetPlayerId() => _battlePlayerState.PlayerId;
    public string GetNickName() => _battlePlayerState.NickName;
    public AvatarInfo GetAvatar() => _battlePlayerState.Avatar!;
    public int GetKills() => _battlePlayerState.Kills;
    public int GetDamage() => _battlePlayerState.Damage;

    /// <summary>Whether the server has updated kills and damage since the player's first state.</summary>
    public bool IsScoreTold { get; private set; }

    public void SetScore(PlayerScore score) => (_battlePlayerState.Kills, _battlePlayerState.Damage, IsScoreTold) = (score.Kills, score.Damage, true);

    public override string ToString() => $"{GetNickName()} {GetPlayerId()}";
}
