using Vantrel.Core.Interface;

namespace Vantrel.Core.FPS;

/// <summary>Configuration of a soldier's pawn: names the soldier that it belongs to.</summary>
public interface IArmyPawnConfig
{
    ArmyInitSystem ArmyInitSystem { get; }
}

public interface IArmyPawn
{
    ArmyInitSystem ArmySystem { get; }
    ArmyComponentContainer Container { get; }
}

/// <summary>The behaviour that a controller adds to a soldier.</summary>
public interface IArmyPawnBehavior : IPawnBehavior, IArmyPawnDriverHost
{
    BattleArmyPawn? ArmyPawn { get; set; }

    /// <summary>Notifies the controller. It need not refill the weapons: that happens whoever controls the soldier.</summary>
    void SupplyAmmunition(SupplyState supplyState, float duration);
}

/// <summary>The body of a soldier, in battle or on show.</summary>
public abstract class BaseArmyPawn<T> : BasePawn<T>, IArmyPawn, ISupplyable where T : struct, IArmyPawnConfig
{
    private const int HitPoints = 150;

    public ArmyInitSystem ArmySystem => Config.ArmyInitSystem;
    public ArmyComponentContainer Container => ArmySystem.Container!;
    public override BaseInitSystem? InitSystem => ArmySystem;

    public virtual void SupplyAmmunition(SupplyState supplyState, float duration) { }

    // Soldiers are not healed. They drown by a rule of their own, in BattleArmyPawn.
    public void SupplyHP(SupplyState supplyState, float duration) { }
    public void WaterDrown(SupplyState supplyState, float duration) { }

    protected override void OnInit()
    {
        base.OnInit();
        vehicleName = ArmySystem.VehicleName;
        defaultHP = HitPoints;
        hp.Set(HitPoints);
    }
}

public struct GarageArmyPawnConfig : IArmyPawnConfig
{
    public ArmyInitSystem armyInitSystem;

    public readonly ArmyInitSystem ArmyInitSystem => armyInitSystem;
}

/// <summary>The body of a soldier who cannot die, as in the garage.</summary>
public sealed class GarageArmyPawn : BaseArmyPawn<GarageArmyPawnConfig>
{
    public override bool ApplyHitBoxDamage(IBaseFireSystem? fireOwner, long bulletUID, int damage) => false;

    public override void OnDeadActionCalled(EDeadActionType deadActionType) { }
}
