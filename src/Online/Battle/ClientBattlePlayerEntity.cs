using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>Somebody in an online battle, as the server describes them.</summary>
public sealed class ClientBattlePlayerEntity(BattlePlayerState state) : AbstractBattlePlayerEntity(state)
{
    public TeamManager.Team GetClientTeam() => GetTeam().ToQuelt();

    public bool IsSelf() => BattleService.G?.PlayerEntityManager.IsSelf(GetPlayerId()) == true;

    /// <summary>Null while they have none.</summary>
    public AbstractClientBattleVehicleEntity? GetControlledVehicle() => BattleService.G?.VehicleEntityManager.GetVehicleEntityFromControllerId(GetPlayerId());
}
