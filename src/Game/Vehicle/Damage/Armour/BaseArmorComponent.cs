using Vantrel.Core.Data;

namespace Vantrel.Core;

/// <summary>Parent of a unit's armour and modules, which are removed together with it.</summary>
public sealed class ArmorComponentGroup : GameComponent;

/// <summary>The state of a piece of armour or a module. Its <see cref="BaseArmorMono"/> is the part in the model.</summary>
public abstract class BaseArmorComponent : GameComponent
{
    private long _index;

    public BaseArmorMono? Mono { get; private set; }

    /// <summary>The unit to which the piece belongs.</summary>
    public BaseInitSystem? Owner { get; private set; }

    /// <summary>Creates the component for a piece of a unit.</summary>
    public static T Attach<T>(BaseArmorMono mono, BaseInitSystem owner) where T : BaseArmorComponent, new()
    {
        GameEntity entity = owner.Entity!;
        ArmorComponentGroup group = entity.Get<ArmorComponentGroup>() ?? entity.Add<ArmorComponentGroup>();
        T component = RecycleClassManager.Get<T>();
        component.DebugName = mono.Name;
        component.InitBase(mono, owner, 0);
        return group.AddChild(component);
    }

    /// <summary>Removes a piece before its unit is removed.</summary>
    public void Detach() => Parent?.RemoveChild(this);

    public void InitBase(BaseArmorMono mono, BaseInitSystem owner, long index)
    {
        Mono = mono;
        Owner = owner;
        _index = index;
        mono.ArmorComponent = this;
    }

    public virtual void SetIndex(long index) => _index = index;
    public virtual long GetIndex() => _index;
    public virtual Vector3 GetCenterPosition() => Mono?.Transform.Position ?? Vector3.Zero;
    public virtual string GetDisplayName() => Mono?.GetDisplayName() ?? "";

    public bool CanHit(IBaseFireSystem? fireOwner) => fireOwner is not null && fireOwner.baseInitSystem?.CanHarm(Owner) != false;

    public bool CanSpawnFrag() => Mono?.fragType switch
    {
        EFragType.On => true,
        EFragType.Off => false,
        _ => CanSpawnFragAuto()
    };

    public bool CanActAsPenetrated() => Mono?.actAsPenetratedType switch
    {
        EActAsPenetratedType.On => true,
        EActAsPenetratedType.Off => false,
        _ => CanActAsPenetratedAuto()
    };

    /// <summary>For pieces with automatic settings: whether they spawn fragments, and whether piercing them pierces the unit.</summary>
    protected abstract bool CanSpawnFragAuto();
    protected abstract bool CanActAsPenetratedAuto();

    public abstract int GetArmor(BulletData? bulletData);
    public abstract int GetArmorFromPosition(BulletData? bulletData, Vector3 worldPosition);
    public abstract float GetMaterialCoff(BulletData? bulletData);
    public abstract void ApplyRicochet(IBaseFireSystem fireOwner, long bulletUid);
    public abstract void TryTriggerArea(BulletData? bulletData, Vector3 worldPosition, IBaseFireSystem? fireOwner);
    public abstract void HandlePenetratedArea(BulletData bulletData, Vector3 worldPosition);
    public abstract void Repair(EModuleRepairType kind);
    public abstract BulletHitArmorType GetHitArmorType();

    public override void OnRecycled()
    {
        base.OnRecycled();
        if (Mono is not null)
            Mono.ArmorComponent = null;
        Mono = null;
        Owner = null;
        _index = 0;
    }
}
