namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Somebody in an online battle, as the rest of the game knows participants. The vehicles of others only do what the network says.</summary>
public sealed class NetBattlePlayer : AbstractBattlePlayer
{
    private ClientBattlePlayerEntity? _playerClientEntity;
    private bool _isLocalPlayer;

    /// <param name="uid">Their id in the battle.</param>
    /// <param name="nickName">What others read.</param>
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

    // Each game sees a shooter's end at another moment, and would count another number of kills. It does so only until the server
    // has told its own: older ones, and battles recorded by them, never do.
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
