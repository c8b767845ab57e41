using Network.Common;

namespace Network.Battle;

/// <summary>Somebody who takes part in a battle, as games and servers know them. The record stays the same object.</summary>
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

    /// <summary>The server goes on counting kills and damage after the state that it gave of the player.</summary>
    public bool IsScoreTold { get; private set; }

    public void SetScore(PlayerScore score) => (_battlePlayerState.Kills, _battlePlayerState.Damage, IsScoreTold) = (score.Kills, score.Damage, true);

    public override string ToString() => $"{GetNickName()} {GetPlayerId()}";
}
