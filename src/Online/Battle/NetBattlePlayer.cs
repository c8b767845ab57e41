namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Represents a participant of an online battle to the rest of the game.</summary>
public sealed class NetBattlePlayer : AbstractBattlePlayer
{
    private ClientBattlePlayerEntity? _playerClientEntity;
    private bool _isLocalPlayer;

    /// <param name="uid">The id in the battle.</param>
    /// <param name="nickName">The displayed name.</param>
    /// <param name="info">The player's <see cref="ClientBattlePlayerEntity"/>.</param>
    public override void Init(int uid, string nickName, object? info)
    {
        base.Init(uid, nickName, info);
        _playerClientEntity = (ClientBattlePlayerEntity)info!;
        _isLocalPlayer = _playerClientEntity.IsSelf();
    }

    public override bool IsPersonElsewhere => !_isLocalPlayer && _playerClientEntity is { IsBot: false };
    public override bool IsLocalPlayer() => _isLocalPlayer;
    public override TeamManager.Team GetTeam() => _playerClientEntity?.GetClientTeam() ?? TeamManager.Team.none;

    // Add this client's own counts only until the server has sent any: clients see a player's vehicle destroyed at different moments, and would
    // credit him with different kills. Old servers, and battles recorded by them, send no counts.
    public override int GetTotalDamage() => _playerClientEntity is not { } entity ? 0 : entity.GetDamage() + (entity.IsScoreTold ? 0 : base.GetTotalDamage());
    public override int GetTotalDestroyed() => _playerClientEntity is not { } entity ? 0 : entity.GetKills() + (entity.IsScoreTold ? 0 : base.GetTotalDestroyed());

    public override void OnRecycled()
    {
        base.OnRecycled();
        _playerClientEntity = null;
        _isLocalPlayer = false;
    }

    protected override BaseInitSystem? GetNewVehicle(Vector3 position, Quaternion rotation, Action<BaseInitSystem> onPreBind) => VehicleInfo switch
    {
        null => null,
        { } own when _isLocalPlayer => CreateVehicleUtility.CreatePlayer(own, position, rotation, onPreBind),
        { } other => CreateVehicleUtility.CreateLocalBot(other, position, rotation, GetTeam(), isKeepWreckage: false, isIdle: true, onPreBind)
    };
}
