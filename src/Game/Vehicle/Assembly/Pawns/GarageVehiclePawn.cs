/*
 * Keeps a displayed vehicle intact: hits are only logged and take no hit points, and death calls
 * do nothing.
 */
namespace Vantrel.Core;

public struct GarageVehiclePawnConfig : IVehiclePawnConfig
{
    public VehicleInitSystem? vehicleInitSystem;

    public readonly VehicleInitSystem? VehicleInitSystem => vehicleInitSystem;
}

/// <summary>The invulnerable pawn of a vehicle on display.</summary>
public sealed class GarageVehiclePawn : BaseVehiclePawn<GarageVehiclePawnConfig>
{
    public override bool ApplyHitBoxDamage(IBaseFireSystem? fireOwner, long bulletUID, int damage)
    {
        GameLog.Info(LogModule.Vehicle, $"On Apply HitBox Damage: {damage}");
        return IsVulnerable;
    }

    /// <summary>
    /// Left empty without calling the base, so the vehicle is never darkened, stopped or stripped
    /// of its turret.
    /// </summary>
    public override void OnDeadActionCalled(EDeadActionType deadActionType) { }
}
