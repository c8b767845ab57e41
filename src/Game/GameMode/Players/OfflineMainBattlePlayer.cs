/*
 * Takes the local player's profile and side from the game's shared data and builds a player unit
 * for each life.
 */
namespace Vantrel.Core;

/// <summary>The person at this machine, in a battle without a server.</summary>
[LuaApi]
public sealed class OfflineMainBattlePlayer : AbstractBattlePlayer
{
    public override void Init(int uid, string nickName, object? info)
    {
        base.Init(uid, nickName, info);
        AvatarInfo = CommonDataManager.Instance.GetAvatarInfo();
    }

    public override bool IsLocalPlayer() => true;
    public override TeamManager.Team GetTeam() => GameDataManager.PlayerTeam;

    /// <summary>
    /// CreateVehicle stores VehicleInfo before it calls this; if that is null, the life begins
    /// without a unit.
    /// </summary>
    protected override BaseInitSystem? GetNewVehicle(Vector3 position, Quaternion rotation, Action<BaseInitSystem> onPreBind) =>
        VehicleInfo is null ? null : CreateVehicleUtility.CreatePlayer(VehicleInfo, position, rotation, onPreBind);
}
