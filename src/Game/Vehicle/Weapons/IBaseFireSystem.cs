namespace Vantrel.Core;

/// <summary>Any weapon of any unit, as shells, armour and buffs see it.</summary>
[LuaApi]
public interface IBaseFireSystem
{
    BaseInitSystem? baseInitSystem { get; }
    void SetInitSystem(BaseInitSystem? owner);
    long GetIndex();
    void SetIndex(long index);
    BulletData? GetBulletAtIndex(int index);

    /// <summary>The muzzle.</summary>
    Transform? GetFFPoint();

    FireSystemOnFiredEvent OnFired { get; }
    FireSystemDamagedInternalModuleEvent OnDamagedInternalModule { get; }
    FireSystemBulletApplyDamageEvent OnBulletApplyDamage { get; }
    FireSystemBulletFiredEvent OnBulletFired { get; }
    StableEvent OnBulletCountChanged { get; }
    FireSystemOnHitGodModeEvent OnHitGodMode { get; }
    FireSystemDamagedEvent OnDamaged { get; }
    FireSystemDestroyedEvent OnDestroyed { get; }
    FireSystemNotPiercedEvent OnNotPierced { get; }
    FireSystemRicochetEvent OnRicochet { get; }

    /// <summary>Whether the weapon's projectiles do no damage themselves.</summary>
    bool isFakeFire { get; set; }
    bool isReplay { get; set; }

    BuffProperty ReloadSpeedBuffedCoff { get; }
    BuffProperty DamageBuffedCoff { get; }
    BuffProperty PenetrateBuffededCoff { get; }
    BuffProperty BreechDamagedBuffedCoff { get; }
    BuffProperty BreechDispersionBuffedCoff { get; }
    BuffProperty AmmoShellReloadDeltaTimeBuffedCoff { get; }
    BuffProperty AutoReloadReloadDeltaTimeBuffedCoff { get; }
    BuffProperty BarrelDamagedBuffedCoff { get; }

    bool IsShowHitDamage { get; }
    void ResetBuffs();

    /// <summary>Tells the weapon what its shot did.</summary>
    void AddDamage(int damage, string hitVehicle, Vector3 hitPos);
    void DestroyVehicle(BaseInitSystem vehicle);
    void NotPierced(int armor);
    void Ricochet();

    float GetBuffedDeltaTime();
    float GetDeltaTimeBuffedCoff();

    /// <summary>Whether this shot may still do damage: each does so once.</summary>
    bool TryDamageViaBulletUID(long bulletUID);
}
