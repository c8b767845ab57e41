using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Battle;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>A participant in an online battle, as described by the server.</summary>
public sealed class ClientBattlePlayerEntity(BattlePlayerState state) : AbstractBattlePlayerEntity(state)
{
    public TeamManager.Team GetClientTeam() => GetTeam().ToQuelt();

    public bool IsSelf() => BattleService.G?.PlayerEntityManager.IsSelf(GetPlayerId()) == true;

    /// <summary>Null while the player has no vehicle.</summary>
    public AbstractClientBattleVehicleEntity? GetControlledVehicle() => BattleService.G?.VehicleEntityManager.GetVehicleEntityFromControllerId(GetPlayerId());
}
