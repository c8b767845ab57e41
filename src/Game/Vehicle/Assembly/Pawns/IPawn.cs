using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>How a unit dies.</summary>
[LuaApi]
public enum EDeadActionType { Normal = 0, AmmoShellExploded = 1, CrewKnockdown = 2, Drown = 3, Abandon = 4 }

/// <summary>Progress of a resupply, a repair or a drowning.</summary>
public enum SupplyState { Start = 0, Preparing = 1, Complete = 2, Exit = 3 }

public interface ISupplyable
{
    void SupplyAmmunition(SupplyState supplyState, float duration);
    void SupplyHP(SupplyState supplyState, float duration);
    void WaterDrown(SupplyState supplyState, float duration);
}

/// <summary>The body of a unit: it has hit points, takes damage, dies, and is driven by one controller at a time.</summary>
[LuaApi]
public interface IPawn
{
    BaseInitSystem? InitSystem { get; }
    IController? Controller { get; }
    bool IsPlayerControlled { get; }
    void PossessedBy(IController controller);
    void UnPossessed();
    void SpawnDefaultController();

    string? vehicleName { get; set; }
    PropValue<int> hp { get; }
    int defaultHP { get; set; }

    /// <summary>Whether the hit points are only for show.</summary>
    bool isFakeHP { get; set; }

    /// <summary>While it is above 0, hits do no damage.</summary>
    int GodModeBuffCounter { get; set; }

    /// <summary>Whether another client or a recording drives the unit, and decides when it dies.</summary>
    PropValue<bool> IsRemoteControlled { get; }

    /// <summary>Damage that the unit has done to others.</summary>
    PropValue<int> totalDamage { get; }
    PropValue<int> totalDestroyed { get; }

    /// <summary>Damage that the unit's armour has stopped.</summary>
    PropValue<int> totalBlockDamage { get; }
    bool isDestroyed { get; }

    /// <summary>How the unit died.</summary>
    [NotForLua]
    EDeadActionType Death { get; }

    /// <summary>Whether the wreck would stay if the unit died now.</summary>
    [NotForLua]
    bool LeavesWreck { get; }

    BuffProperty DamageResistanceBuffedCoff { get; }
    BuffProperty ViewRangeBuffedCoff { get; }
    BuffProperty RepairSpeedBuffedCoff { get; }

    OnDamagedEvent OnDamaged { get; }
    OnRicochetedEvent OnRicocheted { get; }
    OnNotBreakDownEvent OnNotBreakDowned { get; }

    /// <summary>Takes hit points, if the unit can lose any.</summary>
    bool ApplyHitBoxDamage(IBaseFireSystem? fireOwner, long bulletUID, int damage);
    void OnRicochet(IBaseFireSystem? fireOwner, long bulletUid);
    void OnNotBreakDown(IBaseFireSystem? fireOwner, long bulletUid, int damage, Vector3 hitPoint);
    void OnDeadActionCalled(EDeadActionType deadActionType);
    void UpdateDamageStatics(int damage, int destroy, int blockedDamage);
    void OnVehicleSceneNodeRemoved();
    bool IsShownBombPredictPoint();
    void SetDeathReplayInfo(InternalModuleDamageInfo damageInfo);

    Transform? transform { get; }
    SceneObject? sceneObject { get; }
}
